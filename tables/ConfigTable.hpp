#pragma once
#include <google/protobuf/repeated_field.h>

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>

#include "engine/core/Log.hpp"

namespace tables {

/// An immutable table with lookup by index, ID and key. Row addresses are stable, even when the table is moved, so
/// callers may keep pointers and compare them. A missing row is a null pointer.
template <class Row>
class ConfigTable {
 public:
  using Rows = google::protobuf::RepeatedPtrField<Row>;

  ConfigTable() = default;
  explicit ConfigTable(Rows rows);
  ConfigTable(ConfigTable&&) = default;
  ConfigTable& operator=(ConfigTable&&) = default;

  const Rows& List() const { return list_; }  ///< all rows in the order of the file
  int Count() const { return list_.size(); }
  const Row* FirstConfig() const { return GetConfigByIndex(0); }
  const Row* GetConfigByIndex(int index) const { return index >= 0 && index < Count() ? &list_[index] : nullptr; }
  const Row* GetConfigByID(int32_t id) const { return Find(dic_, id); }
  /// Case-sensitive. Only tables with a `Key` column have keys.
  const Row* GetConfigByKey(std::string_view key) const { return Find(keyDic_, key); }

  const auto& Dic() const { return dic_; }

  // The game doesn't use these yet.
  const Row* LastConfig() const { return GetConfigByIndex(Count() - 1); }
  const auto& KeyDic() const { return keyDic_; }

 private:
  template <class Dic, class Key>
  static const Row* Find(const Dic& dic, const Key& key) {
    const auto found = dic.find(key);
    return found == dic.end() ? nullptr : found->second;
  }

  Rows list_;
  std::unordered_map<int32_t, const Row*> dic_;
  std::unordered_map<std::string_view, const Row*> keyDic_;
};

template <class Row>
ConfigTable<Row>::ConfigTable(Rows rows) : list_(std::move(rows)) {
  for (const Row& row : list_) {
    if (!dic_.emplace(row.id(), &row).second) engine::LogError("ID重复, ID: " + std::to_string(row.id()));
    if constexpr (requires { row.key(); })
      if (!keyDic_.emplace(row.key(), &row).second) engine::LogError("Key重复, Key: " + row.key());
  }
}

}  // namespace tables
