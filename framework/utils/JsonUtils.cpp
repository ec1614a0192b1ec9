/*
 * Holds the JSON conversions that need no template: floats, dates, optional encryption and
 * pretty-printing. Date serializers take their pattern from a thread-local variable, which
 * DatePatternScope swaps for its lifetime.
 */
#include "framework/utils/JsonUtils.hpp"

#include <charconv>
#include <utility>

#include "framework/utils/HashUtils.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework::JsonUtils {

void Serializer<float>::to_json(Json& json, float value) {
  // JSON numbers are doubles here, so store the double that is nearest to the float's shortest decimal form.
  char text[32];
  // Without a precision, to_chars writes the fewest digits that still identify the float, so 0.8f
  // becomes "0.8" and is then parsed as the double 0.8.
  const char* end = std::to_chars(std::begin(text), std::end(text), value).ptr;
  double nearest = 0;
  std::from_chars(text, end, nearest);
  json = static_cast<float>(nearest) == value ? nearest : static_cast<double>(value);  // double rounding can miss
}

/// Serializers are stateless, so the pattern of the running call lives here.
static thread_local std::string_view datePattern = engine::kDateTimePattern;

// Keeps the previous pattern, so scopes can nest if they end in reverse order. Only a view is
// stored: the pattern's characters must outlive the scope.
DatePatternScope::DatePatternScope(std::string_view pattern) : outer_(std::exchange(datePattern, pattern)) {}

DatePatternScope::~DatePatternScope() {
  datePattern = outer_;
}

void Serializer<engine::DateTime>::to_json(Json& json, const engine::DateTime& date) {
  json = engine::FormatDateTime(date, datePattern);
}

void Serializer<engine::DateTime>::from_json(const Json& json, engine::DateTime& date) {
  const std::optional<engine::DateTime> parsed = engine::ParseDateTime(json.get<std::string>(), datePattern);
  // Throws one of the library's own exceptions, so that ToObject catches it and returns an empty
  // optional.
  if (!parsed) throw Json::other_error::create(0, "a date doesn't match its pattern", &json);
  date = *parsed;
}

std::string EncryptIf(const std::string& json, bool needAESEncrypt) {
  LogUtils::Info("加密前：", json);
  if (!needAESEncrypt) return json;
  std::string encrypted = AESUtils::Encrypt(json);
  LogUtils::Info("加密后：", encrypted);
  return encrypted;
}

std::string DecryptIf(const std::string& bytes, bool needAESEncrypt) {
  LogUtils::Info("解密前：", bytes);
  if (!needAESEncrypt) return bytes;
  std::string json = AESUtils::Decrypt(bytes);
  LogUtils::Info("解密后：", json);
  return json;
}

std::string FormatJsonString(const std::string& json) {
  // With exceptions turned off, invalid text yields a discarded value instead of a throw.
  const Json parsed = Json::parse(json, nullptr, false);
  // Indents by four spaces; the replace handler substitutes invalid UTF-8, on which dump would
  // otherwise throw.
  return parsed.is_discarded() ? json : parsed.dump(4, ' ', false, Json::error_handler_t::replace);
}

}  // namespace framework::JsonUtils
