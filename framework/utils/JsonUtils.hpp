#pragma once
#include <nlohmann/json.hpp>
#include <optional>
#include <string>

/// Texts of the game's own small records, and back. A record says how by `NLOHMANN_DEFINE_TYPE_..._WITH_DEFAULT`:
/// members in the order of declaration, enumerations as numbers, unknown members ignored, missing ones as they are by
/// default. Protobuf records have a form of their own in records/Json.hpp. Heavy to include: source files only.
namespace framework::JsonUtils {

using Json = nlohmann::ordered_json;

template <class T>
std::string ToJson(const T& record) {
  return Json(record).dump(-1, ' ', false, Json::error_handler_t::replace);
}

/// None when the text isn't JSON or a member has the wrong type.
template <class T>
std::optional<T> ToObject(std::string_view text) {
  try {
    return Json::parse(text).get<T>();
  } catch (const Json::exception&) {
    return {};
  }
}

std::string FormatJsonString(const std::string& json);  ///< indented by four blanks; other text stays as it is

/// For the last value of a coloured log line: the colour ends before the text.
template <class T>
std::string SerializeAndFormat(const T& record) {
  return "</color>\n" + FormatJsonString(ToJson(record));
}

}  // namespace framework::JsonUtils
