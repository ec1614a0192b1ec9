#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Random.hpp"
#include "gameplay/developer/economy_tool/ItemOutputModuleInfo.hpp"

namespace gameplay {

/// Collects suggested entries by table row, one module at a time, and formats them as up to three files per module: the
/// entries ("101=500,102=3"), the same with row IDs, and the rows' weights.
class RewardSheets {
 public:
  using Files = std::map<std::string, std::string>;  ///< texts by file name

  /// Each entry of type RandomBox names one of `boxItemIDs` at random.
  RewardSheets(std::vector<int> boxItemIDs, engine::Random& random)
      : boxItemIDs_(std::move(boxItemIDs)), random_(random) {}

  void BeginModule(ResourceOutputModuleType module);  ///< the same module again adds a section to its files
  /// Drops amounts of 0 and entries beyond the module's limit. A row keeps its first weight.
  void Record(records::ItemType type, int rowID, int64_t amount, std::optional<int64_t> weight = {});
  int EntryCount(int rowID) const;
  bool HasEntry(int rowID, records::ItemType type) const;
  Files Finish();

  static std::vector<std::string> AllFileNames();

 private:
  struct Row {
    int id = 0;
    std::string text;
    std::vector<records::ItemType> types;
    std::optional<int64_t> weight;
  };
  const Row* FindRow(int rowID) const;
  Row& FindOrAddRow(int rowID);
  void Flush();

  std::vector<int> boxItemIDs_;
  engine::Random& random_;
  ResourceOutputModuleType module_{};
  std::vector<Row> rows_;  ///< in the order of their first entries
  std::map<int, size_t> rowIndices_;
  int weightCount_ = 0;
  Files files_;
};

}  // namespace gameplay
