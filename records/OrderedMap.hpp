#pragma once
#include <google/protobuf/message.h>
#include <google/protobuf/repeated_field.h>

// Maps that keep the order of their entries. A schema declares one as a repeated message with an `optional` key (1) and
// value (2): the same on the wire as a protobuf map, whose own type forgets the order. To list it, loop over the field.
// Maps here hold a hundred entries at most, so a search simply walks along them.
namespace records {

template <class Entry>
using OrderedMap = google::protobuf::RepeatedPtrField<Entry>;

template <class Entry, class Key>
const Entry* Find(const OrderedMap<Entry>& map, const Key& key) {
  for (const Entry& entry : map)
    if (entry.key() == key) return &entry;
  return nullptr;
}

/// The value of a key; 0, an empty text or an empty record when it isn't there.
template <class Entry, class Key>
decltype(auto) ValueOf(const OrderedMap<Entry>& map, const Key& key) {
  const Entry* entry = Find(map, key);
  return (entry ? *entry : Entry::default_instance()).value();
}

/// The entry of a key, added at the end when it is new: `EntryOf(bag, item).set_value(3)`
template <class Entry, class Key>
Entry& EntryOf(OrderedMap<Entry>& map, const Key& key) {
  for (Entry& entry : map)
    if (entry.key() == key) return entry;
  Entry& added = *map.Add();
  added.set_key(key);
  return added;
}

/// False when it wasn't there. The others keep their order.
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

/// To be called after parsing bytes from elsewhere: when a map names a key twice, the later value takes the first one's
/// place, in all maps inside the message.
void MergeRepeatedKeys(google::protobuf::Message& message);

}  // namespace records
