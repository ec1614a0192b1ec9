#include "framework/utils/JsonUtils.hpp"

#include "framework/utils/HashUtils.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/TimeUtils.hpp"

namespace framework::JsonUtils {

void Form<engine::DateTime>::to_json(Json& json, const engine::DateTime& date) {
  json = TimeUtils::TimestampToStringUTC(TimeUtils::DateTime2TimestampUTC(date));
}

void Form<engine::DateTime>::from_json(const Json& json, engine::DateTime& date) {
  date = TimeUtils::TimeStampToDateTimeUTC(TimeUtils::GetTimestampFromFormatedString(json.get<std::string>()));
}

std::string Seal(const std::string& json, bool needAESEncrypt) {
  LogUtils::Info("加密前：", json);
  if (!needAESEncrypt) return json;
  std::string sealed = AESUtils::Encrypt(json);
  LogUtils::Info("加密后：", sealed);
  return sealed;
}

std::string Unseal(const std::string& bytes, bool needAESEncrypt) {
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
