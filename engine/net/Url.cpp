#include "engine/net/Url.hpp"

#include <algorithm>
#include <cstdint>

#include "engine/core/Text.hpp"

namespace engine {

static int DefaultPortOf(const Url& url) {
  return url.isSecure ? 443 : 80;
}

std::optional<Endpoint> Endpoint::Parse(std::string_view text, int defaultPort) {
  const bool isBracketed = text.starts_with('[');
  const size_t hostEnd = text.find(isBracketed ? ']' : ':');
  if (isBracketed && hostEnd == text.npos) return std::nullopt;
  const std::string_view host = isBracketed ? text.substr(1, hostEnd - 1) : text.substr(0, hostEnd);
  const auto isAllowed = [](unsigned char c) {
    return std::isalnum(c) || c == '.' || c == '-' || c == '_' || c == ':';
  };
  if (host.empty() || host.starts_with('.') || !std::ranges::all_of(host, isAllowed)) return std::nullopt;

  const std::string_view rest = text.substr(host.size() + (isBracketed ? 2 : 0));
  if (rest.empty()) return Endpoint{std::string(host), defaultPort};
  const std::optional<uint16_t> port = ParseNumber<uint16_t>(rest.substr(1), 1);
  if (rest[0] != ':' || !port) return std::nullopt;
  return Endpoint{std::string(host), *port};
}

std::optional<Url> Url::Parse(std::string_view text) {
  if (std::ranges::any_of(text, [](unsigned char c) { return c <= ' '; })) return std::nullopt;
  Url url;
  url.isSecure = text.starts_with("https://");
  if (!url.isSecure && !text.starts_with("http://")) return std::nullopt;
  text = text.substr(0, text.find('#'));
  text.remove_prefix(text.find("//") + 2);

  std::string_view authority = text.substr(0, text.find_first_of("/?"));
  url.pathAndQuery = text.substr(authority.size());
  if (!url.pathAndQuery.starts_with('/')) url.pathAndQuery.insert(0, "/");
  if (const size_t at = authority.rfind('@'); at != authority.npos) {
    url.userInfo = authority.substr(0, at);
    authority.remove_prefix(at + 1);
  }
  const std::optional<Endpoint> endpoint = Endpoint::Parse(authority, DefaultPortOf(url));
  if (!endpoint) return std::nullopt;
  url.endpoint = *endpoint;
  return url;
}

std::string Url::Authority() const {
  const bool isIpv6 = endpoint.host.find(':') != std::string::npos;
  const std::string host = isIpv6 ? "[" + endpoint.host + "]" : endpoint.host;
  return endpoint.port == DefaultPortOf(*this) ? host : host + ":" + std::to_string(endpoint.port);
}

std::string Url::ToString() const {
  return (isSecure ? "https://" : "http://") + Authority() + pathAndQuery;
}

}  // namespace engine
