#pragma once
#include <map>
#include <nlohmann/json.hpp>
#include <optional>
#include <string>

#include "engine/core/DateFormat.hpp"

/// Makes a plain struct serialisable: `JSON_RECORD(SettingConfig, SpeedUnit, MusicVolume)`, in its namespace.
#define JSON_RECORD(Type, ...) JSON_RECORD_OF(Type, NLOHMANN_JSON_EXPAND(NLOHMANN_JSON_PASTE(JSON_MEMBER, __VA_ARGS__)))
#define JSON_MEMBER(member) visit(#member, record.member);
#define JSON_RECORD_OF(Type, members)                                                    \
  inline void to_json(framework::JsonUtils::Json& json, const Type& record) {            \
    const auto visit = [&](const char* name, const auto& value) { json[name] = value; }; \
    members                                                                              \
  }                                                                                      \
  inline void from_json(const framework::JsonUtils::Json& json, Type& record) {          \
    const auto& given = json.get_ref<const framework::JsonUtils::Json::object_t&>();     \
    const auto visit = [&](const char* name, auto& value) {                              \
      if (given.count(name)) json.at(name).get_to(value);                                \
    };                                                                                   \
    members                                                                              \
  }

/// JSON serialisation of small structs (nlohmann/json): members in declaration order, enums as numbers, empty optionals
/// as null, maps as objects, dates as "yyyy-MM-dd HH:mm:ss". Unknown members are ignored and missing ones keep their
/// defaults. For protobuf messages see records/Json.hpp. Slow to compile: include it in source files only.
namespace framework::JsonUtils {

template <class T, class = void>
struct Serializer : nlohmann::adl_serializer<T> {};

using Json = nlohmann::basic_json<nlohmann::ordered_map, std::vector, std::string, bool, int64_t, uint64_t, double,
                                  std::allocator, Serializer>;

template <class T>
struct Serializer<std::optional<T>> {
  static void to_json(Json& json, const std::optional<T>& value) { json = value ? Json(*value) : Json(); }
  static void from_json(const Json& json, std::optional<T>& value) {
    value = json.is_null() ? std::nullopt : std::optional(json.get<T>());
  }
};

template <std::integral Key, class T>
struct Serializer<std::map<Key, T>> {
  static void to_json(Json& json, const std::map<Key, T>& map) {
    json = Json::object();
    for (const auto& [key, value] : map) json[std::to_string(key)] = value;
  }
  static void from_json(const Json& json, std::map<Key, T>& map) {
    for (const auto& [key, value] : json.get_ref<const Json::object_t&>())
      value.get_to(map[Json::parse(key).template get<Key>()]);
  }
};

template <>
struct Serializer<float> {
  static void to_json(Json& json, float value);  ///< the shortest text that round-trips: 0.8, not 0.800000011920929
  static void from_json(const Json& json, float& value) { nlohmann::from_json(json, value); }
};

template <>
struct Serializer<engine::DateTime> {
  static void to_json(Json& json, const engine::DateTime& date);
  static void from_json(const Json& json, engine::DateTime& date);
};

template <class T>
std::string ToJson(const T& record) {
  return Json(record).dump(-1, ' ', false, Json::error_handler_t::replace);
}

/// Empty if the text isn't JSON or a member has the wrong type.
template <class T>
std::optional<T> ToObject(std::string_view text) {
  try {
    return Json::parse(text).get<T>();
  } catch (const Json::exception&) {
    return {};
  }
}

/// Variants in which null serialises to "", and "" parses to a default record.
template <class T>
std::string Serialize(const T* record) {
  return record ? ToJson(*record) : "";
}
template <class T>
std::optional<T> Deserialize(std::string_view text) {
  return text.empty() ? T{} : ToObject<T>(text);
}

/// While it lives, this thread writes and reads dates in another pattern.
class DatePatternScope {
 public:
  explicit DatePatternScope(std::string_view pattern);
  DatePatternScope(const DatePatternScope&) = delete;
  ~DatePatternScope();

 private:
  std::string_view outer_;
};

std::string FormatJsonString(const std::string& json);  ///< pretty-prints; invalid JSON is unchanged
inline std::string ConvertJsonString(const std::string& json) {
  return FormatJsonString(json);
}

/// For the last value of a coloured log line: the colour ends before the text.
template <class T>
std::string SerializeAndFormat(const T& record) {
  return "</color>\n" + FormatJsonString(ToJson(record));
}

// The game doesn't use these yet.

/// Variants with a date pattern of the caller's.
template <class T>
std::string SerializeCustom(const T* record, std::string_view formatDate = engine::kDateTimePattern) {
  const DatePatternScope scope(formatDate);
  return Serialize(record);
}

template <class T>
std::optional<T> DeserializeCustom(std::string_view text, std::string_view formatDate) {
  const DatePatternScope scope(formatDate);
  return Deserialize<T>(text);
}

/// Variants for files, with optional encryption.
std::string EncryptIf(const std::string& json, bool needAESEncrypt);
std::string DecryptIf(const std::string& bytes, bool needAESEncrypt);

template <class T>
std::string ToJsonBytes(const T& record, bool needAESEncrypt) {
  return EncryptIf(ToJson(record), needAESEncrypt);
}

template <class T>
std::optional<T> ToObjectFromBytes(const std::string& bytes, bool needAESEncrypt) {
  return ToObject<T>(DecryptIf(bytes, needAESEncrypt));
}

}  // namespace framework::JsonUtils
