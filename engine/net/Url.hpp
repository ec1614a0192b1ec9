#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace engine {

/// A host name or IP address with a port.
struct Endpoint {
  /// "host", "host:80", "[::1]" or "[::1]:80". Nullopt if malformed.
  static std::optional<Endpoint> Parse(std::string_view text, int defaultPort);
  bool IsLoopback() const { return host == "localhost" || host == "127.0.0.1" || host == "::1"; }

  std::string host;  ///< without brackets
  int port = 0;
};

/// An absolute http or https URL.
struct Url {
  static std::optional<Url> Parse(std::string_view text);
  std::string Authority() const;  ///< the host, and the port unless it is the scheme's default
  std::string ToString() const;   ///< without the user information

  bool isSecure = false;
  std::string userInfo;  ///< "name:password"
  Endpoint endpoint;
  std::string pathAndQuery;  ///< starts with a slash
};

}  // namespace engine
