#include "framework/cloud/CloudSaveManager.hpp"

#include "framework/utils/LogUtils.hpp"
#include "records/OrderedMap.hpp"

namespace framework {

namespace {

CloudSaveLink link;

/// Where entries of one type live, and how the log names a missing one.
template <class T>
struct Kind;
#define KIND(T, Type, field, missing)                                                      \
  template <>                                                                              \
  struct Kind<T> {                                                                         \
    static constexpr auto kType = records::CloudSaveValueType::Type;                       \
    static constexpr const char* kMissing = "value not exist, return " missing;            \
    static const auto& Map(const records::CloudSaveInfoMap& maps) { return maps.field(); } \
    static auto& Map(records::CloudSaveInfoMap& maps) { return *maps.mutable_##field(); }  \
  }
KIND(bool, Bool, mapbool, "false");
KIND(int32_t, Int, mapint, "0");
KIND(int64_t, Long, maplong, "0");
KIND(float, Float, mapfloat, "0f");
KIND(std::string, String, mapstring, "empty string");
#undef KIND

template <class T>
T Get(CloudSaveKey key, bool showLog) {
  const records::CloudSaveData* data = link.data();
  if (!data) return T{};
  const std::string name(records::NameOf(key));
  const auto* entry = records::Find(Kind<T>::Map(data->infomap()), name);
  if (!entry && showLog) LogUtils::Yellow("key", name, Kind<T>::kMissing);
  return entry ? entry->value() : T{};
}

template <class T>
void Set(CloudSaveKey key, const T& value) {
  records::CloudSaveData* data = link.data();
  if (!data) return;
  const std::string name(records::NameOf(key));
  LogUtils::Yellow("key", name, "value", value);
  if (Get<T>(key, false) == value) return;
  records::EntryOf(Kind<T>::Map(*data->mutable_infomap()), name).set_value(value);
  if (link.send) link.send(name, Kind<T>::kType, value);
}

}  // namespace

void CloudSaveManager::Connect(CloudSaveLink newLink) {
  link = std::move(newLink);
}
records::CloudSaveData* CloudSaveManager::Data() const {
  return link.data();
}

#define ACCESSORS(T, Name)                                              \
  T CloudSaveManager::Get##Name(CloudSaveKey key, bool showLog) const { \
    return Get<T>(key, showLog);                                        \
  }
ACCESSORS(bool, Bool)
ACCESSORS(int32_t, Int)
ACCESSORS(int64_t, Long)
ACCESSORS(float, Float)
ACCESSORS(std::string, String)
#undef ACCESSORS

void CloudSaveManager::SetBool(CloudSaveKey key, bool value) {
  Set(key, value);
}
void CloudSaveManager::SetInt(CloudSaveKey key, int32_t value) {
  Set(key, value);
}
void CloudSaveManager::SetLong(CloudSaveKey key, int64_t value) {
  Set(key, value);
}
void CloudSaveManager::SetFloat(CloudSaveKey key, float value) {
  Set(key, value);
}
void CloudSaveManager::SetString(CloudSaveKey key, const std::string& value) {
  Set(key, value);
}

}  // namespace framework
