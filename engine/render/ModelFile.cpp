/*
 * Turns the bytes of a .glb file into engine nodes, meshes and materials. Read parses them into a
 * GlbFile, converts materials and meshes, and last builds the nodes, which find both by index, so
 * the file's order must be kept. When a model comes in through the resource loader,
 * UseMaterialFiles runs after Read and swaps materials named like a path for shared ones. Errors
 * are collected in the report, and a model with an error is dropped at the end.
 */
#include "engine/render/ModelFile.hpp"

#include <algorithm>
#include <cmath>

#include "engine/assets/GlbFile.hpp"

namespace engine {

namespace {

// Material colours are kept in sRGB and made linear again by the painter, so a linear 0.5 is
// stored as about 0.735.
float EncodeSrgb(float linear) {
  const float c = std::clamp(linear, 0.0f, 1.0f);
  return c <= 0.0031308f ? c * 12.92f : 1.055f * std::pow(c, 1 / 2.4f) - 0.055f;
}

std::vector<Asset<Material>> ConvertMaterials(const GlbFile& file, Report& report) {
  std::vector<Asset<Picture>> textures(file.images.size());  // decoded on first use
  const auto textureOf = [&](int image) -> Asset<Picture> {
    if (image < 0) return nullptr;
    // One slot per image, so materials that name the same image share one Picture and its texture.
    Asset<Picture>& texture = textures[image];
    if (!texture) texture = Picture::Decode(file.images[image], report);
    if (!texture) return nullptr;
    texture->repeat = true;
    texture->FreePixels();  // those of unused LODs and parts are never uploaded
    return texture;
  };
  std::vector<Asset<Material>> materials;
  for (const GlbFile::Material& from : file.materials) {
    Material& material = *materials.emplace_back(std::make_shared<Material>());
    const auto [red, green, blue, alpha] = from.baseColor;
    material.name = from.name;
    material.color = {EncodeSrgb(red), EncodeSrgb(green), EncodeSrgb(blue), alpha};
    material.baseColorMap = textureOf(from.baseColorImage);
    material.metallicRoughnessMap = textureOf(from.metallicRoughnessImage);
    material.metallic = from.metallic;
    material.smoothness = 1 - from.roughness;
    material.coat = from.clearCoat;
    // Not encoded like the base colour, because the painter passes emission on without converting
    // it.
    material.emissionColor = {from.emission.x, from.emission.y, from.emission.z, 1};
    material.transparent = from.alphaBlend;
    material.cutout = from.alphaCutoff;
  }
  return materials;
}

/// Merges the primitives into one vertex and index buffer, with a submesh for each.
Asset<Mesh> ConvertMesh(const GlbFile::Mesh& from) {
  auto mesh = std::make_shared<Mesh>();
  mesh->name = from.name;
  bool hasNormals = true;
  for (const GlbFile::Primitive& primitive : from.primitives) {
    const auto baseVertex = static_cast<uint32_t>(mesh->vertices.size());
    // One primitive without normals turns this off for the rest of the mesh, and ComputeNormals
    // then runs on the whole of it.
    hasNormals = hasNormals && !primitive.normals.empty();
    for (size_t i = 0; i < primitive.positions.size(); ++i) {
      Mesh::Vertex& vertex = mesh->vertices.emplace_back();
      vertex.position = primitive.positions[i];
      if (hasNormals) vertex.normal = primitive.normals[i];
      if (!primitive.uvs.empty()) vertex.uv = primitive.uvs[i];
      if (primitive.colors.empty()) continue;
      const auto [red, green, blue, alpha] = primitive.colors[i];
      vertex.color = {red, green, blue, alpha};
    }
    mesh->submeshes.push_back(
        {static_cast<uint32_t>(mesh->indices.size()), static_cast<uint32_t>(primitive.indices.size())});
    // Indices count from the primitive's own first vertex. After a primitive of 24 vertices, index
    // 0 of the next one becomes 24.
    for (const uint32_t index : primitive.indices) mesh->indices.push_back(baseVertex + index);
  }
  mesh->vertices.shrink_to_fit();
  mesh->indices.shrink_to_fit();
  if (!hasNormals) mesh->ComputeNormals();
  mesh->Changed();
  return mesh;
}

}  // namespace

void ModelFile::RegisterLoaders(Resources& resources) {
  resources.RegisterLoader<ModelFile>(".glb", [](const std::string& bytes, Report& report, Resources& all) {
    Asset<ModelFile> model = Read(bytes, report);
    if (model) model->UseMaterialFiles(all);
    return model;
  });
}

void ModelFile::UseMaterialFiles(Resources& resources) {
  const auto use = [&](Asset<Material>& material) {
    if (material->name.find('/') == std::string::npos) return;
    // If the load gives null, the model keeps the material from its own file.
    if (const auto shared = resources.Load<Material>(material->name)) material = shared;
  };
  for (Asset<Material>& material : materials) use(material);
  // Nodes hold their own pointers to the materials, so a swap in the model's list alone wouldn't
  // change what they use.
  for (Node& node : nodes)
    for (Asset<Material>& material : node.materials) use(material);
}

Asset<ModelFile> ModelFile::Read(const std::string& bytes, Report& report) {
  const std::optional<GlbFile> file = GlbFile::Read(bytes, report);
  if (!file) return nullptr;
  auto model = std::make_shared<ModelFile>();
  model->materials = ConvertMaterials(*file, report);
  std::vector<Asset<Mesh>> meshes;
  for (const GlbFile::Mesh& mesh : file->meshes) meshes.push_back(ConvertMesh(mesh));
  // For primitives that name no material. It isn't in the model's `materials`, so FindMaterial
  // can't return it.
  const auto defaultMaterial = std::make_shared<Material>();
  for (const GlbFile::Node& from : file->nodes) {
    Node& node = model->nodes.emplace_back();
    node.name = from.name;
    node.parent = from.parent;
    node.pose = from.pose;
    if (from.mesh < 0) continue;
    node.mesh = meshes[from.mesh];
    for (const GlbFile::Primitive& primitive : file->meshes[from.mesh].primitives)
      node.materials.push_back(primitive.material < 0 ? defaultMaterial : model->materials[primitive.material]);
  }
  return report.Ok() ? model : nullptr;
}

Asset<Material> ModelFile::FindMaterial(std::string_view name) const {
  for (const Asset<Material>& material : materials)
    if (material->name == name) return material;
  return nullptr;
}

}  // namespace engine
