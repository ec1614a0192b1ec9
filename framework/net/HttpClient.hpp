#pragma once
#include <atomic>
#include <mutex>
#include <thread>
#include <vector>

#include "framework/net/HttpMessages.hpp"

namespace framework {

/// A small HTTP/1.1 client directly on a TCP socket, without TLS: one GET or POST at a time, with redirects and
/// progress. The game itself uses HttpManager.
///
/// A synchronous client blocks and throws on failure. Any other runs on its own thread, and so do its handlers.
class HttpClient {
 public:
  using HttpProgressHandler = std::function<void(HttpClient&, const HttpResponse&)>;
  using HttpCompletedHandler = std::function<void(HttpClient&, const std::string& error)>;  ///< empty on success

  void Get(const std::string& url);
  void Post(const std::string& url, std::string bytes);
  /// The file is replaced only by the whole body of a successful response.
  void Download(const std::string& url, std::filesystem::path filePath);

  // Thread-safe.
  void AddProgressHandler(HttpProgressHandler handler);
  void AddCompletedHandler(HttpCompletedHandler handler);

  std::string InfoString(bool verbose) const;

  HttpRequest Request;
  HttpResponse Response;
  std::atomic<bool> IsDone = false;
  int MaxRetryCount = 8;  ///< one more than the number of requests that redirects may lead to
  bool Synchronous = false;
  static inline bool LogAllRequests = false;
  static inline bool VerboseLogging = false;

 private:
  void Begin(HttpRequest request, const std::string& url, std::filesystem::path filePath);
  std::string SendRequest(const std::string& url);  ///< returns the error
  void FollowRedirects(std::string url);
  void Exchange();
  template <class Handler>
  std::vector<Handler> CopyOf(const std::vector<Handler>& handlers) {
    const std::lock_guard lock(mutex_);
    return handlers;
  }

  std::filesystem::path filePath_;  ///< empty: the body stays in memory
  std::mutex mutex_;                ///< guards the next two
  std::vector<HttpProgressHandler> progressHandlers_;
  std::vector<HttpCompletedHandler> completedHandlers_;
  std::jthread thread_;  ///< last, so that it is joined before the other members end
};

}  // namespace framework
