/*
 * Keeps just enough cells to cover the viewport, adding and removing them one at a time at either
 * end. Fill measures the content anew before each step and runs after a refill and after frames
 * that have cells. A change at the start also shifts the content by that cell's length, so that
 * the other cells stay where they are.
 */
#include "engine/ui/controls/LoopScrollRect.hpp"

#include <algorithm>
#include <utility>

namespace engine {

float LoopScrollRect::LengthOf(const Object& cell) const {
  return cell.Get<Element>()->Size().*Axis() + Content()->gap.*Axis();
}

float LoopScrollRect::Overshoot(float Vec2::*axis) const {
  // An end that has more cells to come doesn't limit scrolling.
  const float overshoot = ScrollView::Overshoot(axis);
  if (overshoot < 0 && first_ > 0) return 0;
  if (overshoot > 0 && EndShown() < totalCount) return 0;
  return overshoot;
}

void LoopScrollRect::AddCell(bool atEnd) {
  Element* content = Content();
  const int index = atEnd ? EndShown() : first_ - 1;
  Object* cell = source->GetObject(index);
  if (!cell) return;
  cell->SetParent(&content->GetObject(), Keep::Local);
  if (!atEnd) cell->SetSiblingIndex(0);
  // Comes before the cell is measured below, as its data may change its size.
  source->ProvideData(*cell, index);
  if (atEnd) {
    cells_.emplace_back(*cell);
  } else {
    cells_.emplace_front(*cell);
    --first_;
    Shift(Axis(), -LengthOf(*cell));
  }
}

void LoopScrollRect::RemoveCell(bool atEnd) {
  const Ref<Object> cell = atEnd ? cells_.back() : cells_.front();
  // Measured while the cell is still in the list; a cell that is already gone counts as 0.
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
  constexpr int kMaxIterations = 200;  // guards against cells of zero size
  const Margins& pad = Content()->pad;
  for (int i = 0; i < kMaxIterations; ++i) {
    auto [begin, end, viewportSize] = SpanOf(Axis());
    // Only cells fill the viewport, not the content's padding.
    begin += vertical ? pad.top : pad.left;
    end -= vertical ? pad.bottom : pad.right;
    // The cells always span a viewport, or a jump past the last one would leave it alone at the top.
    const float surplus = end - begin - viewportSize;
    if (end < viewportSize && EndShown() < totalCount) {
      AddCell(true);
    } else if ((begin > 0 || surplus < 0) && first_ > 0) {
      // At the list's end, cells from -10 to 80 in a viewport of 100 have a surplus of -10, so one
      // more is added in front.
      AddCell(false);
    } else if (cells_.size() > 1 && cells_.front() && LengthOf(*cells_.front()) <= std::min(-begin, surplus)) {
      // The rest must still span the viewport: with cells from -60 to 90 and a viewport of 100,
      // the surplus is 50, so a first cell of 60 stays.
      RemoveCell(false);
    } else if (cells_.size() > 1 && cells_.back() &&
               LengthOf(*cells_.back()) <= std::min(end - viewportSize, surplus)) {
      RemoveCell(true);
    } else {
      return;
    }
  }
}

void LoopScrollRect::RefillCells(int first) {
  while (!cells_.empty() && source) RemoveCell(true);
  cells_.clear();
  first_ = std::clamp(first, 0, std::max(totalCount - 1, 0));
  Stop();
  Shift(Axis(), -SpanOf(Axis()).begin);
  Fill();
  const auto [begin, end, viewportSize] = SpanOf(Axis());
  if (end >= viewportSize || first_ == 0) return;
  Shift(Axis(), viewportSize - end);  // near the end, align the last cell instead
  Fill();
  // Takes back any overshoot that the alignment has left.
  Shift(Axis(), Overshoot(Axis()));
}

void LoopScrollRect::RefreshCells() {
  for (size_t i = 0; i < cells_.size(); ++i)
    if (source && cells_[i]) source->ProvideData(*cells_[i], first_ + static_cast<int>(i));
}

void LoopScrollRect::AfterFrame() {
  ScrollView::AfterFrame();
  // An empty list stays empty until RefillCells is called, even if totalCount grows.
  if (!cells_.empty()) Fill();
}

}  // namespace engine
