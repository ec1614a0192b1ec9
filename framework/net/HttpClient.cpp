/*
 * Runs one HTTP request at a time over a plain TCP socket. Get, Post and Download fill in a
 * request for Begin, which runs it in the caller's thread or on a thread of its own. SendRequest
 * turns exceptions into an error text, FollowRedirects repeats Exchange until the answer is no
 * redirect, and Exchange makes one round trip on a new connection. Request and Response have no
 * lock, so other threads must leave them alone until IsDone is true.
 */
#include "framework/net/HttpClient.hpp"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <sstream>

#include "engine/core/Log.hpp"
#include "engine/net/TcpStream.hpp"

namespace framework {
namespace {

/// Lets a std::istream read from a socket.
class SocketBuffer : public std::streambuf {
 public:
  explicit SocketBuffer(engine::TcpStream& stream) : stream_(stream) {}

 private:
  int_type underflow() override {
    const int received = stream_.Receive(buffer_);
    if (received < 0) throw std::runtime_error("the connection was lost: " + stream_.Error());
    setg(buffer_, buffer_, buffer_ + received);
    // The conversion keeps a byte 0xFF from being taken for the end of the stream.
    return received == 0 ? traits_type::eof() : traits_type::to_int_type(buffer_[0]);
  }

  engine::TcpStream& stream_;
  char buffer_[4096];
};

// Any other status, including the rest of the 3xx range, ends the request as an ordinary response.
bool IsRedirect(int status) {
  return status == 301 || status == 302 || status == 307;
}

std::string FormatByteSize(int64_t bytes) {
  constexpr const char* kSizes[] = {"B", "KB", "MB", "GB"};
  auto size = static_cast<double>(bytes);
  size_t unit = 0;
  // 1536 is divided once and gives "1.5KB". The bound on unit stops at the last name, so 2048 GB
  // stays "2048GB".
  for (; size >= 1024 && unit + 1 < std::size(kSizes); ++unit) size /= 1024;
  std::ostringstream text;
  text << std::round(size * 100) / 100 << kSizes[unit];
  return text.str();
}

}  // namespace

void HttpClient::Get(const std::string& url) {
  HttpRequest request;
  request.Header.AddHeader("Accept", "text/html");
  Begin(request, url, {});
}

void HttpClient::Post(const std::string& url, std::string bytes) {
  HttpRequest request;
  request.Method = "POST";
  request.PostData = std::move(bytes);
  Begin(request, url, {});
}

void HttpClient::Download(const std::string& url, std::filesystem::path filePath) {
  Begin({}, url, std::move(filePath));
}

void HttpClient::Begin(HttpRequest request, const std::string& url, std::filesystem::path filePath) {
  // Waits for the previous request to end. Handlers run on that very thread, so they can't start
  // another request on their own client: a thread can't join itself.
  if (thread_.joinable()) thread_.join();
  IsDone = false;
  Request = std::move(request);
  Response = {};
  filePath_ = std::move(filePath);
  // Returns before any handler is hooked up, so a synchronous request calls none; its error is
  // thrown instead.
  if (Synchronous) {
    if (const std::string error = SendRequest(url); !error.empty()) throw std::runtime_error(error);
    return;
  }
  Response.OnProgress = [this] {
    // Works on a copy, so the lock isn't held while handlers run and a handler may add further
    // ones.
    for (const auto& handler : CopyOf(progressHandlers_)) handler(*this, Response);
  };
  thread_ = std::jthread([this, url] {
    const std::string error = SendRequest(url);
    for (const auto& handler : CopyOf(completedHandlers_)) handler(*this, error);
  });
}

std::string HttpClient::SendRequest(const std::string& url) {
  std::string error;
  try {
    FollowRedirects(url);
  } catch (const std::exception& failure) {
    error = failure.what();
    engine::LogWarning("Unhandled Exception, aborting request. " + error);
  }
  // Set on failure too, and only once the response is no longer written to. The completed handlers
  // run after this.
  IsDone = true;
  if (LogAllRequests) engine::LogInfo("NET: " + InfoString(VerboseLogging));
  return error;
}

void HttpClient::FollowRedirects(std::string url) {
  // With a MaxRetryCount of 8 the attempts go from 1 to 7; if the seventh answer is still a
  // redirect, the loop ends in the error below.
  for (int attempt = 1; attempt < MaxRetryCount; ++attempt) {
    const std::optional<engine::Url> target = engine::Url::Parse(url);
    if (!target) throw std::runtime_error("the address is invalid");
    if (target->isSecure) throw std::runtime_error("this client has no https");
    Request.Uri = *target;
    Exchange();
    if (!IsRedirect(Response.Status)) return;
    url = Response.Header.GetHeader("Location");
    if (url.starts_with('/') && !url.starts_with("//")) url = "http://" + target->Authority() + url;
  }
  throw std::runtime_error("too many redirects");
}

void HttpClient::Exchange() {
  constexpr float kConnectTimeout = 10;  // s
  const engine::Endpoint& server = Request.Uri.endpoint;
  engine::TcpStream stream(server.host, static_cast<uint16_t>(server.port), kConnectTimeout);
  std::ostringstream bytes;
  Request.WriteToStream(bytes);
  if (stream.Wait(kConnectTimeout) != engine::TcpStream::State::Connected || !stream.Send(bytes.view()))
    throw std::runtime_error("the request can't be sent: " + stream.Error());

  SocketBuffer buffer(stream);
  std::istream in(&buffer);
  // A stream catches what its buffer throws and just sets badbit. With badbit in the mask it
  // rethrows, so a lost connection isn't mistaken for the end of the body.
  in.exceptions(std::ios::badbit);
  if (filePath_.empty()) return Response.ReadFromStream(in);

  // Removes the partial file on every way out; after the rename there is nothing left to remove.
  // It is declared before the stream, so the file is closed by then.
  struct PartialFile {
    ~PartialFile() { std::remove(path.c_str()); }
    std::string path;
  } partial{filePath_.string() + ".part"};
  std::ofstream file(partial.path, std::ios::binary);
  Response.ReadFromStream(in, &file);
  // Closing flushes the rest, so the check below also sees a write that fails only at the end.
  file.close();
  if (!file) throw std::runtime_error(partial.path + " can't be written");
  // A 404 (404 / 100 is 4) leaves the old file in place without an exception; the caller has to
  // look at Response.Status.
  if (Response.Status / 100 == 2) std::filesystem::rename(partial.path, filePath_);
}

void HttpClient::AddProgressHandler(HttpProgressHandler handler) {
  const std::lock_guard lock(mutex_);
  progressHandlers_.push_back(std::move(handler));
}

void HttpClient::AddCompletedHandler(HttpCompletedHandler handler) {
  const std::lock_guard lock(mutex_);
  completedHandlers_.push_back(std::move(handler));
}

std::string HttpClient::InfoString(bool verbose) const {
  std::string method = Request.Method;
  std::ranges::transform(method, method.begin(), [](unsigned char letter) { return std::toupper(letter); });
  const bool hasResponse = IsDone && Response.Status != 0;  // until then the response belongs to the client's thread
  const std::string status = hasResponse ? std::to_string(Response.Status) + " " + Response.Message : "--- Unknown";
  const std::string size = FormatByteSize(hasResponse ? Response.ContentLength : 0);
  std::string text = Request.Uri.ToString() + " [ " + method + " ] [ " + status + " ] [ " + size + " ] ";
  if (!verbose || !hasResponse) return text;
  text += "\n\nRequest Headers:\n\n" + Request.Header.ToString();
  text += "\n\nResponse Headers:\n\n" + Response.Header.ToString();
  return Response.Text().empty() ? text : text + "\n\nResponse Body:\n" + Response.Text();
}

}  // namespace framework
