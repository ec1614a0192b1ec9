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
  long limitSeconds = 60;                 ///< total timeout; a stalled transfer is aborted after 10 s
  size_t limitBytes = 64 << 20;           ///< a larger response is an error
};

struct HttpAnswer {
  int status = 0;     ///< 0 without a response
  std::string error;  ///< empty on success; also set for a status of 400 or more
  std::string body;
};

/// An asynchronous HTTP client on libcurl's multi interface. It always verifies certificates, and follows redirects
/// except from https to http.
class Http {
 public:
  /// `certificates` is a CA bundle that replaces the system's, for tests.
  explicit Http(MainQueue& queue, std::string certificates = {});
  ~Http();  ///< on the main thread; cancels pending callbacks

  void Send(HttpRequest request, std::function<void(const HttpAnswer&)> done);  ///< `done` runs on the main thread
  int Waiting() const;  ///< requests whose `done` hasn't run yet

 private:
  struct Transfer;
  class Worker;
  std::shared_ptr<Worker> worker_;
};

/// Percent-encodes text for a URL or form field.
std::string EscapeForUrl(std::string_view text);

}  // namespace engine
