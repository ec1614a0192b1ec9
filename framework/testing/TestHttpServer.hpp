/*
 * Answers HTTP requests on a loopback port from a table of raw responses, so tests can check
 * client code without a network. The constructor listens and starts a thread, which handles one
 * connection after another: it reads a request, records it, looks up its path and sends the
 * answer. The test's thread fills the table and reads the record under the same mutex.
 */
#pragma once
#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace framework {

/// A web server on loopback that sends canned responses byte for byte, and records the requests.
class TestHttpServer {
 public:
  static constexpr const char* kSilence = "";  ///< as a response: keeps the connection open and says nothing

  TestHttpServer() {
    // Port 0 lets the kernel pick a free port, so parallel test runs don't collide; getsockname
    // then reads back the chosen one for origin_.
    sockaddr_in address{.sin_family = AF_INET, .sin_port = 0, .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    auto* generic = reinterpret_cast<sockaddr*>(&address);
    socklen_t size = sizeof address;
    if (bind(listener_, generic, size) || listen(listener_, 8) || getsockname(listener_, generic, &size))
      throw std::runtime_error("the test web server can't listen");
    origin_ = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
    thread_ = std::thread([this] { Serve(); });
  }
  ~TestHttpServer() {
    // Makes the blocked accept4 fail, which ends the loop in Serve. Without it, join would wait
    // forever.
    shutdown(listener_, SHUT_RDWR);
    thread_.join();
    close(listener_);
    // Needs no lock, because the only thread that adds links has been joined.
    for (const int link : silentLinks_) close(link);
  }

  std::string Url(const std::string& path) const { return origin_ + path; }
  /// For requests of that path, with any query. All others get a 404.
  void Respond(const std::string& path, const std::string& rawResponse) {
    const std::lock_guard lock(mutex_);
    responses_[path] = rawResponse;
  }
  void RespondWithBody(const std::string& path, const std::string& body) {
    Respond(path, "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body);
  }
  std::vector<std::string> Requests() {
    const std::lock_guard lock(mutex_);
    return requests_;
  }

 private:
  static std::string ReadRequest(int link) {
    std::string request;
    char byte = 0;
    while (!request.ends_with("\r\n\r\n") && read(link, &byte, 1) == 1) request += byte;
    // Leaves out the first letters, so that both "Content-Length: " and "content-length: " match.
    // Without the field the body counts as empty.
    const size_t lengthField = request.find("ength: ");
    int bodySize = lengthField == request.npos ? 0 : std::stoi(request.substr(lengthField + 7));
    while (bodySize-- > 0 && read(link, &byte, 1) == 1) request += byte;
    return request;
  }
  void Serve() {
    for (int link; (link = accept4(listener_, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
      const std::string request = ReadRequest(link);
      const size_t pathStart = request.find(' ') + 1;
      // Taken only after the request has been read, so a slow client doesn't block Respond or
      // Requests.
      const std::lock_guard lock(mutex_);
      requests_.push_back(request);
      // Cuts the path out of the request line: for "GET /a?x=1 HTTP/1.1", pathStart is 4 and the
      // search stops at 6, which leaves "/a".
      const auto found = responses_.find(request.substr(pathStart, request.find_first_of("? ", pathStart) - pathStart));
      const std::string response = found == responses_.end() ? "HTTP/1.1 404 Not Found\r\n\r\n" : found->second;
      send(link, response.data(), response.size(), MSG_NOSIGNAL);
      if (response == kSilence)
        silentLinks_.push_back(link);
      else
        close(link);
    }
  }

  const int listener_ = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
  std::string origin_;
  std::vector<int> silentLinks_;
  std::mutex mutex_;  ///< guards the next two
  std::map<std::string, std::string> responses_;
  std::vector<std::string> requests_;
  std::thread thread_;
};

}  // namespace framework
