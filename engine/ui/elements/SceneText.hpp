#pragma once
#include "engine/render/Drawable.hpp"
#include "engine/render/Picture.hpp"
#include "engine/ui/elements/Text.hpp"

namespace engine {

/// World-space text, such as a number plate or name tag, rasterized into a texture on one quad. It reads correctly when
/// viewed along its object's forward axis.
class SceneText : public Drawable {
 public:
  FIELDS_FROM(SceneText, Drawable)
  FIELD(std::string, text);
  FIELD(TextStyle, style);
  FIELD(Color, color, 1, 1, 1, 1);
  FIELD(float, size, 0.2f);                          ///< m per em
  FIELD(TextAlign, align, TextAlign::MiddleCenter);  ///< the point of the text at the object's origin
  FIELD(bool, lit, false);                           ///< affected by the scene's lighting

  /// Rasterizes the text and uploads it, if that hasn't happened yet. Otherwise the first frame that shows it does so.
  void Prepare();
  void Draw(DrawList& list) override;

 private:
  void Rasterize();
  std::string cachedText_;
  TextStyle cachedStyle_;
  Asset<Picture> picture_;
};

}  // namespace engine
