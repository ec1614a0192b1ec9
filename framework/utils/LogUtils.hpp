#pragma once
#include <source_location>
#include <sstream>
#include <string>

#include "engine/core/Log.hpp"
#include "framework/AppReleaseMode.hpp"

/// The game's own log: `LogUtils::Info("sceneID: ", id);` writes the calling class and method and the values. Silent
/// unless the game runs in debug mode. Never pass passwords, digests or tokens.
namespace framework::LogUtils {

inline bool EnableLog() {
  return AppReleaseMode::isEditor || AppReleaseMode::isDebugMode;
}

template <class... T>
std::string Text(const T&... values);

/// The first value of a line, which also knows the caller. Nothing is written out while the log is silent.
struct First {
  template <class T>
  First(const T& value, std::source_location caller = std::source_location::current()) : place(caller) {
    if (EnableLog()) text = Text(value);
  }
  std::source_location place;
  std::string text;
};

/// What is absent reads as nothing, an enumeration as its number.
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

void Write(engine::LogLevel level, std::string_view colour, const std::source_location& place, const std::string& text);

#define LOG_FUNCTION(Name, level, colour)                                                             \
  inline void Name(std::source_location place = std::source_location::current()) {                    \
    if (EnableLog()) Write(engine::LogLevel::level, colour, place, "");                               \
  }                                                                                                   \
  template <class... T>                                                                               \
  void Name(const First& first, const T&... rest) {                                                   \
    if (EnableLog()) Write(engine::LogLevel::level, colour, first.place, first.text + Text(rest...)); \
  }                                                                                                   \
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

/// A line as it stands: without time, caller, or blanks between its values.
template <engine::LogLevel level = engine::LogLevel::Info, class... T>
void Plain(const T&... values) {
  if (!EnableLog()) return;
  std::ostringstream text;
  (Print(text, values), ...);
  engine::Log(level, text.view());
}

}  // namespace framework::LogUtils
