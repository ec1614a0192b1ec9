#pragma once
#include <functional>
#include <vector>

#include "engine/ui/controls/LoopScrollRect.hpp"
#include "framework/screens/EntityBase.hpp"

namespace framework {

/// The data source of a recycling (virtualised) list whose cells are entities of one class. Keep it as a member:
///
///     cells_.Show(*scrollRect, mails.size(), [this](MailItem& cell, int index) { cell.Init(mails[index]); });
template <class Cell>
class CellList final : public engine::CellSource {
 public:
  using Fill = std::function<void(Cell& cell, int index)>;

  CellList() = default;
  CellList(const CellList&) = delete;
  ~CellList() override {
    if (list_ && list_->source == this) list_->source = nullptr;
  }

  /// Rebuilds the list, scrolled to `firstIndex`. `fill` runs whenever a cell comes into view.
  void Show(engine::LoopScrollRect& list, size_t count, Fill fill, int firstIndex = 0) {
    list_ = list;
    fill_ = std::move(fill);
    list.source = this;
    list.totalCount = static_cast<int>(count);
    list.RefillCells(firstIndex);
  }
  /// Fills the visible cells again and keeps the scroll position. The count must be unchanged.
  void Refresh() {
    if (list_) list_->RefreshCells();
  }

 private:
  engine::Object* GetObject(int /*index*/) override {
    std::erase_if(pool_, [](const EntityRef<Cell>& cell) { return !cell; });
    if (pool_.empty()) return MakeEntity<Cell>(list_->Content()->GetObject())->gameObject.Get();
    const EntityRef<Cell> cell = pool_.back();
    pool_.pop_back();
    cell->OnGetByPool();
    return cell->gameObject.Get();
  }
  void ReturnObject(engine::Object& object) override {
    const EntityRef<Cell> cell = EntityOf<Cell>(object);
    if (!cell) return GameWorld().Destroy(object);  // of the list's previous source
    cell->OnRecycleByPool();
    object.SetParent(&list_->GetObject(), engine::Keep::Local);
    pool_.push_back(cell);
  }
  void ProvideData(engine::Object& object, int index) override {
    if (const EntityRef<Cell> cell = EntityOf<Cell>(object)) fill_(*cell, index);
  }

  engine::Ref<engine::LoopScrollRect> list_;
  Fill fill_;
  std::vector<EntityRef<Cell>> pool_;
};

}  // namespace framework
