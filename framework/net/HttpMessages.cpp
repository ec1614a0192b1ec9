/*
 * Writes HTTP/1.1 requests to a stream and parses responses from one, with a header table that
 * both share. A response is read strictly in order: status line, header lines up to a blank one,
 * then the body, either chunk by chunk or as one run of bytes. Body bytes go through CopyBody,
 * which counts them and reports progress. Malformed or cut-off input surfaces as
 * std::runtime_error, so a caller must expect a partly filled response after a throw.
 */
#include "framework/net/HttpMessages.hpp"

#include <algorithm>
#include <charconv>
#include <limits>
#include <sstream>

#include "engine/core/Text.hpp"
#include "engine/crypto/Crypto.hpp"
#include "framework/AppReleaseMode.hpp"

namespace framework {
namespace {

constexpr const char* kTruncatedResponse = "Unterminated Stream Encountered.";

std::string HeaderKey(std::string_view name) {
  return engine::ToLower(std::string(engine::Trim(name)));
}

std::string ReadHttpLine(std::istream& in) {
  std::string line;
  // A last line without its newline sets eof even though getline succeeds, so it counts as cut off
  // too.
  if (!std::getline(in, line) || in.eof()) throw std::runtime_error(kTruncatedResponse);
  return std::string(engine::Trim(line));
}

/// In hexadecimal digits, up to the extensions.
std::optional<int64_t> ParseChunkSize(std::string_view line) {
  // "1a;name=x" leaves "1a", which is 26. Without a semicolon, find returns npos and substr keeps
  // the whole line.
  const std::string_view digits = line.substr(0, line.find(';'));
  int64_t size = 0;
  const auto [end, error] = std::from_chars(digits.begin(), digits.end(), size, 16);
  // Comparing end rejects trailing characters, as in "1g", where from_chars would stop early and
  // still report success.
  return error == std::errc() && end == digits.end() ? std::optional(size) : std::nullopt;
}

}  // namespace

void HttpHeader::AddHeader(std::string_view name, std::string_view value) {
  headers_[HeaderKey(name)].emplace_back(engine::Trim(value));
}

void HttpHeader::AddHeader(std::string_view line) {
  const size_t colon = line.find(':');
  // Only the first colon splits, so "Host: a:80" gives the value "a:80".
  if (colon != line.npos) AddHeader(line.substr(0, colon), line.substr(colon + 1));
}

void HttpHeader::SetHeader(std::string_view name, std::string_view value) {
  // Replaces all earlier values of the name, where AddHeader appends to them.
  headers_[HeaderKey(name)] = {std::string(engine::Trim(value))};
}

std::string HttpHeader::GetHeader(std::string_view name) const {
  const std::vector<std::string> values = GetHeaders(name);
  return values.empty() ? "" : values.back();
}

std::vector<std::string> HttpHeader::GetHeaders(std::string_view name) const {
  const auto found = headers_.find(HeaderKey(name));
  return found == headers_.end() ? std::vector<std::string>() : found->second;
}

std::vector<std::string> HttpHeader::GetHeaders() const {
  std::vector<std::string> lines;
  for (const auto& [name, values] : headers_)
    for (const std::string& value : values) lines.push_back(name + ": " + value);
  return lines;
}

std::string HttpHeader::ToString() const {
  std::string text;
  for (const std::string& line : GetHeaders()) text += line + "\n";
  return text;
}

void HttpRequest::WriteToStream(std::ostream& out) const {
  HttpHeader complete = Header;
  complete.SetHeader("Host", Uri.Authority());
  // An empty body sends no Content-Length at all.
  if (!PostData.empty()) complete.SetHeader("Content-Length", std::to_string(PostData.size()));
  // User-Agent and Connection are only defaults: a value the caller set stays, unlike Host, which
  // is overwritten.
  if (complete.GetHeader("User-Agent").empty())
    complete.SetHeader("User-Agent", std::string(AppConst::ProductName) + "/1.0");
  if (complete.GetHeader("Connection").empty()) complete.SetHeader("Connection", "close");
  if (!Uri.userInfo.empty()) complete.SetHeader("Authorization", "Basic " + engine::Base64Encode(Uri.userInfo));

  // The unsigned type matters: std::toupper is undefined for negative char values.
  for (const unsigned char letter : Method) out.put(static_cast<char>(std::toupper(letter)));
  out << ' ' << Uri.pathAndQuery << " HTTP/1.1\r\n";
  for (const std::string& line : complete.GetHeaders()) out << line << "\r\n";
  out << "\r\n" << PostData;
}

float HttpResponse::Progress() const {
  // In a chunked response the total grows with each chunk, so progress can fall: 1000 of 1000
  // bytes is 1, and the start of another chunk of 1000 makes it about 0.5.
  return ContentLength > 0 ? static_cast<float>(ReceiveLength) / static_cast<float>(ContentLength) : 0;
}

void HttpResponse::ReadHead(std::istream& in) {
  std::istringstream statusLine(ReadHttpLine(in));
  std::string version;
  std::string code;
  statusLine >> version >> code >> std::ws;
  const std::optional<int> status = engine::ParseNumber<int>(code);
  if (!status) throw std::runtime_error("Bad Status Code");
  Status = *status;
  // Without a reason phrase the getline below fails and leaves the string alone, so text from an
  // earlier response must be cleared first.
  Message.clear();
  std::getline(statusLine, Message);

  Header.Clear();
  for (std::string line = ReadHttpLine(in); !line.empty(); line = ReadHttpLine(in)) Header.AddHeader(line);
}

int64_t HttpResponse::CopyBody(std::istream& in, std::ostream* file, int64_t maxBytes) {
  int64_t copied = 0;
  // The limit is tested before the read, so the byte after the body or chunk stays in the stream
  // for the next reader.
  for (char byte = 0; copied < maxBytes && in.get(byte); ++copied) {
    if (file)
      file->put(byte);
    else
      ResponseData.push_back(byte);
    // Counts across chunks. With a step of 512, a body of 1300 bytes reports at 512 and 1024, and
    // not at its end.
    if (++ReceiveLength % MinProgress == 0 && OnProgress) OnProgress();
  }
  return copied;
}

void HttpResponse::ReadFromStream(std::istream& in, std::ostream* file) {
  ResponseData.clear();
  ContentLength = 0;
  ReceiveLength = 0;
  ReadHead(in);

  if (Header.GetHeader("Transfer-Encoding") == "chunked") {
    while (true) {
      const std::optional<int64_t> size = ParseChunkSize(ReadHttpLine(in));
      if (!size || *size > std::numeric_limits<int32_t>::max()) throw std::runtime_error("Bad Chunk Size");
      if (*size <= 0) return;
      // Added before copying, so that a progress callback never sees more bytes received than
      // announced.
      ContentLength += *size;
      if (CopyBody(in, file, *size) < *size) throw std::runtime_error(kTruncatedResponse);
      // Consumes the line break after the chunk's data. Left in place, it would be read as an
      // empty size line and rejected.
      ReadHttpLine(in);
    }
  }
  ContentLength = engine::ParseNumber<int64_t>(Header.GetHeader("Content-Length")).value_or(0);
  // A missing, unparsable or zero length means reading until the stream ends; the check below then
  // can't detect a short body.
  const int64_t copied = CopyBody(in, file, ContentLength == 0 ? std::numeric_limits<int64_t>::max() : ContentLength);
  if (copied < ContentLength) throw std::runtime_error(kTruncatedResponse);
}

}  // namespace framework
