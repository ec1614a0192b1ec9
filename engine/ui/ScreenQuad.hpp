#pragma once
#include "engine/math/Color.hpp"
#include "engine/render/gpu/Geometry.hpp"
#include "engine/render/gpu/Program.hpp"
#include "engine/render/gpu/Texture.hpp"

namespace engine {

/// A quad over the whole viewport, for composing textures and for post-processing shaders.
class ScreenQuad {
 public:
  static constexpr int kUnit = 2;  ///< the texture unit of "picture"
  /// A program whose fragment shader gets `uv`, from the lower left to the upper right corner, and samples "picture".
  static Program MakeProgram(const char* fragmentShader);

  ScreenQuad();
  void Draw(const Texture& picture, const Color& tint, float grey = 0) const;
  void Draw() const;  ///< with the program and the texture in use

 private:
  Program compositeProgram_;
  Geometry quad_;
};

}  // namespace engine
