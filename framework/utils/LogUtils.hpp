#pragma once
#include <source_location>
#include <sstream>
#include <string>

#include "engine/core/Log.hpp"
#include "framework/AppReleaseMode.hpp"

/// Debug logging: `LogUtils::Info("sceneID: ", id);` writes the calling class and method and the values. Silent outside
/// debug mode; use engine::LogError for errors that must always be seen. Never log passwords, hashes or tokens.
namespace framework::LogUtils {

inline bool EnableLog() {
  return AppReleaseMode::isEditor || AppReleaseMode::isDebugMode;
}

template <class... T>
std::string Text(const T&... values);

/// The first argument of a log call, which also captures the call site. Nothing is formatted while logging is off.
struct FirstArgument {
  template <class T>
  FirstArgument(const T& value, std::source_location caller = std::source_location::current()) : location(caller) {
    if (EnableLog()) text = Text(value);
  }
  std::source_location location;
  std::string text;
};

/// An empty optional prints nothing; an enum prints its number.
template <class T>
void Print(std::ostream& text, const T& value) {
  if constexpr (std::is_enum_v<T>) {
    text << static_cast<int64_t>(value);
  } else if constexpr (requires { value.has_value(); }) {
    if (value) Print(text, *value);
  } else {
    text << value;
  }
}

template <class... T>
std::string Text(const T&... values) {
  std::ostringstream text;
  text << std::boolalpha;
  ((text << ' ', Print(text, values)), ...);
  return std::move(text).str();
}

void Write(engine::LogLevel level, std::string_view colour, const std::source_location& location,
           const std::string& text);

#define LOG_FUNCTION(Name, level, colour)                                                                \
  inline void Name(std::source_location location = std::source_location::current()) {                    \
    if (EnableLog()) Write(engine::LogLevel::level, colour, location, "");                               \
  }                                                                                                      \
  template <class... T>                                                                                  \
  void Name(const FirstArgument& first, const T&... rest) {                                              \
    if (EnableLog()) Write(engine::LogLevel::level, colour, first.location, first.text + Text(rest...)); \
  }                                                                                                      \
  static_assert(true)

LOG_FUNCTION(Info, Info, "");
LOG_FUNCTION(Warning, Warning, "");
LOG_FUNCTION(Error, Error, "");
LOG_FUNCTION(Yellow, Info, "yellow");
LOG_FUNCTION(Lime, Info, "lime");
LOG_FUNCTION(Blue, Info, "#40BEFF");
LOG_FUNCTION(Red, Info, "#FF373E");
LOG_FUNCTION(SocketLog, Info, "#0BBDD9");

#undef LOG_FUNCTION

/// A raw line: no timestamp, caller or separating spaces.
template <engine::LogLevel level = engine::LogLevel::Info, class... T>
void Plain(const T&... values) {
  if (!EnableLog()) return;
  std::ostringstream text;
  (Print(text, values), ...);
  engine::Log(level, text.view());
}

}  // namespace framework::LogUtils
