#pragma once
#include <optional>

#include "engine/render/Picture.hpp"
#include "engine/ui/paint/SvgDrawing.hpp"

namespace engine {

/// A picture for the interface: of pixels, or a small drawing that is sharp at any size.
class Sprite : public AssetBase {
 public:
  static void RegisterLoaders(Resources& resources);  ///< PNG, JPEG and SVG
  explicit Sprite(Asset<Picture> picture);
  explicit Sprite(SvgDrawing drawing);

  Vec2 Size() const;                                             ///< pixels, or as the drawing asks
  const Asset<Picture>& GetPicture() const { return picture_; }  ///< none when it is a drawing
  bool TakesColor() const { return drawing_ && !drawing_->IsColored(); }
  uint32_t Id() const { return id_; }  ///< no other one has had it

  /// Fitted to a size, rows running down: coverage when it takes its colour from its place, else colours multiplied by
  /// alpha. `lineWidth` of drawings only, in their units; 0: as drawn.
  std::vector<uint8_t> Render(int width, int height, float lineWidth) const;

 private:
  Asset<Picture> picture_;
  std::optional<SvgDrawing> drawing_;
  const uint32_t id_;
};

/// A sprite that files name without its folder: `icon: coin`.
struct Icon {
  Asset<Sprite> sprite;
  bool operator==(const Icon&) const = default;
};
ENGINE_CODEC(Icon, "the name of a file in UI/Icons, or its path");

}  // namespace engine
