#include "gameplay/developer/economy_tool/RewardSheets.hpp"

#include <algorithm>

#include "framework/utils/LogUtils.hpp"

namespace gameplay {

namespace {

constexpr const char* kEntriesSuffix = ".txt";
constexpr const char* kWithIDSuffix = "_带ID.txt";
constexpr const char* kWeightsSuffix = "_权重.txt";

std::string ModuleName(ResourceOutputModuleType module) {
  return NamesOf(module)[static_cast<size_t>(module)];
}

bool HasTwoEntryLimit(ResourceOutputModuleType module) {
  using enum ResourceOutputModuleType;
  return module == Achievement || module == AdsMission || module == CheckIn;
}

}  // namespace

void RewardSheets::BeginModule(ResourceOutputModuleType module) {
  Flush();
  module_ = module;
}

void RewardSheets::Record(records::ItemType type, int rowID, int64_t amount, std::optional<int64_t> weight) {
  const auto log = [&](const char* start, const auto&... rest) {
    framework::LogUtils::Info(start, records::NameOf(type), ", resourceOutputModuleType: ", ModuleName(module_),
                              ", configID: ", rowID, ", outputAmount: ", amount, rest...);
  };
  int key = static_cast<int>(type);
  if (type == records::ItemType::RandomBox) {
    if (boxItemIDs_.empty()) return framework::LogUtils::Warning("there is no random box for row", rowID);
    key = boxItemIDs_[static_cast<size_t>(random_.Range(0, static_cast<int>(boxItemIDs_.size())))];
  }
  if (amount == 0) return log("道具产出数量为0，itemType: ");
  if (std::ranges::count(kItemBudgets, type, &ItemOutputModuleInfo::itemType) == 0)
    return log("不包含这种道具类型，itemType: ");
  if (HasTwoEntryLimit(module_) && EntryCount(rowID) >= 2) return;

  Row& row = FindOrAddRow(rowID);
  if (!row.text.empty()) row.text += ',';
  row.text += std::to_string(key) + "=" + std::to_string(amount);
  row.types.push_back(type);
  if (!weight || row.weight) return;
  row.weight = weight;
  ++weightCount_;
  log("追加权重，itemType: ", ", 已追加权重数量：", weightCount_);
}

const RewardSheets::Row* RewardSheets::FindRow(int rowID) const {
  const auto found = rowIndices_.find(rowID);
  return found == rowIndices_.end() ? nullptr : &rows_[found->second];
}

RewardSheets::Row& RewardSheets::FindOrAddRow(int rowID) {
  const auto [index, isNew] = rowIndices_.try_emplace(rowID, rows_.size());
  if (isNew) rows_.emplace_back().id = rowID;
  return rows_[index->second];
}

int RewardSheets::EntryCount(int rowID) const {
  const Row* row = FindRow(rowID);
  return row ? static_cast<int>(row->types.size()) : 0;
}

bool RewardSheets::HasEntry(int rowID, records::ItemType type) const {
  const Row* row = FindRow(rowID);
  return row && std::ranges::count(row->types, type) > 0;
}

void RewardSheets::Flush() {
  const std::string name = ModuleName(module_);
  std::string entries;
  std::string entriesWithID;
  std::string weights;
  for (const Row& row : rows_) {
    entries += row.text + '\n';
    entriesWithID += "【ID = " + std::to_string(row.id) + "】" + row.text + '\n';
    if (row.weight) weights += std::to_string(*row.weight) + '\n';
  }
  const auto addSection = [&](const char* suffix, const char* heading, const std::string& lines) {
    if (!lines.empty()) files_[name + suffix] += "\n模块：" + name + "\n\n" + heading + lines + '\n';
  };
  addSection(kEntriesSuffix, "", entries);
  addSection(kWithIDSuffix, "带配置表ID：\n", entriesWithID);
  framework::LogUtils::Lime("准备打印", name, "的权重");
  addSection(kWeightsSuffix, "权重：\n", weights);
  if (!weights.empty()) framework::LogUtils::Lime("打印", name, "权重结束");
  rows_.clear();
  rowIndices_.clear();
  weightCount_ = 0;
}

RewardSheets::Files RewardSheets::Finish() {
  Flush();
  return std::move(files_);
}

std::vector<std::string> RewardSheets::AllFileNames() {
  std::vector<std::string> names;
  for (const std::string module : NamesOf(ResourceOutputModuleType{}))
    for (const char* suffix : {kEntriesSuffix, kWithIDSuffix, kWeightsSuffix}) names.push_back(module + suffix);
  return names;
}

}  // namespace gameplay
