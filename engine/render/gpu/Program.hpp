#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/Color.hpp"
#include "engine/math/Vec.hpp"
#include "engine/render/gpu/GpuName.hpp"
#include "engine/render/gpu/Matrix.hpp"

namespace engine {

/// A pair of shaders in GLSL ES 3.00, without its first line. Throws with the compiler's words when they don't fit.
/// Samplers and a uniform block named "Frame" keep the places that `units` gives them: {"picture", 0}.
class Program {
 public:
  struct Unit {
    const char* sampler;
    int unit;
  };

  Program() = default;
  Program(std::string_view vertexCode, std::string_view fragmentCode, std::initializer_list<Unit> units = {});

  void Use() const;
  int At(std::string_view uniform) const;  ///< -1 when the shaders don't use it; setting that does nothing
  explicit operator bool() const { return static_cast<bool>(name_); }

  // For the program in use.
  static void Set(int at, float value);
  static void Set(int at, int value);
  static void Set(int at, Vec2 value);
  static void Set(int at, const Vec3& value);
  static void Set(int at, const Color& value);  ///< four numbers, as they are
  static void Set(int at, const Matrix& value);
  static void Set(int at, std::span<const Color> values);  ///< of an array
  template <class T>
  void Set(std::string_view uniform, const T& value) const {
    Set(At(uniform), value);
  }

 private:
  GpuName name_;
  std::vector<std::pair<std::string, int>> uniforms_;
};

}  // namespace engine
