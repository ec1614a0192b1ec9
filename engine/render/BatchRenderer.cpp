#include "engine/render/BatchRenderer.hpp"

#include <GLES3/gl3.h>

#include <algorithm>
#include <numeric>
#include <set>
#include <string>

#include "engine/objects/Object.hpp"
#include "engine/render/ColorSpace.hpp"
#include "engine/render/Light.hpp"
#include "engine/render/gpu/GpuContext.hpp"
#include "engine/render/shaders/Common.hpp"
#include "engine/render/shaders/Quad.hpp"
#include "engine/render/shaders/Surface.hpp"

namespace engine {

namespace {

/// The preprocessor switches of shaders/Surface.hpp, in the order of their bits in a variant key.
constexpr const char* kVariantDefines[] = {"GLOSS",  "COAT",        "BASE_MAP", "METALLIC_MAP",
                                           "CUTOUT", "TRANSPARENT", "SHADOWED", "NEAR_CASCADE",
                                           "PCF",    "LIGHTS",      "RIPPLES",  "EMISSION_MAP"};
constexpr float kMinGlossySmoothness = 0.5f;
constexpr size_t kLightsPerDraw = 4;
constexpr size_t kTrianglesPerFlush = 3000;
constexpr size_t kMaxCombinedTriangles = 300;  ///< in a batch; for more, a draw call is cheaper than the copying

uint32_t VariantOf(const DrawList& list, const DrawList::MeshItem& item) {
  const Material& material = *item.material;
  const bool gloss = material.coat > 0 || material.metallic > 0 || material.smoothness >= kMinGlossySmoothness ||
                     material.metallicRoughnessMap;
  const bool nearCascade = item.shadows == DrawList::Shadows::Both;
  uint32_t variant = 0;
  uint32_t bit = 1;
  for (const bool on : {gloss, material.coat > 0, material.baseColorMap != nullptr,
                        material.metallicRoughnessMap != nullptr, material.cutout > 0, material.transparent,
                        item.shadows != DrawList::Shadows::None, nearCascade, nearCascade && list.softShadows,
                        item.lights != 0, material.ripples > 0, material.emissionMap && material.baseColorMap}) {
    if (on) variant |= bit;
    bit *= 2;
  }
  return variant;
}

Mesh::Vertex Transformed(Mesh::Vertex vertex, const InstanceTransform& transform) {
  const float* m = transform.rows;
  const auto linear = [m](const Vec3& v) {
    return Vec3{Dot({m[0], m[1], m[2]}, v), Dot({m[4], m[5], m[6]}, v), Dot({m[8], m[9], m[10]}, v)};
  };
  vertex.position = linear(vertex.position) + Vec3{m[3], m[7], m[11]};
  vertex.normal = linear(vertex.normal);  // the shader normalizes it
  return vertex;
}

bool CanInstance(const DrawList::MeshItem& a, const DrawList::MeshItem& b) {
  return a.mesh == b.mesh && a.submesh.first == b.submesh.first && a.material == b.material && a.shadows == b.shadows &&
         a.lights == b.lights;
}

}  // namespace

const BatchRenderer::SurfaceShader& BatchRenderer::ShaderFor(uint32_t variant) {
  auto found = shaders_.find(variant);
  if (found == shaders_.end()) {
    std::string prelude;
    for (size_t i = 0; i < std::size(kVariantDefines); ++i)
      if (variant >> i & 1) prelude += std::string("#define ") + kVariantDefines[i] + "\n";
    prelude += shaders::kCommon;
    SurfaceShader shader;
    shader.program = Program(prelude + shaders::kShadowCoord + shaders::kSurfaceVertex,
                             prelude + shaders::kShadow + shaders::kSurfaceFragment,
                             {{"sky", shaders::kSkyUnit},
                              {"shadowMap", shaders::kShadowUnit},
                              {"baseColorMap", shaders::kColorUnit},
                              {"metallicRoughnessMap", shaders::kMetallicUnit},
                              {"emissionMap", shaders::kEmissionUnit}});
    const auto location = [&](const char* name) { return shader.program.Location(name); };
    shader.color = location("color");
    shader.uvTransform = location("uvTransform");
    shader.pbr = location("pbr");
    shader.emission = location("emissionColor");
    shader.cutout = location("cutout");
    shader.ripples = location("ripples");
    shader.lightPosition = location("lightPosition");
    shader.lightColor = location("lightColor");
    shader.lightDirection = location("lightDirection");
    found = shaders_.emplace(variant, std::move(shader)).first;
  }
  return found->second;
}

void BatchRenderer::SetLights(const DrawList& list, const SurfaceShader& shader, uint32_t lights) {
  std::array<Color, kLightsPerDraw> positions{};
  std::array<Color, kLightsPerDraw> colors{};
  std::array<Color, kLightsPerDraw> directions{};
  size_t count = 0;
  for (size_t i = 0; i < list.lights.size() && count < kLightsPerDraw; ++i) {
    if (!(lights >> i & 1)) continue;
    const Light& light = *list.lights[i];
    const Vec3 position = light.GetObject().Position();
    const Vec3 forward = light.GetObject().Forward();
    const Vec3 color = SrgbToLinear(light.color) * light.intensity;
    const float cosCone = std::cos(light.angle / 2 * kDegrees);
    const bool isSpot = light.kind == Light::Kind::Spot;
    positions[count] = {position.x, position.y, position.z, 1 / Square(light.range)};
    colors[count] = {color.x, color.y, color.z, isSpot ? 1 / std::max(0.001f, 1 - cosCone) : 0};
    directions[count] = {forward.x, forward.y, forward.z, isSpot ? cosCone : 0};
    ++count;
  }
  Program::Set(shader.lightPosition, std::span<const Color>(positions));
  Program::Set(shader.lightColor, std::span<const Color>(colors));
  Program::Set(shader.lightDirection, std::span<const Color>(directions));
}

void BatchRenderer::BindMaterial(const DrawList& list, const DrawList::MeshItem& item) {
  const Material& material = *item.material;
  const SurfaceShader& shader = ShaderFor(VariantOf(list, item));
  if (boundShader_ == &shader && boundMaterial_ == &material && !item.lights) return;
  if (boundShader_ != &shader) shader.program.Use();
  boundShader_ = &shader;
  boundMaterial_ = &material;
  const Vec3 color = SrgbToLinear(material.color);
  Program::Set(shader.color, Color{color.x, color.y, color.z, material.color.a});
  Program::Set(shader.uvTransform, material.offset);
  Program::Set(shader.pbr, Vec3{material.metallic, material.smoothness, material.coat});
  Program::Set(shader.emission, material.emission
                                    ? Vec3{material.emissionColor.r, material.emissionColor.g, material.emissionColor.b}
                                    : Vec3{});
  Program::Set(shader.cutout, material.cutout);
  Program::Set(shader.ripples, material.ripples);
  if (item.lights) SetLights(list, shader, item.lights);
  if (material.baseColorMap) {
    material.baseColorMap->cutout = material.cutout;
    material.baseColorMap->GetTexture().Bind(shaders::kColorUnit);
  }
  if (material.metallicRoughnessMap) material.metallicRoughnessMap->GetTexture().Bind(shaders::kMetallicUnit);
  if (material.emissionMap) material.emissionMap->GetTexture().Bind(shaders::kEmissionUnit);
}

/// Dynamic batching: transforms batches of few triangles on the CPU, and joins those that share their material.
void BatchRenderer::CombineSmallBatches(std::vector<Batch>& batches, std::vector<InstanceTransform>& transforms) {
  std::map<std::pair<const Material*, uint32_t>, std::vector<Batch*>> groups;  // by material and lights
  for (Batch& batch : batches) {
    const DrawList::MeshItem& item = batch.item;
    const bool isShadowLod = item.submesh.first >= item.mesh->indices.size();  // its indices are private to the mesh
    if (!isShadowLod && item.submesh.count / 3 * batch.instanceCount <= kMaxCombinedTriangles)
      groups[{item.material, item.lights}].push_back(&batch);
  }

  combined_.vertices.clear();
  const auto identity = static_cast<uint32_t>(transforms.size());
  transforms.emplace_back(Pose{});
  for (const auto& [key, group] : groups) {
    if (group.size() < 2) continue;
    DrawList::MeshItem joined = group[0]->item;
    joined.mesh = &combined_;
    joined.transformIndex = identity;
    joined.submesh.first = static_cast<uint32_t>(combined_.vertices.size());
    for (Batch* batch : group) {
      const DrawList::MeshItem& item = batch->item;
      for (const InstanceTransform& transform :
           std::span(transforms).subspan(item.transformIndex, batch->instanceCount))
        for (const uint32_t index : std::span(item.mesh->indices).subspan(item.submesh.first, item.submesh.count))
          combined_.vertices.push_back(Transformed(item.mesh->vertices[index], transform));
      joined.shadows = std::max(joined.shadows, item.shadows);
      batch->instanceCount = 0;
    }
    joined.submesh.count = static_cast<uint32_t>(combined_.vertices.size()) - joined.submesh.first;
    *group[0] = {joined, 1};
  }
  combined_.indices.resize(combined_.vertices.size());
  std::iota(combined_.indices.begin(), combined_.indices.end(), 0u);
  combined_.Changed();
  std::erase_if(batches, [](const Batch& batch) { return batch.instanceCount == 0; });
}

template <class F>
void BatchRenderer::ForEachBatch(const DrawList& list, const F& draw) {
  std::vector<Batch> batches;
  std::vector<InstanceTransform> transforms;  // in draw order, so that each batch is contiguous
  transforms.reserve(list.opaque.size() + 1);
  for (const DrawList::MeshItem& item : list.opaque) {
    if (batches.empty() || !CanInstance(batches.back().item, item)) {
      batches.push_back({item, 0});
      batches.back().item.transformIndex = static_cast<uint32_t>(transforms.size());
    }
    ++batches.back().instanceCount;
    transforms.push_back(list.transforms[item.transformIndex]);
  }
  if (list.fewestBatches) CombineSmallBatches(batches, transforms);
  instanceBuffer_.Write(transforms);
  for (const Batch& batch : batches) draw(batch.item, batch.instanceCount);
}

void BatchRenderer::Draw(const DrawList::MeshItem& item, size_t instanceCount) {
  item.mesh->GetGeometry().DrawInstanced(item.submesh.first, item.submesh.count, instanceBuffer_, item.transformIndex,
                                         instanceCount);
  // A software rasterizer transforms and bins triangles on this thread, and its own threads idle until a flush.
  // Flushing in portions lets both work at once.
  unflushedTriangles_ += item.submesh.count / 3 * instanceCount;
  if (unflushedTriangles_ < kTrianglesPerFlush || !GpuContext::Current()->isSoftware) return;
  unflushedTriangles_ = 0;
  glFlush();
}

void BatchRenderer::DrawOpaque(const DrawList& list) {
  boundShader_ = nullptr;
  ForEachBatch(list, [&](const DrawList::MeshItem& item, size_t instanceCount) {
    BindMaterial(list, item);
    Draw(item, instanceCount);
  });
}

void BatchRenderer::DrawTransparent(const DrawList& list) {
  if (list.transparent.empty()) return;
  instanceBuffer_.Write(list.transforms);
  if (!list.quadVertices.empty()) {
    if (!quads_) {
      static constexpr VertexAttribute kAttributes[] = {{0, 3, offsetof(QuadVertex, position)},
                                                        {1, 2, offsetof(QuadVertex, uv)},
                                                        {2, 4, offsetof(QuadVertex, color), VertexAttribute::kByte},
                                                        {3, 4, offsetof(QuadVertex, lit), VertexAttribute::kByte}};
      quads_ = Geometry(kAttributes, sizeof(QuadVertex));
      quadCapacity_ = 0;
      const std::string vertex = std::string(shaders::kCommon) + shaders::kQuadVertex;
      spotProgram_ = Program(vertex, shaders::kQuadFragment);
      texturedQuadProgram_ = Program(vertex, std::string("#define TEXTURED\n") + shaders::kQuadFragment,
                                     {{"picture", shaders::kColorUnit}});
    }
    const size_t quads = list.quadVertices.size() / 4;
    if (quads > quadCapacity_) {
      quadCapacity_ = quads * 2;
      std::vector<uint32_t> indices;
      for (uint32_t quad = 0; quad < quadCapacity_; ++quad)
        for (const uint32_t index : {0, 2, 1, 1, 2, 3}) indices.push_back(quad * 4 + index);
      quads_.SetIndices(std::span<const uint32_t>(indices));
    }
    quads_.SetVertices(list.quadVertices);
  }
  glEnable(GL_BLEND);
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  glDepthMask(GL_FALSE);
  boundShader_ = nullptr;
  for (const DrawList::TransparentItem& item : list.transparent) {
    if (item.mesh.mesh) {
      BindMaterial(list, item.mesh);
      Draw(item.mesh, 1);
      continue;
    }
    boundShader_ = nullptr;
    (item.picture ? texturedQuadProgram_ : spotProgram_).Use();
    if (item.picture) item.picture->GetTexture().Bind(shaders::kColorUnit);
    glDisable(GL_CULL_FACE);
    quads_.Draw(item.firstQuad * 6, item.quadCount * 6);
    glEnable(GL_CULL_FACE);
  }
  glDepthMask(GL_TRUE);
  glDisable(GL_BLEND);
}

void BatchRenderer::WarmUp(const DrawList& list) {
  using Shadows = DrawList::Shadows;
  DrawList samples = list;
  samples.fewestBatches = false;  // combining would drop variants
  samples.opaque.clear();
  std::erase_if(samples.transparent, [](const DrawList::TransparentItem& item) { return item.mesh.mesh; });
  std::set<const Material*> materials;
  const auto addSamples = [&](DrawList::MeshItem item) {
    item.mesh->GetGeometry();
    if (item.submesh.count == 0 || !materials.insert(item.material).second) return;
    item.submesh.count = 3;
    for (const Shadows shadows : {Shadows::None, Shadows::Far, Shadows::Both}) {
      if (shadows != Shadows::None && (!item.material->receiveShadows || list.nearShadowDistance == 0)) continue;
      item.shadows = shadows;
      for (const uint32_t lights : {0u, 1u}) {
        item.lights = lights;
        if (item.material->transparent)
          samples.transparent.push_back({0, 0, 0, item, 0, 0, nullptr});
        else
          samples.opaque.push_back(item);
      }
    }
  };
  for (const DrawList::MeshItem& item : list.opaque) addSamples(item);
  for (const DrawList::TransparentItem& item : list.transparent)
    if (item.mesh.mesh) addSamples(item.mesh);

  Picture picture(2, 2);
  const auto quad = static_cast<uint32_t>(samples.quadVertices.size() / 4);
  samples.quadVertices.resize(samples.quadVertices.size() + 4);
  samples.transparent.push_back({0, 0, 0, {}, quad, 1, nullptr});
  samples.transparent.push_back({0, 0, 0, {}, quad, 1, &picture});
  DrawOpaque(samples);
  DrawTransparent(samples);
}

void BatchRenderer::DrawShadowCasters(const DrawList& list, const Matrix& lightViewProjection) {
  if (!depthProgram_) depthProgram_ = Program(shaders::kDepthVertex, shaders::kDepthFragment);
  depthProgram_.Use();
  depthProgram_.Set("lightViewProjection", lightViewProjection);
  ForEachBatch(list, [&](const DrawList::MeshItem& item, size_t instanceCount) { Draw(item, instanceCount); });
}

}  // namespace engine
