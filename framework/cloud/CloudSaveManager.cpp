/*
 * Reads and writes typed values in the cloud save record. Set changes the local record at once,
 * remembers the value as unconfirmed and sends it; the reply to the key's latest request removes
 * that mark and stores the returned value. Without a record, Get returns defaults and Set does
 * nothing.
 */
#include "framework/cloud/CloudSaveManager.hpp"

#include "framework/utils/LogUtils.hpp"
#include "records/OrderedMap.hpp"

namespace framework {

namespace {

/// Traits per value type: its map in the record, and the log text for a missing entry.
template <class T>
struct ValueTraits;
// A new value type needs a line below and a matching instantiation of Get.
#define VALUE_TRAITS(T, field, missing)                                                    \
  template <>                                                                              \
  struct ValueTraits<T> {                                                                  \
    static constexpr const char* kMissing = "value not exist, return " missing;            \
    static const auto& Map(const records::CloudSaveInfoMap& maps) { return maps.field(); } \
    static auto& Map(records::CloudSaveInfoMap& maps) { return *maps.mutable_##field(); }  \
  }
VALUE_TRAITS(bool, mapbool, "false");
VALUE_TRAITS(int32_t, mapint, "0");
VALUE_TRAITS(int64_t, maplong, "0");
VALUE_TRAITS(float, mapfloat, "0f");
VALUE_TRAITS(std::string, mapstring, "empty string");
#undef VALUE_TRAITS

}  // namespace

template <class T>
T CloudSaveManager::Get(CloudSaveKey key, bool showLog) const {
  const records::CloudSaveData* data = Data();
  if (!data) return T{};
  // An unconfirmed write wins over the record, unless it was made with another type.
  if (const auto written = unconfirmed_.find(key); written != unconfirmed_.end())
    if (const T* value = std::get_if<T>(&written->second)) return *value;
  const std::string name(records::NameOf(key));
  const auto* entry = records::Find(ValueTraits<T>::Map(data->infomap()), name);
  if (!entry && showLog) LogUtils::Yellow("key", name, ValueTraits<T>::kMissing);
  return entry ? entry->value() : T{};
}
// The template's body is visible only here, so other files link against these instantiations.
template bool CloudSaveManager::Get(CloudSaveKey, bool) const;
template int32_t CloudSaveManager::Get(CloudSaveKey, bool) const;
template int64_t CloudSaveManager::Get(CloudSaveKey, bool) const;
template float CloudSaveManager::Get(CloudSaveKey, bool) const;
template std::string CloudSaveManager::Get(CloudSaveKey, bool) const;

void CloudSaveManager::Set(CloudSaveKey key, const CloudSaveValue& value) {
  if (!Data()) return;
  const std::string name(records::NameOf(key));
  const auto isPresent = [&]<class T>(const T& wanted) {
    LogUtils::Yellow("key", name, "value", wanted);
    return Get<T>(key, false) == wanted;
  };
  // A missing entry reads as the default, so setting an absent key to false, 0 or an empty string
  // neither stores nor sends anything.
  if (std::visit(isPresent, value)) return;
  Put(key, value);
  // Recorded before sending, because the reply erases this entry.
  unconfirmed_[key] = value;
  Send(key, value);
}

// Relies on replies arriving after send returns, since a reply erases from the map that is being
// iterated.
void CloudSaveManager::SendUnconfirmed() {
  for (const auto& [key, value] : unconfirmed_) Send(key, value);
}

void CloudSaveManager::Send(CloudSaveKey key, const CloudSaveValue& value) {
  link_.send(
      std::string(records::NameOf(key)), value,
      [self = engine::Ref<CloudSaveManager>(this), key, request = ++lastRequest_[key]](const CloudSaveValue& stored) {
        // After two quick writes, the reply to request 1 finds the number at 2 and is dropped, so
        // it can't overwrite the newer value.
        if (!self || self->lastRequest_[key] != request) return;
        self->unconfirmed_.erase(key);
        self->Put(key, stored);
      });
}

void CloudSaveManager::Put(CloudSaveKey key, const CloudSaveValue& value) {
  records::CloudSaveData* data = Data();
  if (!data) return;
  // The type held by the variant selects the map; an entry of the same name in another type's map
  // stays.
  const auto put = [&]<class T>(const T& typed) {
    records::EntryOf(ValueTraits<T>::Map(*data->mutable_infomap()), std::string(records::NameOf(key))).set_value(typed);
  };
  std::visit(put, value);
}

}  // namespace framework
