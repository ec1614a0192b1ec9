#include "framework/utils/JsonUtils.hpp"

namespace framework::JsonUtils {

std::string FormatJsonString(const std::string& json) {
  const Json parsed = Json::parse(json, nullptr, false);
  return parsed.is_discarded() ? json : parsed.dump(4, ' ', false, Json::error_handler_t::replace);
}

}  // namespace framework::JsonUtils
