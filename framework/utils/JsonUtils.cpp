#include "framework/utils/JsonUtils.hpp"

#include <charconv>

#include "framework/utils/HashUtils.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/TimeUtils.hpp"

namespace framework::JsonUtils {

void Serializer<float>::to_json(Json& json, float value) {
  // JSON numbers are doubles here, so store the double that is nearest to the float's shortest decimal form.
  char text[32];
  const char* end = std::to_chars(std::begin(text), std::end(text), value).ptr;
  double nearest = 0;
  std::from_chars(text, end, nearest);
  json = static_cast<float>(nearest) == value ? nearest : static_cast<double>(value);  // double rounding can miss
}

void Serializer<engine::DateTime>::to_json(Json& json, const engine::DateTime& date) {
  json = TimeUtils::TimestampToStringUTC(TimeUtils::DateTime2TimestampUTC(date));
}

void Serializer<engine::DateTime>::from_json(const Json& json, engine::DateTime& date) {
  date = TimeUtils::TimeStampToDateTimeUTC(TimeUtils::GetTimestampFromFormatedString(json.get<std::string>()));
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
  const Json parsed = Json::parse(json, nullptr, false);
  return parsed.is_discarded() ? json : parsed.dump(4, ' ', false, Json::error_handler_t::replace);
}

}  // namespace framework::JsonUtils
