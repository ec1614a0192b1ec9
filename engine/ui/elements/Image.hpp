#pragma once
#include "engine/ui/elements/Graphic.hpp"

namespace engine {

enum class FillMethod : uint8_t { Horizontal, Vertical, Radial };
constexpr auto NamesOf(FillMethod) {
  return std::to_array<const char*>({"Horizontal", "Vertical", "Radial"});
}

/// Draws a solid or gradient rectangle (the plate), a sprite or an icon, with rounded corners, a border and partial
/// fill. An icon is centred on the plate. In templates, an image with an icon has no plate unless it is given a fill.
class Image : public Graphic {
 public:
  FIELDS_FROM(Image, Graphic)
  FIELD(Color, color);  ///< of the plate, or else of the sprite or icon; alpha below 0 inherits the ink
  FIELD(bool, plate, true);
  FIELD(Brush, gradient);  ///< multiplied by `color`
  FIELD(Asset<Sprite>, picture);
  FIELD(Vec2, cover, -1, -1);  ///< 0 to 1: crop to fill around this focal point; below 0: stretch
  FIELD(Margins, slice);       ///< nine-slice borders in pixels of the sprite
  FIELD(Margins, radius);
  FIELD(float, border);
  FIELD(Color, borderColor);

  FIELD(float, grey);  ///< desaturation, 0 to 1
  FIELD(float, blur);  ///< above 0: a tinted backdrop blur with this radius in units

  FIELD(Icon, icon);
  FIELD(float, iconSize, 38);
  FIELD(float, iconLine);                      ///< stroke width on the 24-unit icon grid; 0: as in the file
  FIELD(Color, iconColor, Element::kNoColor);  ///< used when there is a plate

  FIELD(float, fillAmount, 1);  ///< visible fraction of the plate or sprite
  FIELD(FillMethod, fillMethod);
  FIELD(int, fillOrigin);  ///< 0 left, 1 right; 0 bottom, 1 top; radial: 0 bottom, 1 right, 2 top, 3 left
  FIELD(bool, clockwise, true);

  FIELD(Brush, fill);  ///< template shorthand that sets `color` or `gradient`

  Vec2 NativeSize() const;  ///< one unit per pixel of the sprite
  void SetNativeSize();

  void Loaded() override;
  Vec2 Measure(float width, float scale) override;
  void Draw(const PaintContext& context) override;
  RoundBox Outline(const PaintContext& context) const override;

 private:
  bool filled_ = false;  ///< a template has given it a fill
  void DrawPlate(const PaintContext& context, const RoundBox& shape, const Brush& brush) const;
  PixelRect CoverRect(const PixelRect& rect) const;
  void DrawSliced(const PaintContext& context, const Brush& brush) const;
  void DrawIcon(const PaintContext& context) const;
};

}  // namespace engine
