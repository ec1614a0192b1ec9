#include "engine/render/ModelFile.hpp"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <fstream>
#include <map>

#define TINYGLTF_IMPLEMENTATION
#define TINYGLTF_NO_STB_IMAGE
#define TINYGLTF_NO_STB_IMAGE_WRITE
#define TINYGLTF_NO_EXTERNAL_IMAGE
#define TINYGLTF_NO_FS
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wshadow"
#pragma GCC diagnostic ignored "-Wunused-parameter"
#include <tiny_gltf.h>
#pragma GCC diagnostic pop

namespace engine {

namespace {

float ToScreenGamma(double light) {
  const auto c = static_cast<float>(std::clamp(light, 0.0, 1.0));
  return c <= 0.0031308f ? c * 12.92f : 1.055f * std::pow(c, 1 / 2.4f) - 0.055f;
}

Color ToColor(const std::vector<double>& light) {
  const auto at = [&](size_t i) { return i < light.size() ? light[i] : 1; };
  return {ToScreenGamma(at(0)), ToScreenGamma(at(1)), ToScreenGamma(at(2)), static_cast<float>(at(3))};
}

/// Numbers of one kind for each vertex, whatever way the file stores them. Empty when they would lie outside the file.
class Numbers {
 public:
  Numbers(const tinygltf::Model& file, int index) {
    if (index < 0 || index >= static_cast<int>(file.accessors.size())) return;
    const tinygltf::Accessor& accessor = file.accessors[static_cast<size_t>(index)];
    if (accessor.bufferView < 0 || accessor.bufferView >= static_cast<int>(file.bufferViews.size())) return;
    const tinygltf::BufferView& view = file.bufferViews[static_cast<size_t>(accessor.bufferView)];
    if (view.buffer < 0 || view.buffer >= static_cast<int>(file.buffers.size())) return;
    const std::vector<unsigned char>& bytes = file.buffers[static_cast<size_t>(view.buffer)].data;
    type_ = accessor.componentType;
    const int size = tinygltf::GetComponentSizeInBytes(static_cast<uint32_t>(type_));
    const int count = tinygltf::GetNumComponentsInType(static_cast<uint32_t>(accessor.type));
    const int stride = accessor.ByteStride(view);
    if (size <= 0 || count <= 0 || stride < size * count || accessor.count == 0) return;
    const size_t start = view.byteOffset + accessor.byteOffset;
    const size_t needed = (accessor.count - 1) * static_cast<size_t>(stride) + static_cast<size_t>(size * count);
    if (start > bytes.size() || accessor.count > bytes.size() || needed > bytes.size() - start) return;
    data_ = bytes.data() + start;
    components_ = static_cast<size_t>(count);
    size_ = static_cast<size_t>(size);
    stride_ = static_cast<size_t>(stride);
    count_ = accessor.count;
  }
  size_t Count() const { return count_; }
  size_t Components() const { return components_; }

  /// Whole numbers count from 0 to 1 or -1 to 1, as colours and small vectors are stored.
  float At(size_t i, size_t component) const {
    const unsigned char* from = data_ + i * stride_ + component * size_;
    switch (type_) {
      case TINYGLTF_COMPONENT_TYPE_FLOAT: return Read<float>(from);
      case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE: return static_cast<float>(*from) / 255;
      case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT: return static_cast<float>(Read<uint16_t>(from)) / 65535;
      case TINYGLTF_COMPONENT_TYPE_BYTE: return std::max(-1.0f, static_cast<float>(Read<int8_t>(from)) / 127);
      case TINYGLTF_COMPONENT_TYPE_SHORT: return std::max(-1.0f, static_cast<float>(Read<int16_t>(from)) / 32767);
      default: return 0;
    }
  }
  uint32_t Index(size_t i) const {
    const unsigned char* from = data_ + i * stride_;
    if (type_ == TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT) return Read<uint32_t>(from);
    return type_ == TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT ? Read<uint16_t>(from) : *from;
  }
  Vec3 Vector(size_t i) const { return {-At(i, 0), At(i, 1), At(i, 2)}; }  // x to the right

 private:
  template <class T>
  static T Read(const unsigned char* from) {
    T value;
    std::memcpy(&value, from, sizeof value);
    return value;
  }
  const unsigned char* data_ = nullptr;
  size_t components_ = 0, size_ = 0, stride_ = 0, count_ = 0;
  int type_ = 0;
};

class Reader {
 public:
  Reader(const tinygltf::Model& file, Report& report) : file_(file), report_(report) {}

  Asset<ModelFile> Read() {
    auto model = std::make_shared<ModelFile>();
    for (const tinygltf::Material& material : file_.materials) model->materials.push_back(ReadMaterial(material));
    plain_ = std::make_shared<Material>();
    meshes_.resize(file_.meshes.size());
    std::vector<bool> seen(file_.nodes.size());
    if (file_.scenes.empty()) report_.Add(0, "the model has no scene");
    for (const tinygltf::Scene& scene : file_.scenes)
      for (const int node : scene.nodes) ReadNode(node, -1, *model, seen);
    return report_.Ok() ? model : nullptr;
  }

 private:
  Asset<Picture> PictureOf(int texture) {
    if (texture < 0 || texture >= static_cast<int>(file_.textures.size())) return nullptr;
    const int image = file_.textures[static_cast<size_t>(texture)].source;
    if (image < 0 || image >= static_cast<int>(file_.images.size())) return nullptr;
    Asset<Picture>& picture = pictures_[image];
    if (picture) return picture;
    const std::vector<unsigned char>& bytes = file_.images[static_cast<size_t>(image)].image;
    picture = Picture::Decode({reinterpret_cast<const char*>(bytes.data()), bytes.size()}, report_);
    if (picture) picture->repeat = true;
    return picture;
  }

  Asset<Material> ReadMaterial(const tinygltf::Material& from) {
    auto material = std::make_shared<Material>();
    const tinygltf::PbrMetallicRoughness& pbr = from.pbrMetallicRoughness;
    material->name = from.name;
    material->color = ToColor(pbr.baseColorFactor);
    material->baseColorMap = PictureOf(pbr.baseColorTexture.index);
    material->metallicRoughnessMap = PictureOf(pbr.metallicRoughnessTexture.index);
    material->metallic = static_cast<float>(pbr.metallicFactor);
    material->smoothness = 1 - static_cast<float>(pbr.roughnessFactor);
    material->transparent = from.alphaMode == "BLEND";
    material->cutout = from.alphaMode == "MASK" ? static_cast<float>(from.alphaCutoff) : 0;
    double strength = 1;
    const auto extension = [&](const char* name, const char* value, double& to) {
      const auto found = from.extensions.find(name);
      if (found != from.extensions.end() && found->second.Has(value)) to = found->second.Get(value).GetNumberAsDouble();
    };
    double coat = 0;
    extension("KHR_materials_clearcoat", "clearcoatFactor", coat);
    extension("KHR_materials_emissive_strength", "emissiveStrength", strength);
    material->coat = static_cast<float>(coat);
    material->emissionColor = {0, 0, 0, 1};
    if (from.emissiveFactor.size() == 3)
      material->emissionColor = {static_cast<float>(from.emissiveFactor[0] * strength),
                                 static_cast<float>(from.emissiveFactor[1] * strength),
                                 static_cast<float>(from.emissiveFactor[2] * strength), 1};
    return material;
  }

  Asset<Mesh> ReadMesh(const tinygltf::Mesh& from) {
    auto mesh = std::make_shared<Mesh>();
    mesh->name = from.name;
    bool hasNormals = true;
    for (const tinygltf::Primitive& primitive : from.primitives) {
      const auto numbers = [&](const char* name) {
        const auto found = primitive.attributes.find(name);
        return Numbers(file_, found == primitive.attributes.end() ? -1 : found->second);
      };
      const Numbers places = numbers("POSITION"), normals = numbers("NORMAL"), uvs = numbers("TEXCOORD_0");
      const Numbers colors = numbers("COLOR_0"), corners(file_, primitive.indices);
      const bool isWhole = places.Count() > 0 && places.Components() == 3 && (primitive.indices < 0 || corners.Count());
      if (!isWhole || (primitive.mode != TINYGLTF_MODE_TRIANGLES && primitive.mode != -1)) {
        report_.Add(0, "the mesh '" + from.name + "' is damaged, or not made of triangles");
        return mesh;
      }
      const auto start = static_cast<uint32_t>(mesh->vertices.size());
      hasNormals = hasNormals && normals.Count() == places.Count() && normals.Components() == 3;
      for (size_t i = 0; i < places.Count(); ++i) {
        Mesh::Vertex& vertex = mesh->vertices.emplace_back();
        vertex.position = places.Vector(i);
        if (hasNormals) vertex.normal = normals.Vector(i);
        if (i < uvs.Count() && uvs.Components() == 2) vertex.uv = {uvs.At(i, 0), 1 - uvs.At(i, 1)};
        if (i < colors.Count() && colors.Components() >= 3) {
          const auto byte = [&](size_t c) {
            return static_cast<uint8_t>(std::clamp(colors.At(i, c), 0.0f, 1.0f) * 255 + 0.5f);
          };
          vertex.color = {byte(0), byte(1), byte(2), colors.Components() == 4 ? byte(3) : uint8_t{255}};
        }
      }
      const size_t count = (primitive.indices < 0 ? places.Count() : corners.Count()) / 3 * 3;
      mesh->submeshes.push_back({static_cast<uint32_t>(mesh->indices.size()), static_cast<uint32_t>(count)});
      for (size_t i = 0; i < count; ++i) {
        const size_t turned = i % 3 == 0 ? i : i % 3 == 1 ? i + 1 : i - 1;  // as x was turned round
        const uint32_t corner = primitive.indices < 0 ? static_cast<uint32_t>(turned) : corners.Index(turned);
        if (corner >= places.Count()) {
          report_.Add(0, "a triangle of the mesh '" + from.name + "' has a corner that isn't there");
          return mesh;
        }
        mesh->indices.push_back(start + corner);
      }
    }
    if (!hasNormals) mesh->ComputeNormals();
    mesh->Changed();
    return mesh;
  }

  void ReadNode(int index, int parent, ModelFile& model, std::vector<bool>& seen) {
    if (index < 0 || index >= static_cast<int>(file_.nodes.size()) || seen[static_cast<size_t>(index)])
      return report_.Add(0, "the model's objects don't form a tree");
    seen[static_cast<size_t>(index)] = true;
    const tinygltf::Node& from = file_.nodes[static_cast<size_t>(index)];
    ModelFile::Node node;
    node.name = from.name;
    node.parent = parent;
    const auto at = [](const std::vector<double>& list, size_t i) { return static_cast<float>(list[i]); };
    if (from.translation.size() == 3)
      node.pose.position = {-at(from.translation, 0), at(from.translation, 1), at(from.translation, 2)};
    if (from.rotation.size() == 4)
      node.pose.rotation =
          Quat{at(from.rotation, 0), -at(from.rotation, 1), -at(from.rotation, 2), at(from.rotation, 3)}.Normalized();
    if (from.scale.size() == 3) node.pose.scale = {at(from.scale, 0), at(from.scale, 1), at(from.scale, 2)};
    if (!from.matrix.empty())
      report_.Add(0, "'" + from.name + "' is placed by a matrix: export it with place, turn and size");
    if (from.mesh >= 0 && from.mesh < static_cast<int>(file_.meshes.size())) {
      const auto number = static_cast<size_t>(from.mesh);
      if (!meshes_[number]) meshes_[number] = ReadMesh(file_.meshes[number]);
      node.mesh = meshes_[number];
      for (const tinygltf::Primitive& primitive : file_.meshes[number].primitives) {
        const bool known = primitive.material >= 0 && primitive.material < static_cast<int>(model.materials.size());
        node.materials.push_back(known ? model.materials[static_cast<size_t>(primitive.material)] : plain_);
      }
    }
    const auto self = static_cast<int>(model.nodes.size());
    model.nodes.push_back(std::move(node));
    for (const int child : from.children) ReadNode(child, self, model, seen);
  }

  const tinygltf::Model& file_;
  Report& report_;
  std::map<int, Asset<Picture>> pictures_;
  std::vector<Asset<Mesh>> meshes_;
  Asset<Material> plain_;
};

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
    if (const auto shared = resources.Load<Material>(material->name)) material = shared;
  };
  for (Asset<Material>& material : materials) use(material);
  for (Node& node : nodes)
    for (Asset<Material>& material : node.materials) use(material);
}

Asset<ModelFile> ModelFile::Read(const std::string& bytes, Report& report) {
  tinygltf::TinyGLTF reader;
  tinygltf::Model file;
  std::string error, warning;
  reader.SetImageLoader(
      [](tinygltf::Image* image, const int, std::string*, std::string*, int, int, const unsigned char* data, int size,
         void*) {
        image->image.assign(data, data + size);  // decoded when a material asks for it
        return true;
      },
      nullptr);
  const auto* data = reinterpret_cast<const unsigned char*>(bytes.data());
  if (!reader.LoadBinaryFromMemory(&file, &error, &warning, data, static_cast<unsigned>(bytes.size()))) {
    report.Add(0, "this is no GLB model: " + error.substr(0, error.find('\n')));
    return nullptr;
  }
  return Reader(file, report).Read();
}

Asset<Material> ModelFile::FindMaterial(std::string_view name) const {
  for (const Asset<Material>& material : materials)
    if (material->name == name) return material;
  return nullptr;
}

}  // namespace engine
