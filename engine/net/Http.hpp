#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/MainQueue.hpp"

namespace engine {

struct HttpRequest {
  std::string url;                        ///< http or https
  bool post = false;                      ///< else GET
  std::string body = {};                  ///< of a POST
  std::vector<std::string> headers = {};  ///< "Content-Type: application/json"
  long limitSeconds = 60;                 ///< for the whole exchange; a server that falls silent is given up after 10
  size_t limitBytes = 64 << 20;           ///< a longer answer counts as a failure
};

struct HttpAnswer {
  int status = 0;     ///< 0 when there was no answer
  std::string error;  ///< empty when all went well; else in words, also for a status from 400 on
  std::string body;
};

/// Asks web servers. Certificates are always checked; redirects are followed, but never from https to http.
class Http {
 public:
  /// `certificates` is a file of those to trust instead of the system's, for tests.
  explicit Http(MainQueue& queue, std::string certificates = {});
  ~Http();  ///< on the main thread; answers that are still on their way don't come any more

  void Send(HttpRequest request, std::function<void(const HttpAnswer&)> done);  ///< `done` runs on the main thread
  int Waiting() const;  ///< requests whose `done` hasn't run yet

 private:
  struct Exchange;
  class Worker;
  std::shared_ptr<Worker> worker_;
};

/// Text as it may stand in a URL or in the fields of a form.
std::string EscapeForUrl(std::string_view text);

}  // namespace engine
