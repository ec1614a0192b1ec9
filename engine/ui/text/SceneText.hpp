#pragma once
#include "engine/render/Drawable.hpp"
#include "engine/render/Picture.hpp"
#include "engine/ui/Text.hpp"

namespace engine {

/// Letters in the scene: on a number plate, over a car. They read the right way round for who looks the way in which
/// their object looks.
class SceneText : public Drawable {
 public:
  FIELDS_FROM(SceneText, Drawable)
  FIELD(std::string, text);
  FIELD(TextStyle, style);
  FIELD(Color, color, 1, 1, 1, 1);
  FIELD(float, size, 0.2f);                          ///< m, of an em
  FIELD(TextAlign, align, TextAlign::MiddleCenter);  ///< which point of the text lies on the object's place
  FIELD(bool, lit, false);                           ///< by the scene's light, as paint is

  void Draw(DrawList& list) override;

 private:
  void Paint();
  std::string painted_;
  TextStyle paintedStyle_;
  Asset<Picture> picture_;
};

}  // namespace engine
