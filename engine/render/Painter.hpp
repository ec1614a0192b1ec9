#pragma once
#include <map>

#include "engine/render/DrawList.hpp"
#include "engine/render/gpu/Program.hpp"
#include "engine/render/gpu/Target.hpp"

namespace engine {

/// Draws lists of meshes and soft quads with the shaders that they need.
class Painter {
 public:
  /// Solid things, the near ones first.
  void DrawSolid(const DrawList& list);
  /// Things seen through each other; after the sky.
  void DrawClear(const DrawList& list);
  /// What throws shadows, into the bound shadow map.
  void DrawDepths(const DrawList& list, const Matrix& toMap);

 private:
  /// One variant of the surface shader, with the places of its values.
  struct Surface {
    Program program;
    int color, offset, finish, glow, cutout, ripples, lampPlace, lampLight, lampAim;
  };

  const Surface& SurfaceFor(uint32_t variant);
  void Use(const DrawList& list, const DrawList::MeshItem& item);
  template <class F>
  void ForEqual(const DrawList& list, const F& draw);
  void Draw(const DrawList::MeshItem& item, size_t copies);
  void SetLamps(const DrawList& list, const Surface& surface, uint32_t lamps);

  std::map<uint32_t, Surface> surfaces_;
  const Surface* used_ = nullptr;  ///< with the values of `shown_`, from one draw to the next
  const Material* shown_ = nullptr;
  Program depth_, spots_, pictures_;
  Buffer placements_;
  Geometry quads_;
  size_t quadsReady_ = 0;
};

}  // namespace engine
