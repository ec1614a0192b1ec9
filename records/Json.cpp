/*
 * Converts protobuf messages to JSON and back by reflection, without code for each type. ToJson
 * goes through Write, which visits the fields and recurses into sub-messages; FromJson and
 * FromJsonArray parse the text and go through Read, its counterpart. Maps need their own path both
 * ways, since they are objects in JSON but repeated entry messages in reflection. Secrets are
 * masked on writing, so reading such JSON back would store the mask as the value.
 */
#include "records/Json.hpp"

#include <strings.h>

#include <limits>
#include <memory>
#include <nlohmann/json.hpp>

#include "records/OrderedMap.hpp"

namespace records {
namespace {

using google::protobuf::Descriptor;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::Reflection;
// Keeps member order, and writes floats in the shortest form that round-trips in 32 bits.
using Json = nlohmann::basic_json<nlohmann::ordered_map, std::vector, std::string, bool, int64_t, uint64_t, float>;

bool IsSecret(const FieldDescriptor& field) {
  // A guest's password is the device ID, and the guest's account name contains it.
  static const char* const kSecrets[] = {"PasswordMD5", "OldPasswordMD5",      "NewPasswordMD5", "CheckCode",
                                         "VerifyCode",  "FacebookAccessToken", "DeviceID",       "Account"};
  // The match is exact and case-sensitive, so a new secret field shows up in the JSON until its
  // name is added.
  for (const char* secret : kSecrets)
    if (field.name() == secret) return true;
  return false;
}

bool IsMap(const FieldDescriptor& field) {
  // The type is checked first because message_type() is null for other fields.
  return field.cpp_type() == FieldDescriptor::CPPTYPE_MESSAGE && IsMapEntry(*field.message_type());
}

std::string MemberName(const FieldDescriptor& field) {
  std::string name = field.name();
  // Only the first letter changes, so a field named itemId would become ItemId. Read ignores case
  // and therefore accepts both.
  if (name[0] >= 'a' && name[0] <= 'z') name[0] -= 'a' - 'A';
  return name;
}

Json Write(const Message& record);

/// The value of a field, or its element `index` when that isn't -1.
Json Write(const Message& record, const FieldDescriptor& field, int index) {
  const Reflection& reflection = *record.GetReflection();
  const bool isSingular = index < 0;
#define NUMBER(Type) \
  Json(isSingular ? reflection.Get##Type(record, &field) : reflection.GetRepeated##Type(record, &field, index))
  switch (field.cpp_type()) {
    case FieldDescriptor::CPPTYPE_INT32: return NUMBER(Int32);
    case FieldDescriptor::CPPTYPE_INT64: return NUMBER(Int64);
    case FieldDescriptor::CPPTYPE_UINT32: return NUMBER(UInt32);
    case FieldDescriptor::CPPTYPE_UINT64: return NUMBER(UInt64);
    case FieldDescriptor::CPPTYPE_FLOAT: return NUMBER(Float);
    case FieldDescriptor::CPPTYPE_DOUBLE: return NUMBER(Double);
    case FieldDescriptor::CPPTYPE_BOOL: return NUMBER(Bool);
    case FieldDescriptor::CPPTYPE_ENUM: return NUMBER(EnumValue);
    case FieldDescriptor::CPPTYPE_STRING: {
      std::string text =
          isSingular ? reflection.GetString(record, &field) : reflection.GetRepeatedString(record, &field, index);
      // An empty secret stays empty, so the output still tells whether one was set.
      return !text.empty() && IsSecret(field) ? "***" : std::move(text);
    }
    case FieldDescriptor::CPPTYPE_MESSAGE:
      if (!isSingular) return Write(reflection.GetRepeatedMessage(record, &field, index));
      // An unset sub-message becomes null, which Read skips, so it stays unset after a round trip.
      return reflection.HasField(record, &field) ? Write(reflection.GetMessage(record, &field)) : Json();
  }
#undef NUMBER
  return Json();
}

std::string KeyText(const Json& key) {
  // JSON member names are strings, so the map key 7 becomes "7" and true becomes "true".
  return key.is_string() ? key.get<std::string>() : key.dump();
}

Json Write(const Message& record) {
  const Descriptor& type = *record.GetDescriptor();
  const Reflection& reflection = *record.GetReflection();
  Json object = Json::object();
  for (int i = 0; i < type.field_count(); ++i) {
    const FieldDescriptor& field = *type.field(i);
    // Every field gets a member, even one with its default value. The reference holds only until
    // the next member is added, because ordered_map keeps its members in a vector.
    Json& member = object[MemberName(field)];
    if (!field.is_repeated()) {
      member = Write(record, field, -1);
      continue;
    }
    const bool isMap = IsMap(field);
    member = isMap ? Json::object() : Json::array();
    for (int n = 0; n < reflection.FieldSize(record, &field); ++n) {
      if (isMap) {
        const Message& entry = reflection.GetRepeatedMessage(record, &field, n);
        const Descriptor& entryType = *entry.GetDescriptor();
        // In a map entry, field 0 is the key and field 1 the value.
        member[KeyText(Write(entry, *entryType.field(0), -1))] = Write(entry, *entryType.field(1), -1);
      } else {
        member.push_back(Write(record, field, n));
      }
    }
  }
  return object;
}

bool Read(const Json& from, Message& record);

// Accepts integers only, so 1.5 and "1" fail. The parser stores non-negative integers as unsigned
// and negative ones as signed, so each branch needs to check just one bound. For int32_t,
// 2147483648 fails against the maximum and -1 passes; for uint32_t the minimum is 0, so -1 fails.
// The target is assigned even on failure, so callers must drop it then.
template <class Number>
bool ReadInteger(const Json& from, Number& to) {
  if (!from.is_number_integer()) return false;
  if (from.is_number_unsigned()) {
    const auto value = from.get<uint64_t>();
    to = static_cast<Number>(value);
    return value <= static_cast<uint64_t>(std::numeric_limits<Number>::max());
  }
  const auto value = from.get<int64_t>();
  to = static_cast<Number>(value);
  return value >= static_cast<int64_t>(std::numeric_limits<Number>::min());
}

/// Sets a field, or adds an element to a repeated one.
bool Read(const Json& from, Message& record, const FieldDescriptor& field) {
  const Reflection& reflection = *record.GetReflection();
  const bool add = field.is_repeated();
#define SET(Type, value) \
  (add ? reflection.Add##Type(&record, &field, value) : reflection.Set##Type(&record, &field, value))
#define SET_INTEGER(Type, Number)                \
  {                                              \
    Number value = 0;                            \
    if (!ReadInteger(from, value)) return false; \
    SET(Type, value);                            \
    return true;                                 \
  }
  switch (field.cpp_type()) {
    case FieldDescriptor::CPPTYPE_INT32: SET_INTEGER(Int32, int32_t)
    case FieldDescriptor::CPPTYPE_INT64: SET_INTEGER(Int64, int64_t)
    case FieldDescriptor::CPPTYPE_UINT32: SET_INTEGER(UInt32, uint32_t)
    case FieldDescriptor::CPPTYPE_UINT64: SET_INTEGER(UInt64, uint64_t)
    case FieldDescriptor::CPPTYPE_ENUM: SET_INTEGER(EnumValue, int)
    case FieldDescriptor::CPPTYPE_FLOAT:
      // Whole numbers pass too, so 3 is a valid float.
      if (!from.is_number()) return false;
      SET(Float, from.get<float>());
      return true;
    case FieldDescriptor::CPPTYPE_DOUBLE:
      if (!from.is_number()) return false;
      SET(Double, from.get<double>());
      return true;
    case FieldDescriptor::CPPTYPE_BOOL:
      if (!from.is_boolean()) return false;
      SET(Bool, from.get<bool>());
      return true;
    case FieldDescriptor::CPPTYPE_STRING:
      if (!from.is_string()) return false;
      SET(String, from.get<std::string>());
      return true;
    case FieldDescriptor::CPPTYPE_MESSAGE:
      // An element or sub-message stays in the record even if reading it fails halfway;
      // ReadAtomically throws the whole attempt away.
      return Read(from, add ? *reflection.AddMessage(&record, &field) : *reflection.MutableMessage(&record, &field));
  }
#undef SET_INTEGER
#undef SET
  return false;
}

bool ReadMap(const Json& from, Message& record, const FieldDescriptor& field) {
  if (!from.is_object()) return false;
  for (const auto& [name, value] : from.items()) {
    Message& entry = *record.GetReflection()->AddMessage(&record, &field);
    const FieldDescriptor& key = *entry.GetDescriptor()->field(0);
    const bool isString = key.cpp_type() == FieldDescriptor::CPPTYPE_STRING;
    // Member names are text, so other keys are parsed first: "7" gives 7. A name that doesn't
    // parse gives a discarded value, which Read refuses.
    const Json keyValue = isString ? Json(name) : Json::parse(name, nullptr, false);
    // A null value fails here, whereas Read skips a null field.
    if (!Read(keyValue, entry, key) || !Read(value, entry, *entry.GetDescriptor()->field(1))) return false;
  }
  return true;
}

bool Read(const Json& from, Message& record) {
  if (!from.is_object()) return false;
  const Descriptor& type = *record.GetDescriptor();
  for (const auto& [name, value] : from.items()) {
    const FieldDescriptor* field = nullptr;
    for (int i = 0; i < type.field_count() && !field; ++i)
      if (!strcasecmp(type.field(i)->name().c_str(), name.c_str())) field = type.field(i);
    // Unknown members are ignored, and null leaves the field at its default; neither makes the
    // read fail.
    if (!field || value.is_null()) continue;
    if (IsMap(*field)) {
      if (!ReadMap(value, record, *field)) return false;
    } else if (field->is_repeated()) {
      if (!value.is_array()) return false;
      for (const Json& item : value)
        if (!Read(item, record, *field)) return false;
    } else if (!Read(value, record, *field)) {
      return false;
    }
  }
  return true;
}

bool ReadAtomically(const Json& from, Message& record) {
  // Reads into an empty message of the same type and swaps it in only on success. A failure thus
  // leaves the record untouched, and a success replaces it whole: fields that the JSON lacks end
  // up with their defaults.
  const std::unique_ptr<Message> read(record.New());
  if (!Read(from, *read)) return false;
  record.GetReflection()->Swap(&record, read.get());
  return true;
}

}  // namespace

std::string ToJson(const Message& record, int indent) {
  // The replace handler puts a substitute character for invalid UTF-8, where dump would otherwise
  // throw.
  return Write(record).dump(indent, ' ', false, Json::error_handler_t::replace);
}

bool FromJson(std::string_view text, Message& record) {
  // With exceptions off, malformed text gives a discarded value. That isn't an object, so Read
  // returns false.
  return ReadAtomically(Json::parse(text, nullptr, false), record);
}

bool FromJsonArray(std::string_view text, const std::function<Message&()>& add) {
  const Json list = Json::parse(text, nullptr, false);
  if (!list.is_array()) return false;
  // Each record is read atomically, but the list isn't: if the third item fails, the first two
  // remain, the third stays as add() supplied it, and later items are not added.
  for (const Json& item : list)
    if (!ReadAtomically(item, add())) return false;
  return true;
}

}  // namespace records
