#pragma once
#include <google/protobuf/message.h>
#include <google/protobuf/repeated_field.h>

// Insertion-ordered maps in protobuf messages. A schema declares one as a repeated message with an `optional` key (1)
// and value (2), which is wire-compatible with a protobuf map but keeps the order. Iterate over the field to list it.
// These maps hold at most about a hundred entries, so lookup is a linear search.
namespace records {

template <class Entry>
using OrderedMap = google::protobuf::RepeatedPtrField<Entry>;

template <class Entry, class Key>
const Entry* Find(const OrderedMap<Entry>& map, const Key& key) {
  for (const Entry& entry : map)
    if (entry.key() == key) return &entry;
  return nullptr;
}

/// The value for a key, or the default value if the key is missing.
template <class Entry, class Key>
decltype(auto) ValueOf(const OrderedMap<Entry>& map, const Key& key) {
  const Entry* entry = Find(map, key);
  return (entry ? *entry : Entry::default_instance()).value();
}

/// The entry for a key, appended if it is missing: `EntryOf(bag, item).set_value(3)`
template <class Entry, class Key>
Entry& EntryOf(OrderedMap<Entry>& map, const Key& key) {
  for (Entry& entry : map)
    if (entry.key() == key) return entry;
  Entry& added = *map.Add();
  added.set_key(key);
  return added;
}

/// Returns false if the key is missing. Keeps the order of the other entries.
template <class Entry, class Key>
bool Erase(OrderedMap<Entry>& map, const Key& key) {
  for (int i = 0; i < map.size(); ++i) {
    if (map[i].key() != key) continue;
    map.DeleteSubrange(i, 1);
    return true;
  }
  return false;
}

/// Whether a repeated field of this type is such a map.
bool IsMapEntry(const google::protobuf::Descriptor& type);

/// Removes duplicate keys from all maps in the message, recursively: the last value wins, at the first entry's
/// position. Call it after parsing untrusted bytes.
void MergeRepeatedKeys(google::protobuf::Message& message);

}  // namespace records
