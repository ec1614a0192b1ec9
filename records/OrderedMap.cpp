/*
 * Collapses entries with equal keys through reflection, so it works for any message type. The
 * public function walks the set fields of a message and descends into its sub-records. Where a
 * field is a map, the static overload of the same name first drops the duplicates in place, and
 * the walk continues with the entries that are left.
 */
#include "records/OrderedMap.hpp"

#include <unordered_map>

namespace records {

using google::protobuf::Descriptor;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::Reflection;

// Goes by shape alone: exactly two fields, number 1 named "key" and number 2 named "value".
bool IsMapEntry(const Descriptor& type) {
  const FieldDescriptor* key = type.FindFieldByNumber(1);
  const FieldDescriptor* value = type.FindFieldByNumber(2);
  return type.field_count() == 2 && key && key->name() == "key" && value && value->name() == "value";
}

// Keys become text so that one hash map serves integers and strings alike. An entry without a key
// counts as 0 or "".
static std::string KeyOf(const Message& entry) {
  const FieldDescriptor* key = entry.GetDescriptor()->FindFieldByNumber(1);
  const Reflection& reflection = *entry.GetReflection();
  switch (key->cpp_type()) {
    case FieldDescriptor::CPPTYPE_INT32: return std::to_string(reflection.GetInt32(entry, key));
    case FieldDescriptor::CPPTYPE_INT64: return std::to_string(reflection.GetInt64(entry, key));
    case FieldDescriptor::CPPTYPE_UINT32: return std::to_string(reflection.GetUInt32(entry, key));
    case FieldDescriptor::CPPTYPE_UINT64: return std::to_string(reflection.GetUInt64(entry, key));
    default: return reflection.GetString(entry, key);
  }
}

// For the keys 1, 2, 1, 3 with the values 10, 20, 11, 30, the third entry swaps with the first and
// the fourth with the displaced 1:10. That leaves 1:11, 2:20, 3:30, 1:10, and the last one is cut
// off.
static void MergeRepeatedKeys(Message& message, const FieldDescriptor* map) {
  const Reflection& reflection = *message.GetReflection();
  std::unordered_map<std::string, int> indexByKey;
  for (int i = 0; i < reflection.FieldSize(message, map); ++i) {
    // The place a new key would get, right behind the entries kept so far. For a known key,
    // emplace ignores it and returns the old place.
    const int next = static_cast<int>(indexByKey.size());
    const int index = indexByKey.emplace(KeyOf(reflection.GetRepeatedMessage(message, map, i)), next).first->second;
    reflection.SwapElements(&message, map, i, index);
  }
  while (reflection.FieldSize(message, map) > static_cast<int>(indexByKey.size())) reflection.RemoveLast(&message, map);
}

void MergeRepeatedKeys(Message& message) {
  const Reflection& reflection = *message.GetReflection();
  std::vector<const FieldDescriptor*> fields;
  // Lists only fields that are set, so MutableMessage below doesn't create absent sub-records.
  reflection.ListFields(message, &fields);
  for (const FieldDescriptor* field : fields) {
    if (field->cpp_type() != FieldDescriptor::CPPTYPE_MESSAGE) continue;
    if (!field->is_repeated()) {
      MergeRepeatedKeys(*reflection.MutableMessage(&message, field));
      continue;
    }
    if (IsMapEntry(*field->message_type())) MergeRepeatedKeys(message, field);
    for (int i = 0; i < reflection.FieldSize(message, field); ++i)
      MergeRepeatedKeys(*reflection.MutableRepeatedMessage(&message, field, i));
  }
}

}  // namespace records
