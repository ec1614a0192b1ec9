#pragma once
#include <deque>

#include "engine/ui/controls/ScrollView.hpp"

namespace engine {

/// The data source and cell pool of a LoopScrollRect.
class CellSource {
 public:
  virtual ~CellSource() = default;
  virtual Object* GetObject(int index) = 0;     ///< a new or recycled cell
  virtual void ReturnObject(Object& cell) = 0;  ///< it has left the viewport
  virtual void ProvideData(Object& cell, int index) = 0;
};

/// A virtualized list: only the visible cells exist, and they are recycled while scrolling. The content element is a
/// row or column, and cells may differ in size.
class LoopScrollRect : public ScrollView {
 public:
  FIELDS_FROM(LoopScrollRect, ScrollView)

  CellSource* source = nullptr;  ///< not owned; reset it to null before it is destroyed
  int totalCount = 0;

  /// Rebuilds all cells, with `first` at the start of the viewport.
  void RefillCells(int first = 0);
  void RefreshCells();  ///< calls ProvideData for all visible cells
  int FirstShown() const { return first_; }
  int EndShown() const { return first_ + static_cast<int>(cells_.size()); }

  void AfterFrame() override;

 protected:
  float Overshoot(float Vec2::*axis) const override;

 private:
  float Vec2::*Axis() const { return vertical ? &Vec2::y : &Vec2::x; }
  float LengthOf(const Object& cell) const;
  void AddCell(bool atEnd);
  void RemoveCell(bool atEnd);
  void Fill();

  std::deque<Ref<Object>> cells_;
  int first_ = 0;
};

class LoopHorizontalScrollRect : public LoopScrollRect {
 public:
  FIELDS_FROM(LoopHorizontalScrollRect, LoopScrollRect)
  LoopHorizontalScrollRect() { vertical = false; }
};

class LoopVerticalScrollRect : public LoopScrollRect {
 public:
  FIELDS_FROM(LoopVerticalScrollRect, LoopScrollRect)
  LoopVerticalScrollRect() { horizontal = false; }
};

}  // namespace engine
