/*
 * Draws the meshes and soft quads of a DrawList with OpenGL ES. The material, shadows and lamps of
 * a mesh become a set of bits, which pick a shader variant that is built on first use and kept.
 * Placements go into one shared buffer that is rewritten at the start of a pass, and draws refer
 * to it by index. `used_` and `shown_` remember what the GPU is set to, so that repeated values
 * are skipped; code that binds another program or picture during a pass must reset `used_`.
 */
#include "engine/render/Painter.hpp"

#include <GLES3/gl3.h>

#include <algorithm>
#include <string>

#include "engine/objects/Object.hpp"
#include "engine/render/ColorSpace.hpp"
#include "engine/render/Light.hpp"
#include "engine/render/shaders/Common.hpp"
#include "engine/render/shaders/Soft.hpp"
#include "engine/render/shaders/Surface.hpp"

namespace engine {

namespace {

/// Names of the variants in shaders/Surface.hpp, by bit.
constexpr const char* kVariants[] = {"GLOSS",    "COAT",  "PICTURE", "FINISH", "CUTOUT", "CLEAR",
                                     "SHADOWED", "SHARP", "SOFT",    "LAMPS",  "RIPPLES"};

// Bit i of the result stands for name i in kVariants, so the list below must keep that order. A
// material with smoothness below 0.5, a base colour map and a cutout, under hard shadows of kind
// Both, gives 4 + 16 + 64 + 128 = 212.
uint32_t VariantOf(const DrawList& list, const DrawList::MeshItem& item) {
  const Material& m = *item.material;
  const bool gloss = m.coat > 0 || m.metallic > 0 || m.smoothness >= 0.5f || m.metallicRoughnessMap;
  const bool sharp = item.shadows == DrawList::Shadows::Both;
  uint32_t variant = 0, bit = 1;
  for (const bool on :
       {gloss, m.coat > 0, m.baseColorMap != nullptr, m.metallicRoughnessMap != nullptr, m.cutout > 0, m.transparent,
        item.shadows != DrawList::Shadows::None, sharp, sharp && list.softShadows, item.lamps != 0, m.ripples > 0}) {
    if (on) variant |= bit;
    bit *= 2;
  }
  return variant;
}

// Tells whether one call can draw both. Lamps are set per draw, so an item with lamps is drawn
// alone.
bool AreCopies(const DrawList::MeshItem& a, const DrawList::MeshItem& b) {
  return a.mesh == b.mesh && a.part.first == b.part.first && a.material == b.material && a.shadows == b.shadows &&
         !a.lamps && !b.lamps;
}

}  // namespace

const Painter::Surface& Painter::SurfaceFor(uint32_t variant) {
  auto found = surfaces_.find(variant);
  if (found == surfaces_.end()) {
    std::string start;
    for (size_t i = 0; i < std::size(kVariants); ++i)
      if (variant >> i & 1) start += std::string("#define ") + kVariants[i] + "\n";
    start += shaders::kCommon;
    Surface made;
    made.program = Program(start + shaders::kShadowPlace + shaders::kSurfaceVertex,
                           start + shaders::kShadow + shaders::kSurfaceFragment,
                           {{"sky", 1}, {"shadowMap", 2}, {"picture", 3}, {"metallicRoughnessMap", 4}});
    const auto at = [&](const char* name) { return made.program.At(name); };
    made.color = at("color");
    made.offset = at("offset");
    made.finish = at("finish");
    made.glow = at("glow");
    made.cutout = at("cutout");
    made.ripples = at("ripples");
    made.lampPlace = at("lampPlace");
    made.lampLight = at("lampLight");
    made.lampAim = at("lampAim");
    // A std::map doesn't move its elements when it grows, so the pointer in `used_` stays valid.
    found = surfaces_.emplace(variant, std::move(made)).first;
  }
  return found->second;
}

void Painter::SetLamps(const DrawList& list, const Surface& surface, uint32_t lamps) {
  std::array<Color, 4> place{}, light{}, aim{};
  size_t count = 0;
  for (size_t i = 0; i < list.lamps.size() && count < 4; ++i) {
    // Bit i of the mask picks lamp i of the list. The first four picked are used, and slots left
    // over stay zero.
    if (!(lamps >> i & 1)) continue;
    const Light& lamp = *list.lamps[i];
    const Vec3 at = lamp.GetObject().Position(), forward = lamp.GetObject().Forward();
    const Vec3 shine = SrgbToLinear(lamp.color) * lamp.intensity;
    const float edge = std::cos(lamp.angle / 2 * kDegrees);
    const bool isSpot = lamp.kind == Light::Kind::Spot;
    place[count] = {at.x, at.y, at.z, 1 / Square(lamp.range)};
    // A spot passes the cosine of half its angle and 1 / (1 - cosine): 60 degrees give 0.866 and
    // about 7.46. The bound of 0.001 keeps a very narrow cone from dividing by zero.
    light[count] = {shine.x, shine.y, shine.z, isSpot ? 1 / std::max(0.001f, 1 - edge) : 0};
    aim[count] = {forward.x, forward.y, forward.z, isSpot ? edge : 0};
    ++count;
  }
  Program::Set(surface.lampPlace, std::span<const Color>(place));
  Program::Set(surface.lampLight, std::span<const Color>(light));
  Program::Set(surface.lampAim, std::span<const Color>(aim));
}

void Painter::Use(const DrawList& list, const DrawList::MeshItem& item) {
  const Material& m = *item.material;
  const Surface& surface = SurfaceFor(VariantOf(list, item));
  // Lamps can differ between items of the same material, so an item that has them sets its values
  // again.
  if (used_ == &surface && shown_ == &m && !item.lamps) return;
  if (used_ != &surface) surface.program.Use();
  used_ = &surface;
  shown_ = &m;
  const Vec3 color = SrgbToLinear(m.color);
  Program::Set(surface.color, Color{color.x, color.y, color.z, m.color.a});
  Program::Set(surface.offset, m.offset);
  Program::Set(surface.finish, Vec3{m.metallic, m.smoothness, m.coat});
  Program::Set(surface.glow, m.emission ? Vec3{m.emissionColor.r, m.emissionColor.g, m.emissionColor.b} : Vec3{});
  Program::Set(surface.cutout, m.cutout);
  Program::Set(surface.ripples, m.ripples);
  if (item.lamps) SetLamps(list, surface, item.lamps);
  if (m.baseColorMap) {
    // Must come before GetTexture, which makes the mipmaps differently for a cutout.
    m.baseColorMap->cutout = m.cutout;
    m.baseColorMap->GetTexture().Bind(3);
  }
  if (m.metallicRoughnessMap) m.metallicRoughnessMap->GetTexture().Bind(4);
}

// Lays the placements out anew in drawing order, so that a run of copies is one contiguous range
// of the buffer. Items keep their order and only neighbours merge: A A B A becomes draws of 2, 1
// and 1 copies, starting at placements 0, 2 and 3.
template <class F>
void Painter::ForEqual(const DrawList& list, const F& draw) {
  std::vector<DrawList::MeshItem> items = list.solid;
  std::vector<Placement> placements;  // equal things get theirs beside each other
  placements.reserve(items.size());
  for (DrawList::MeshItem& item : items) {
    placements.push_back(list.placements[item.placement]);
    item.placement = static_cast<uint32_t>(placements.size() - 1);
  }
  placements_.Write(placements);
  for (size_t i = 0; i < items.size();) {
    size_t end = i + 1;
    while (end < items.size() && AreCopies(items[i], items[end])) ++end;
    draw(items[i], end - i);
    i = end;
  }
}

void Painter::Draw(const DrawList::MeshItem& item, size_t copies) {
  item.mesh->GetGeometry().DrawCopies(item.part.first, item.part.count, placements_, item.placement, copies);
}

void Painter::DrawSolid(const DrawList& list) {
  // Since the last pass, material values may have changed and another program may have been bound.
  used_ = nullptr;
  ForEqual(list, [&](const DrawList::MeshItem& item, size_t copies) {
    Use(list, item);
    Draw(item, copies);
  });
}

void Painter::DrawClear(const DrawList& list) {
  if (list.clear.empty()) return;
  // Here the items keep the list's own indices and order. They aren't merged, since the result of
  // blending depends on the order.
  placements_.Write(list.placements);
  if (!list.corners.empty()) {
    if (!quads_) {
      static constexpr VertexField kFields[] = {{0, 3, offsetof(QuadVertex, position)},
                                                {1, 2, offsetof(QuadVertex, uv)},
                                                {2, 4, offsetof(QuadVertex, color), VertexField::kByte},
                                                {3, 4, offsetof(QuadVertex, lit), VertexField::kByte}};
      quads_ = Geometry(kFields, sizeof(QuadVertex));
      quadsReady_ = 0;
      const std::string vertex = std::string(shaders::kCommon) + shaders::kSoftVertex;
      spots_ = Program(vertex, shaders::kSoftFragment);
      pictures_ = Program(vertex, std::string("#define PICTURE\n") + shaders::kSoftFragment, {{"picture", 3}});
    }
    const size_t quads = list.corners.size() / 4;
    if (quads > quadsReady_) {
      // Twice the need, so that slow growth doesn't rebuild the indices again and again. 10 quads
      // make room for 20, which is 120 indices.
      quadsReady_ = quads * 2;
      std::vector<uint32_t> corners;
      for (uint32_t quad = 0; quad < quadsReady_; ++quad)
        for (const uint32_t corner : {0, 2, 1, 1, 2, 3}) corners.push_back(quad * 4 + corner);
      quads_.SetTriangles(std::span<const uint32_t>(corners));
    }
    quads_.SetVertices(list.corners);
  }
  glEnable(GL_BLEND);
  // This blending expects colours already multiplied by alpha. A colour with alpha 0 is simply
  // added to what is behind it.
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  glDepthMask(GL_FALSE);
  used_ = nullptr;
  for (const DrawList::ClearItem& item : list.clear) {
    if (item.mesh.mesh) {
      Use(list, item.mesh);
      Draw(item.mesh, 1);
      continue;
    }
    // The quad program, and its picture on unit 3, replace what Use has set, so the next mesh must
    // set everything again.
    used_ = nullptr;
    (item.picture ? pictures_ : spots_).Use();
    if (item.picture) item.picture->GetTexture().Bind(3);
    glDisable(GL_CULL_FACE);
    quads_.Draw(item.firstQuad * 6, item.quadCount * 6);
    glEnable(GL_CULL_FACE);
  }
  // glClear obeys this mask too, so leaving it off would keep old depths in the buffer.
  glDepthMask(GL_TRUE);
  glDisable(GL_BLEND);
}

void Painter::DrawDepths(const DrawList& list, const Matrix& toMap) {
  if (!depth_) depth_ = Program(shaders::kDepthVertex, shaders::kDepthFragment);
  depth_.Use();
  depth_.Set("toMap", toMap);
  // Use isn't called, so one program draws every item without its material's values.
  ForEqual(list, [&](const DrawList::MeshItem& item, size_t copies) { Draw(item, copies); });
}

}  // namespace engine
