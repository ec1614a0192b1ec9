#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <iosfwd>
#include <map>
#include <string>
#include <vector>

#include "engine/net/Url.hpp"

// The HTTP/1.1 wire format, for HttpClient.
namespace framework {

/// Header fields. Names are stored in lower case; names and values are trimmed.
class HttpHeader {
 public:
  void AddHeader(std::string_view name, std::string_view value);
  void AddHeader(std::string_view line);  ///< "Name: value"; a line without a colon is ignored
  void SetHeader(std::string_view name, std::string_view value);
  std::string GetHeader(std::string_view name) const;  ///< the last value, or empty
  std::vector<std::string> GetHeaders(std::string_view name) const;
  std::vector<std::string> GetHeaders() const;  ///< "name: value" for each value
  void Clear() { headers_.clear(); }
  std::string ToString() const;  ///< one line per value

 private:
  std::map<std::string, std::vector<std::string>> headers_;
};

struct HttpRequest {
  /// Adds the headers that follow from the URI and the body to a copy, so that none follows a redirect.
  void WriteToStream(std::ostream& out) const;

  std::string Method = "GET";
  HttpHeader Header;
  engine::Url Uri;
  std::string PostData;
};

class HttpResponse {
 public:
  /// Reads the body into ResponseData, or into `file` if given. Throws on a malformed or truncated response.
  void ReadFromStream(std::istream& in, std::ostream* file = nullptr);
  float Progress() const;  ///< 0 while the length is unknown
  const std::string& Text() const { return ResponseData; }

  int Status = 0;
  std::string Message;
  HttpHeader Header;
  std::string ResponseData;
  int64_t ContentLength = 0;  ///< as announced, or the sum of the chunk sizes so far
  int64_t ReceiveLength = 0;
  std::function<void()> OnProgress;  ///< after every MinProgress bytes
  static inline int MinProgress = 512;

 private:
  void ReadHead(std::istream& in);
  int64_t CopyBody(std::istream& in, std::ostream* file, int64_t maxBytes);
};

}  // namespace framework
