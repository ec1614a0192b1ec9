#pragma once
#include <deque>

#include "engine/ui/controls/ScrollView.hpp"

namespace engine {

/// Gives a long list its cells.
class CellSource {
 public:
  virtual ~CellSource() = default;
  virtual Object* GetObject(int index) = 0;     ///< a new cell, or one that was returned
  virtual void ReturnObject(Object& cell) = 0;  ///< it has left the window
  virtual void ProvideData(Object& cell, int index) = 0;
};

/// A list of any length that has cells only for what shows, and uses them again. The content is a row or column; its
/// cells may be of different lengths.
class LoopScrollRect : public ScrollView {
 public:
  FIELDS_FROM(LoopScrollRect, ScrollView)

  CellSource* source = nullptr;  ///< must live as long as this; whoever ends earlier sets it to none
  int totalCount = 0;

  /// Makes all cells anew, with this one at the beginning of the window.
  void RefillCells(int first = 0);
  void RefreshCells();  ///< asks for the data of all cells that show
  int FirstShown() const { return first_; }
  int EndShown() const { return first_ + static_cast<int>(cells_.size()); }

  void AfterFrame() override;

 protected:
  float Overshoot(float Vec2::*axis) const override;

 private:
  float Vec2::*Axis() const { return vertical ? &Vec2::y : &Vec2::x; }
  float LengthOf(const Object& cell) const;
  void AddCell(bool atEnd);
  void TakeCell(bool atEnd);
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
