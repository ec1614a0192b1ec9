#include "engine/ui/controls/LoopScrollRect.hpp"

#include <algorithm>
#include <utility>

namespace engine {

float LoopScrollRect::LengthOf(const Object& cell) const {
  return cell.Get<Element>()->Size().*Axis() + Content()->gap.*Axis();
}

float LoopScrollRect::Overshoot(float Vec2::*axis) const {
  // Where more cells would come, the content may stand anywhere.
  const float over = ScrollView::Overshoot(axis);
  if (over < 0 && first_ > 0) return 0;
  if (over > 0 && EndShown() < totalCount) return 0;
  return over;
}

void LoopScrollRect::AddCell(bool atEnd) {
  Element* content = Content();
  const int index = atEnd ? EndShown() : first_ - 1;
  Object* cell = source->GetObject(index);
  if (!cell) return;
  cell->SetParent(&content->GetObject(), Keep::Local);
  if (!atEnd) cell->SetSiblingIndex(0);
  source->ProvideData(*cell, index);
  if (atEnd) {
    cells_.emplace_back(*cell);
  } else {
    cells_.emplace_front(*cell);
    --first_;
    Shift(Axis(), -LengthOf(*cell));
  }
}

void LoopScrollRect::TakeCell(bool atEnd) {
  const Ref<Object> cell = atEnd ? cells_.back() : cells_.front();
  const float length = cell ? LengthOf(*cell) : 0;
  if (atEnd) {
    cells_.pop_back();
  } else {
    cells_.pop_front();
    ++first_;
    Shift(Axis(), length);
  }
  if (cell) source->ReturnObject(*cell);
}

void LoopScrollRect::Fill() {
  if (!source || !Content()) return;
  constexpr int kMost = 200;  // a cell without length would need endless others
  for (int i = 0; i < kMost; ++i) {
    const auto [begin, end, room] = SpanOf(Axis());
    if (end < room && EndShown() < totalCount) {
      AddCell(true);
    } else if (begin > 0 && first_ > 0) {
      AddCell(false);
    } else if (cells_.size() > 1 && cells_.front() && begin + LengthOf(*cells_.front()) <= 0) {
      TakeCell(false);
    } else if (cells_.size() > 1 && cells_.back() && end - LengthOf(*cells_.back()) >= room) {
      TakeCell(true);
    } else {
      return;
    }
  }
}

void LoopScrollRect::RefillCells(int first) {
  while (!cells_.empty() && source) TakeCell(true);
  cells_.clear();
  first_ = std::clamp(first, 0, std::max(totalCount - 1, 0));
  Stop();
  Shift(Axis(), -SpanOf(Axis()).begin);
  Fill();
  const auto [begin, end, room] = SpanOf(Axis());
  if (end >= room || first_ == 0) return;
  Shift(Axis(), room - end);  // near its end the list fills the window from there
  Fill();
  Shift(Axis(), Overshoot(Axis()));
}

void LoopScrollRect::RefreshCells() {
  for (size_t i = 0; i < cells_.size(); ++i)
    if (source && cells_[i]) source->ProvideData(*cells_[i], first_ + static_cast<int>(i));
}

void LoopScrollRect::AfterFrame() {
  ScrollView::AfterFrame();
  if (!cells_.empty()) Fill();
}

}  // namespace engine
