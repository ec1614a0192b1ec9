/*
 * Builds one log line from the call site and the already formatted text, wraps it in a colour tag
 * if a colour is given, and hands it to the engine's log. The log functions in the header test
 * whether logging is on before they call in, so it isn't tested again here.
 */
#include "framework/utils/LogUtils.hpp"

#include "framework/utils/TimeUtils.hpp"

namespace framework::LogUtils {

namespace {

constexpr size_t kTimeOfDayOffset = 11;  // in "yyyy-MM-dd HH:mm:ss"

/// "void framework::SplashPanel::OnOpen(int)" -> "framework.SplashPanel:OnOpen()"
std::string Caller(std::string_view function) {
  // The parameters go first: a space inside them would mislead the search for the last space,
  // which ends the return type.
  function = function.substr(0, function.find('('));
  function.remove_prefix(function.rfind(' ') == std::string_view::npos ? 0 : function.rfind(' ') + 1);
  std::string caller(function);
  size_t at = caller.rfind("::");
  if (at != std::string::npos) caller.replace(at, 2, ":");
  while ((at = caller.find("::")) != std::string::npos) caller.replace(at, 2, ".");
  return caller + "()";
}

}  // namespace

void Write(engine::LogLevel level, std::string_view colour, const std::source_location& location,
           const std::string& text) {
  std::string line;
  if (!AppReleaseMode::isEditor)
    line = "[" + TimeUtils::TimestampToStringUTC(TimeUtils::GetNowTimestamp()).substr(kTimeOfDayOffset) + "]";
  line += Caller(location.function_name()) + text;
  if (!colour.empty()) line = "<color=" + std::string(colour) + ">" + line + "</color>";
  engine::Log(level, line);
}

}  // namespace framework::LogUtils
