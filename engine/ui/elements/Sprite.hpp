#pragma once
#include <optional>

#include "engine/render/Picture.hpp"
#include "engine/ui/paint/SvgDrawing.hpp"

namespace engine {

/// A UI image: a bitmap, or a vector drawing that is sharp at any size.
class Sprite : public AssetBase {
 public:
  static void RegisterLoaders(Resources& resources);  ///< PNG, JPEG and SVG
  explicit Sprite(Asset<Picture> picture);
  explicit Sprite(SvgDrawing drawing);

  Vec2 Size() const;                                             ///< pixels, or the SVG's nominal size
  const Asset<Picture>& GetPicture() const { return picture_; }  ///< null for a vector drawing
  bool IsMonochrome() const { return drawing_ && !drawing_->IsColored(); }
  uint32_t Id() const { return id_; }  ///< unique in the process

  /// Rasterizes it top row first: 8-bit coverage if monochrome, otherwise premultiplied RGBA. `lineWidth` overrides the
  /// stroke width of a vector drawing, in its own units; 0 keeps it.
  std::vector<uint8_t> Render(int width, int height, float lineWidth) const;

  void Trim() override;

 private:
  Asset<Picture> picture_;
  std::optional<SvgDrawing> drawing_;
  const uint32_t id_;
};

/// A sprite that templates refer to without its folder: `icon: coin`.
struct Icon {
  Asset<Sprite> sprite;
  bool operator==(const Icon&) const = default;
};
ENGINE_CODEC(Icon, "the name of a file in UI/Icons, or its path");

}  // namespace engine
