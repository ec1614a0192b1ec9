/*
 * Turns a DrawList into GL draw calls with as few state changes as it can. Opaque items and shadow
 * casters are gathered into instanced batches by ForEachBatch, DrawVisible merges what the
 * rasterizer's culling leaves, and DrawTransparent keeps the order of its list. Surfaces get their
 * shader through BindMaterial, which compiles a variant on first use; WarmUp does that ahead of
 * time. The passes share combined_ and instanceBuffer_ and overwrite them, so a pass must issue
 * its draws before the next one fills them again.
 */
#include "engine/render/BatchRenderer.hpp"

#include <GLES3/gl3.h>

#include <algorithm>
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
constexpr size_t kSoftwareLightsPerDraw =
    2;  ///< the nearest; with four, one exhaust flash triples the cost of the road
constexpr size_t kFirstFlushTriangles = 2500;
/// Batches of up to this many triangles are always combined; for more, a draw call is cheaper than the copying.
constexpr size_t kSmallBatchTriangles = 300;

// Builds the key that ShaderFor compiles from: bit i switches on kVariantDefines[i], so the list
// of conditions below must keep the order of that array. A matte, uncut opaque item with a base
// map, far shadows and no lights gives 4 + 64 = 68. If it is glossy it also gets the near cascade:
// 1 + 4 + 64 + 128 = 197, and 256 more with soft shadows.
uint32_t VariantOf(const DrawList& list, const DrawList::MeshItem& item) {
  const Material& material = *item.material;
  const bool gloss = material.coat > 0 || material.metallic > 0 || material.smoothness >= kMinGlossySmoothness ||
                     material.metallicRoughnessMap;
  // A variant takes Mesa more than a megabyte. What covers few pixels when it is far away does without cheaper ones,
  // and so does what local lights reach, even at night: that is mostly the flash of an exhaust.
  const bool isSmallAfar = material.coat > 0 || material.metallicRoughnessMap || material.transparent;
  const bool isGroundLike = !gloss && material.cutout <= 0 && !material.emissionMap;
  // These items take the near cascade even where their shadows don't ask for it, so that they need
  // no further variant without it.
  const bool usesFullVariant = item.lights != 0 || (isSmallAfar && list.nearShadowDistance > 0);
  // Only ground-like items keep a variant for far shadows alone. A near cascade also switches
  // SHADOWED on below.
  const bool nearCascade = item.shadows == DrawList::Shadows::Both ||
                           (item.shadows == DrawList::Shadows::Far && !isGroundLike) ||
                           (usesFullVariant && material.receiveShadows);
  uint32_t variant = 0;
  uint32_t bit = 1;
  for (const bool on :
       {gloss, material.coat > 0, material.baseColorMap != nullptr, material.metallicRoughnessMap != nullptr,
        material.cutout > 0, material.transparent, nearCascade || item.shadows != DrawList::Shadows::None, nearCascade,
        nearCascade && list.softShadows, item.lights != 0, material.ripples > 0,
        material.emissionMap && material.baseColorMap}) {
    if (on) variant |= bit;
    bit *= 2;
  }
  return variant;
}

// Items that agree here can share one set of uniforms and textures; the light masks must match
// exactly, since lights are set per draw.
bool HaveSameState(const DrawList::MeshItem& a, const DrawList::MeshItem& b) {
  return a.material == b.material && a.shadows == b.shadows && a.lights == b.lights;
}

/// Appends the item's triangles, in world space.
void Append(const DrawList::MeshItem& item, const InstanceTransform& transform, Mesh& to) {
  const std::span<const uint32_t> indices = item.mesh->IndicesOf(item.submesh);
  // The minimum and maximum of an empty range are undefined, so this must come first.
  if (indices.empty()) return;
  const auto [lowest, highest] = std::ranges::minmax(indices);
  const auto first = static_cast<uint32_t>(to.vertices.size());
  // Only the vertices from the lowest to the highest used index are copied, so the indices move
  // with them. With 5 vertices already in `to`, the indices 10, 12, 11 become 5, 7, 6.
  for (const uint32_t index : indices) to.indices.push_back(first + index - lowest);
  for (uint32_t i = lowest; i <= highest; ++i) to.vertices.push_back(transform.Apply(item.mesh->vertices[i]));
}

/// Replaces the items' meshes by world-space copies in `to`. Their transform is then the first, which must be identity.
void Combine(const DrawList& list, std::span<DrawList::MeshItem* const> items, Mesh& to) {
  to.vertices.clear();
  to.indices.clear();
  for (DrawList::MeshItem* item : items) {
    const auto first = static_cast<uint32_t>(to.indices.size());
    Append(*item, list.transforms[item->transformIndex], to);
    // The item now points into `to`, which must stay unchanged until the item is drawn. Its index
    // count stays right, because Append adds one index for each it reads.
    item->mesh = &to;
    item->submesh.first = first;
    item->transformIndex = 0;
  }
  to.Changed();
}

// A batch draws all its instances with the index count of its first item, so submeshes of one mesh
// that start at the same index must be equally long.
bool CanInstance(const DrawList::MeshItem& a, const DrawList::MeshItem& b) {
  return a.mesh == b.mesh && a.submesh.first == b.submesh.first && HaveSameState(a, b);
}

}  // namespace

// Compiles the variant at its first use and keeps it. BindMaterial remembers the result by its
// address, so an entry must not go away while it counts as bound.
const BatchRenderer::SurfaceShader& BatchRenderer::ShaderFor(uint32_t variant) {
  auto found = shaders_.find(variant);
  if (found == shaders_.end()) {
    const size_t lightCount = GpuContext::Current()->isSoftware ? kSoftwareLightsPerDraw : kLightsPerDraw;
    std::string prelude = "#define LIGHT_COUNT " + std::to_string(lightCount) + "\n";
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

// Bit i of `lights` stands for list.lights[i]. The first four set bits in list order are taken and
// further ones dropped; free slots stay zero, so their colour is black.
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
    // The angle spans the whole cone, so half of it is used. For 60 degrees the cosine is 0.866
    // and the scale below 1 / 0.134, about 7.5, which stretches the cosines from edge to axis over
    // 0 to 1. The lower limit of 0.001 keeps the scale of very narrow cones at 1000 or less.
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
  // The variant only tells whether there are lights, not which, so a lit item always sets its
  // uniforms again. Going from lit to unlit changes the shader and is noticed by that.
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
    // The cutout is stored in the picture itself, so it has to be there before GetTexture is
    // called.
    material.baseColorMap->cutout = material.cutout;
    material.baseColorMap->GetTexture().Bind(shaders::kColorUnit);
  }
  if (material.metallicRoughnessMap) material.metallicRoughnessMap->GetTexture().Bind(shaders::kMetallicUnit);
  if (material.emissionMap) material.emissionMap->GetTexture().Bind(shaders::kEmissionUnit);
}

/// Dynamic batching: transforms batches of few triangles on the CPU, and joins those that share their material.
/// Larger ones follow while there are more than `maxBatches`.
void BatchRenderer::CombineSmallBatches(std::vector<Batch>& batches, std::vector<InstanceTransform>& transforms,
                                        size_t maxBatches) {
  const auto trianglesOf = [](const Batch* batch) { return batch->item.submesh.count / 3 * batch->instanceCount; };
  // These pointers lead into `batches`, which must not grow or shrink until the groups are done.
  std::vector<Batch*> bySize;
  for (Batch& batch : batches) bySize.push_back(&batch);
  std::ranges::stable_sort(bySize, {}, trianglesOf);
  std::map<const Material*, std::vector<Batch*>> groups;
  size_t remaining = batches.size();
  for (Batch* batch : bySize) {
    // `remaining` is the number of batches if all groups so far were joined; the first member of a
    // group saves none. Take 100, 200 and 500 triangles of material A and 400 of B, with
    // maxBatches 2: 200 joins 100 and leaves 3, 400 starts its own group, and 500 joins A and
    // leaves 2. With maxBatches 3 the loop would stop at 400.
    if (trianglesOf(batch) > kSmallBatchTriangles && remaining <= maxBatches) break;
    std::vector<Batch*>& group = groups[batch->item.material];
    if (!group.empty()) --remaining;
    group.push_back(batch);
  }

  combined_.vertices.clear();
  combined_.indices.clear();
  // Joined vertices are already in world space, so joined batches share one identity transform,
  // appended behind the instances.
  const auto identity = static_cast<uint32_t>(transforms.size());
  transforms.emplace_back(Pose{});
  for (auto& [key, group] : groups) {
    if (group.size() < 2) continue;
    // The pointers sort by their place in `batches`, so the joined batch takes the place of its
    // earliest member.
    std::ranges::sort(group);  // back into draw order
    DrawList::MeshItem joined = group[0]->item;
    joined.mesh = &combined_;
    joined.transformIndex = identity;
    joined.submesh.first = static_cast<uint32_t>(combined_.indices.size());
    for (Batch* batch : group) {
      const DrawList::MeshItem& item = batch->item;
      for (const InstanceTransform& transform :
           std::span(transforms).subspan(item.transformIndex, batch->instanceCount))
        Append(item, transform, combined_);
      // One draw has one state, so it takes the greatest shadow setting and the lights of all
      // members, even where a single member needed less.
      joined.shadows = std::max(joined.shadows, item.shadows);
      joined.lights |= item.lights;
      batch->instanceCount = 0;
    }
    // The first member was set to 0 instances like the rest; writing the joined batch over it
    // saves it from the erase below.
    joined.submesh.count = static_cast<uint32_t>(combined_.indices.size()) - joined.submesh.first;
    *group[0] = {joined, 1};
  }
  combined_.Changed();
  std::erase_if(batches, [](const Batch& batch) { return batch.instanceCount == 0; });
}

// Calls `draw` for each batch of opaque items. Only neighbours in the list are instanced together,
// so the list's order decides how many batches there are. For the meshes M, M, N the batches are M
// with 2 instances from transform 0, and N with 1 from transform 2.
template <class F>
void BatchRenderer::ForEachBatch(const DrawList& list, const F& draw) {
  std::vector<Batch> batches;
  std::vector<InstanceTransform> transforms;  // in draw order, so that each batch is contiguous
  transforms.reserve(list.opaque.size() + 1);
  for (const DrawList::MeshItem& item : list.opaque) {
    if (batches.empty() || !CanInstance(batches.back().item, item)) {
      batches.push_back({item, 0});
      // From here on the index refers to the local `transforms`, no longer to list.transforms.
      batches.back().item.transformIndex = static_cast<uint32_t>(transforms.size());
    }
    ++batches.back().instanceCount;
    transforms.push_back(list.transforms[item.transformIndex]);
  }
  CombineSmallBatches(batches, transforms, list.maxBatches);
  // This has to follow the combining, which appends the identity transform that joined batches
  // point to.
  instanceBuffer_.Write(transforms);
  for (const Batch& batch : batches) draw(batch.item, batch.instanceCount);
}

// The item's transformIndex is the first instance to read, so instanceBuffer_ must already hold
// the transforms this index was made for.
void BatchRenderer::Draw(const DrawList::MeshItem& item, size_t instanceCount) {
  item.mesh->GetGeometry().DrawInstanced(item.submesh.first, item.submesh.count, instanceBuffer_, item.transformIndex,
                                         instanceCount);
}

void BatchRenderer::DrawOpaque(const DrawList& list) {
  // Other passes use programs without recording them here, as DrawShadowCasters does, so the first
  // item must bind everything.
  boundShader_ = nullptr;
  ForEachBatch(list, [&](const DrawList::MeshItem& item, size_t instanceCount) {
    BindMaterial(list, item);
    Draw(item, instanceCount);
  });
}

void BatchRenderer::DrawVisible(const DrawList& list, DepthRasterizer& rasterizer, int width, int height) {
  std::vector<DrawList::MeshItem> batches;
  for (const DrawList::MeshItem& item : rasterizer.CullHidden(list, width, height, combined_)) {
    // Adding up the counts relies on neighbours whose indices follow each other without a gap in
    // the same mesh.
    if (!batches.empty() && HaveSameState(batches.back(), item))
      batches.back().submesh.count += item.submesh.count;
    else
      batches.push_back(item);
  }
  // The meshes are drawn with a single identity transform, which is why each batch gets
  // transformIndex 0 below.
  instanceBuffer_.Write(std::array{InstanceTransform(Pose{})});
  boundShader_ = nullptr;
  size_t unflushed = 0;
  size_t portion = kFirstFlushTriangles;
  for (DrawList::MeshItem& batch : batches) {
    batch.transformIndex = 0;
    BindMaterial(list, batch);
    Draw(batch, 1);
    // The driver transforms and bins triangles on this thread, and its own threads idle until a flush. Each flush
    // costs them several thread wake-ups, so the portions grow.
    unflushed += batch.submesh.count / 3;
    // With batches of 2000 and 1000 triangles the first flush comes after the second, at 3000 of
    // 2500; the next waits for 5000 more, then 10000.
    if (unflushed < portion) continue;
    glFlush();
    unflushed = 0;
    portion *= 2;
  }
}

void BatchRenderer::PrepareQuads() {
  // The programs and the vertex layout are made once. The new geometry has no indices yet, and the
  // capacity of 0 makes the next DrawTransparent fill them in.
  if (quads_) return;
  static constexpr VertexAttribute kAttributes[] = {{0, 3, offsetof(QuadVertex, position)},
                                                    {1, 2, offsetof(QuadVertex, uv)},
                                                    {2, 4, offsetof(QuadVertex, color), VertexAttribute::kByte},
                                                    {3, 4, offsetof(QuadVertex, lit), VertexAttribute::kByte}};
  quads_ = Geometry(kAttributes, sizeof(QuadVertex));
  quadCapacity_ = 0;
  const std::string vertex = std::string(shaders::kCommon) + shaders::kQuadVertex;
  spotProgram_ = Program(vertex, shaders::kQuadFragment);
  texturedQuadProgram_ =
      Program(vertex, std::string("#define TEXTURED\n") + shaders::kQuadFragment, {{"picture", shaders::kColorUnit}});
}

void BatchRenderer::DrawTransparent(const DrawList& list) {
  if (list.transparent.empty()) return;
  // This is a copy, because Combine rewrites the mesh, the index range and the transform of each
  // item while the list stays const.
  std::vector<DrawList::TransparentItem> items = list.transparent;
  if (list.fewestBatches) {
    // Here the items keep their own meshes, and their transform indices refer to list.transforms
    // directly.
    instanceBuffer_.Write(list.transforms);
  } else {
    // A software rasterizer compiles its shaders anew for each vertex layout, so it gets one mesh for everything.
    std::vector<DrawList::MeshItem*> meshes;
    for (DrawList::TransparentItem& item : items)
      if (item.mesh.mesh) meshes.push_back(&item.mesh);
    Combine(list, meshes, combined_);
    instanceBuffer_.Write(std::array{InstanceTransform(Pose{})});
  }
  if (!list.quadVertices.empty()) {
    PrepareQuads();
    const size_t quads = list.quadVertices.size() / 4;
    if (quads > quadCapacity_) {
      // The indices depend only on the number of quads, so they are rebuilt only when it outgrows
      // the capacity, with room for twice as many. Each quad has 4 vertices and 6 indices: quad 1
      // gets 4, 6, 5, 5, 6, 7.
      quadCapacity_ = quads * 2;
      std::vector<uint32_t> indices;
      for (uint32_t quad = 0; quad < quadCapacity_; ++quad)
        for (const uint32_t index : {0, 2, 1, 1, 2, 3}) indices.push_back(quad * 4 + index);
      quads_.SetIndices(std::span<const uint32_t>(indices));
    }
    quads_.SetVertices(list.quadVertices);
  }
  glEnable(GL_BLEND);
  // Colours are expected to be multiplied by their alpha already. Blending depends on the order,
  // so the items are drawn just as they are listed, and they write no depth that would hide later
  // ones.
  glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  glDepthMask(GL_FALSE);
  boundShader_ = nullptr;
  for (const DrawList::TransparentItem& item : items) {
    if (item.mesh.mesh) {
      BindMaterial(list, item.mesh);
      Draw(item.mesh, 1);
      continue;
    }
    // Quads use programs of their own. Without this, a mesh that follows with the earlier material
    // would skip Use and be drawn with the quad's program.
    boundShader_ = nullptr;
    (item.picture ? texturedQuadProgram_ : spotProgram_).Use();
    if (item.picture) item.picture->GetTexture().Bind(shaders::kColorUnit);
    const bool isMasked = item.sharp && list.masksSharpItems;
    // The colour blends as usual, but the target's alpha is only multiplied by 1 - source alpha.
    // An alpha of 1 under a source of 0.25 becomes 0.75, where the normal blending would leave 1,
    // so the target's alpha records what sharp items cover.
    if (isMasked) glBlendFuncSeparate(GL_ONE, GL_ONE_MINUS_SRC_ALPHA, GL_ZERO, GL_ONE_MINUS_SRC_ALPHA);
    glDisable(GL_CULL_FACE);
    quads_.Draw(item.firstQuad * 6, item.quadCount * 6);
    glEnable(GL_CULL_FACE);
    if (isMasked) glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
  }
  // The depth mask also applies to glClear, so leaving it off would keep the next frame from
  // clearing its depth.
  glDepthMask(GL_TRUE);
  glDisable(GL_BLEND);
}

// Compiles the shaders the list may need and draws small samples with them, so that drivers finish
// their work before real frames. Wanted variants add up over the calls until one with isMain
// deletes all others, so other lists must be warmed up before the main one. The samples go to the
// framebuffer that is bound at the call.
void BatchRenderer::WarmUp(const DrawList& list, bool isMain) {
  using Shadows = DrawList::Shadows;
  DrawList samples = list;
  samples.opaque.clear();
  std::erase_if(samples.transparent, [](const DrawList::TransparentItem& item) { return item.mesh.mesh; });
  std::set<const Material*> materials;
  const auto addSamples = [&](DrawList::MeshItem item) {
    // This comes before the check for known materials, because each mesh needs its geometry even
    // if its material was sampled already.
    if (list.fewestBatches) item.mesh->GetGeometry();
    if (item.submesh.count == 0 || !materials.insert(item.material).second) return;
    item.submesh.count = 3;
    // One triangle for each state a material can get later: up to three shadow settings, each with
    // and without lights. The mask 1 stands for the first light alone, since the variant is the
    // same for any.
    for (const Shadows shadows : {Shadows::None, Shadows::Far, Shadows::Both}) {
      if (shadows != Shadows::None && (!item.material->receiveShadows || list.nearShadowDistance == 0)) continue;
      item.shadows = shadows;
      for (const uint32_t lights : {0u, 1u}) {
        if (lights && !list.ShowsLocalLights(*item.material)) continue;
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
  for (const DrawList::MeshItem& item : samples.opaque) wantedShaders_.insert(VariantOf(samples, item));
  for (const DrawList::TransparentItem& item : samples.transparent)
    if (item.mesh.mesh) wantedShaders_.insert(VariantOf(samples, item.mesh));
  if (isMain) {
    // Unwanted variants go before the new ones are compiled, so that both never take memory
    // together.
    std::erase_if(shaders_, [this](const auto& entry) { return !wantedShaders_.contains(entry.first); });
    GpuContext::Current()->DeleteReleased();
  }
  // The textures come after everything is compiled, because the compiler needs several megabytes itself.
  for (const uint32_t variant : wantedShaders_) ShaderFor(variant);
  if (isMain) wantedShaders_.clear();
  PrepareQuads();
  // The driver may now free its compiler. This follows PrepareQuads, so that the quad programs
  // don't call for it again at once.
  glReleaseShaderCompiler();

  // Drivers specialize shaders for textures with and without mipmaps, and for sizes that are powers of two.
  Picture powerOfTwo(2, 2);
  Picture anySize(3, 3);
  Picture renderTexture(3, 3);
  int framebuffer = 0;
  // Making the render texture's target changes the binding, so the caller's framebuffer is noted
  // here and bound again afterwards.
  glGetIntegerv(GL_FRAMEBUFFER_BINDING, &framebuffer);
  renderTexture.GetTarget();  // creating it binds it
  glBindFramebuffer(GL_FRAMEBUFFER, static_cast<uint32_t>(framebuffer));
  // The four added vertices are all alike, so this quad has no area and colours no pixel. It is
  // drawn once without a picture, for spotProgram_, and once with each kind of texture.
  const auto quad = static_cast<uint32_t>(samples.quadVertices.size() / 4);
  samples.quadVertices.resize(samples.quadVertices.size() + 4);
  for (Picture* picture : std::array<Picture*, 4>{nullptr, &powerOfTwo, &anySize, &renderTexture})
    samples.transparent.push_back({0, 0, 0, {}, quad, 1, picture});
  std::vector<DrawList::MeshItem*> opaque;
  for (DrawList::MeshItem& item : samples.opaque) opaque.push_back(&item);
  // The opaque samples must be drawn before DrawTransparent runs, which may fill combined_ and the
  // instance buffer anew.
  Combine(samples, opaque, combined_);
  instanceBuffer_.Write(std::array{InstanceTransform(Pose{})});
  // The remembered shader may have been erased above, so its address must not be compared any
  // more.
  boundShader_ = nullptr;
  for (const DrawList::MeshItem& item : samples.opaque) {
    BindMaterial(samples, item);
    Draw(item, 1);
  }
  DrawTransparent(samples);
}

// Draws the opaque items alone, with a depth program and no materials. It leaves boundShader_ as
// it was, although another program is in use afterwards.
void BatchRenderer::DrawShadowCasters(const DrawList& list, const Matrix& lightViewProjection) {
  if (!depthProgram_) depthProgram_ = Program(shaders::kDepthVertex, shaders::kDepthFragment);
  depthProgram_.Use();
  depthProgram_.Set("lightViewProjection", lightViewProjection);
  ForEachBatch(list, [&](const DrawList::MeshItem& item, size_t instanceCount) { Draw(item, instanceCount); });
}

}  // namespace engine
