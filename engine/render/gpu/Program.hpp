#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/math/Color.hpp"
#include "engine/math/Vec.hpp"
#include "engine/render/gpu/GpuHandle.hpp"
#include "engine/render/gpu/Matrix.hpp"

namespace engine {

/// A linked GLSL ES 3.00 shader program; the sources come without the #version line. Throws with the info log if
/// compiling or linking fails. `units` binds samplers to texture units, and the uniform block "Frame" gets binding 0.
class Program {
 public:
  struct SamplerUnit {
    const char* sampler;
    int unit;
  };

  Program() = default;
  Program(std::string_view vertexCode, std::string_view fragmentCode, std::initializer_list<SamplerUnit> units = {});

  void Use() const;
  int Location(std::string_view uniform) const;  ///< -1 if unused; setting that location does nothing
  explicit operator bool() const { return static_cast<bool>(handle_); }

  // These apply to the program in use.
  static void Set(int location, float value);
  static void Set(int location, int value);
  static void Set(int location, Vec2 value);
  static void Set(int location, const Vec3& value);
  static void Set(int location, const Color& value);  ///< as a vec4, without colour conversion
  static void Set(int location, const Matrix& value);
  static void Set(int location, std::span<const Color> values);  ///< as an array of vec4
  template <class T>
  void Set(std::string_view uniform, const T& value) const {
    Set(Location(uniform), value);
  }

 private:
  GpuHandle handle_;
  std::vector<std::pair<std::string, int>> uniforms_;
};

}  // namespace engine
