#pragma once
#include "engine/ui/Graphic.hpp"

namespace engine {

enum class FillMethod : uint8_t { Horizontal, Vertical, Radial };
constexpr auto NamesOf(FillMethod) {
  return std::to_array<const char*>({"Horizontal", "Vertical", "Radial"});
}

/// A plate of one or several colours, a picture, or an icon; a plate may have an icon in its middle. In templates one
/// with an icon has no plate unless it is given a fill.
class Image : public Graphic {
 public:
  FIELDS_FROM(Image, Graphic)
  FIELD(Color, color);  ///< of the plate, else of picture or icon. Alpha below 0: that of letters here
  FIELD(bool, plate, true);
  FIELD(Brush, gradient);  ///< its colours are multiplied by `color`
  FIELD(Asset<Sprite>, picture);
  FIELD(Vec2, cover, -1, -1);  ///< from 0: the picture keeps its shape and is cut; this point of it stays in its place
  FIELD(Margins, slice);       ///< pixels of the picture's borders that keep their size: a frame of any length
  FIELD(Margins, radius);
  FIELD(float, border);
  FIELD(Color, borderColor);

  FIELD(float, grey);  ///< how far its colours fade to grey, 0 to 1
  FIELD(float, blur);  ///< above 0 it shows what lies behind it, blurred this many units wide and tinted

  FIELD(Icon, icon);
  FIELD(float, iconSize, 38);
  FIELD(float, iconLine);                      ///< width of its lines on the icons' grid of 24; 0: as drawn
  FIELD(Color, iconColor, Element::kNoColor);  ///< on a plate

  FIELD(float, fillAmount, 1);  ///< the share of the plate or picture that shows
  FIELD(FillMethod, fillMethod);
  FIELD(int, fillOrigin);  ///< 0 left, 1 right; 0 bottom, 1 top; radial: 0 bottom, 1 right, 2 top, 3 left
  FIELD(bool, clockwise, true);

  FIELD(Brush, fill);  ///< in templates: sets colour or gradient

  Vec2 NativeSize() const;  ///< in units: one for each pixel of the picture
  void SetNativeSize();

  void Loaded() override;
  Vec2 Preferred(float width, float scale) override;
  void Draw(const PaintContext& context) override;
  RoundBox Outline(const PaintContext& context) const override;

 private:
  bool filled_ = false;  ///< while a template is built: it has been given a fill
  void DrawPlate(const PaintContext& context, const RoundBox& shape, const Brush& brush) const;
  PixelRect Covering(const PixelRect& at) const;
  void DrawSliced(const PaintContext& context, const Brush& brush) const;
  void DrawIcon(const PaintContext& context) const;
};

}  // namespace engine
