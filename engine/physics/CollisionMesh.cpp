#include "engine/physics/CollisionMesh.hpp"

#include <tiny_gltf.h>

#include <algorithm>
#include <array>
#include <cstring>

namespace engine {

namespace {

/// Columns one after another, as the file has them.
using Matrix = std::array<double, 16>;

Matrix Multiply(const Matrix& a, const Matrix& b) {
  Matrix product{};
  for (size_t column = 0; column < 4; ++column)
    for (size_t row = 0; row < 4; ++row)
      for (size_t k = 0; k < 4; ++k) product[column * 4 + row] += a[k * 4 + row] * b[column * 4 + k];
  return product;
}

Matrix LocalMatrix(const tinygltf::Node& node) {
  Matrix matrix = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
  if (node.matrix.size() == 16) {
    std::copy(node.matrix.begin(), node.matrix.end(), matrix.begin());
    return matrix;
  }
  if (node.rotation.size() == 4) {
    const double x = node.rotation[0], y = node.rotation[1], z = node.rotation[2], w = node.rotation[3];
    matrix = {1 - 2 * (y * y + z * z),
              2 * (x * y + z * w),
              2 * (x * z - y * w),
              0,
              2 * (x * y - z * w),
              1 - 2 * (x * x + z * z),
              2 * (y * z + x * w),
              0,
              2 * (x * z + y * w),
              2 * (y * z - x * w),
              1 - 2 * (x * x + y * y),
              0,
              0,
              0,
              0,
              1};
  }
  if (node.scale.size() == 3)
    for (size_t i = 0; i < 12; ++i) matrix[i] *= node.scale[i / 4];
  if (node.translation.size() == 3) std::copy(node.translation.begin(), node.translation.end(), matrix.begin() + 12);
  return matrix;
}

}  // namespace

/// Takes the triangles out of a parsed file.
class GlbReader {
 public:
  GlbReader(const tinygltf::Model& model, CollisionMesh& mesh, Report& report)
      : model_(model), mesh_(mesh), report_(report) {}

  void Read() {
    const size_t scene = model_.defaultScene < 0 ? 0 : static_cast<size_t>(model_.defaultScene);
    if (scene >= model_.scenes.size()) return report_.Add(0, "there is no scene in it");
    for (int node : model_.scenes[scene].nodes) ReadNode(node, {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}, 0);
  }

 private:
  void ReadNode(int index, const Matrix& above, int depth) {
    if (static_cast<size_t>(index) >= model_.nodes.size() || depth > 64) return report_.Add(0, "its nodes are damaged");
    const tinygltf::Node& node = model_.nodes[static_cast<size_t>(index)];
    const Matrix matrix = Multiply(above, LocalMatrix(node));
    const size_t part = mesh_.parts_.size();
    mesh_.parts_.push_back({node.name, mesh_.corners_.size(), 0});
    if (static_cast<size_t>(node.mesh) < model_.meshes.size())
      for (const tinygltf::Primitive& primitive : model_.meshes[static_cast<size_t>(node.mesh)].primitives)
        if (primitive.mode == TINYGLTF_MODE_TRIANGLES || primitive.mode == -1) ReadTriangles(primitive, matrix);
    for (int child : node.children) ReadNode(child, matrix, depth + 1);
    mesh_.parts_[part].end = mesh_.corners_.size();
  }

  void ReadTriangles(const tinygltf::Primitive& primitive, const Matrix& matrix) {
    const auto found = primitive.attributes.find("POSITION");
    if (found == primitive.attributes.end()) return;
    const View positions = Open(found->second, TINYGLTF_TYPE_VEC3);
    if (!positions.bytes || positions.type != TINYGLTF_COMPONENT_TYPE_FLOAT)
      return report_.Add(0, "its corners are damaged");
    const View indices = primitive.indices < 0 ? View{} : Open(primitive.indices, TINYGLTF_TYPE_SCALAR);
    if (primitive.indices >= 0 && !indices.bytes) return report_.Add(0, "its triangles are damaged");

    const size_t count = indices.bytes ? indices.count : positions.count;
    for (size_t i = 0; i + 2 < count; i += 3)
      for (size_t corner : {i, i + 2, i + 1}) {  // mirrored, so the order turns as well
        const size_t at = indices.bytes ? indices.Number(corner) : corner;
        if (at >= positions.count) return report_.Add(0, "its triangles are damaged");
        float p[3];
        std::memcpy(p, positions.bytes + at * positions.stride, sizeof p);
        const auto axis = [&](size_t row) {
          return static_cast<float>(matrix[row] * p[0] + matrix[4 + row] * p[1] + matrix[8 + row] * p[2] +
                                    matrix[12 + row]);
        };
        mesh_.corners_.push_back({-axis(0), axis(1), axis(2)});
      }
  }

  struct View {
    const unsigned char* bytes = nullptr;
    size_t count = 0, stride = 0;
    int type = 0;

    size_t Number(size_t i) const {
      uint32_t number = 0;  // the file is little-endian, and so is every machine that we build for
      std::memcpy(&number, bytes + i * stride,
                  static_cast<size_t>(tinygltf::GetComponentSizeInBytes(static_cast<uint32_t>(type))));
      return number;
    }
  };

  View Open(int index, int type) const {
    if (static_cast<size_t>(index) >= model_.accessors.size()) return {};
    const tinygltf::Accessor& accessor = model_.accessors[static_cast<size_t>(index)];
    if (accessor.type != type || static_cast<size_t>(accessor.bufferView) >= model_.bufferViews.size()) return {};
    const tinygltf::BufferView& view = model_.bufferViews[static_cast<size_t>(accessor.bufferView)];
    if (static_cast<size_t>(view.buffer) >= model_.buffers.size()) return {};
    const std::vector<unsigned char>& data = model_.buffers[static_cast<size_t>(view.buffer)].data;
    const int stride = accessor.ByteStride(view);
    const size_t start = view.byteOffset + accessor.byteOffset;
    const int size = tinygltf::GetComponentSizeInBytes(static_cast<uint32_t>(accessor.componentType)) *
                     tinygltf::GetNumComponentsInType(static_cast<uint32_t>(type));
    if (stride <= 0 || size <= 0 || size > 12 || accessor.count == 0 || start > data.size() ||
        (accessor.count - 1) > (data.size() - start) / static_cast<size_t>(stride) ||
        start + (accessor.count - 1) * static_cast<size_t>(stride) + static_cast<size_t>(size) > data.size())
      return {};
    return {data.data() + start, accessor.count, static_cast<size_t>(stride), accessor.componentType};
  }

  const tinygltf::Model& model_;
  CollisionMesh& mesh_;
  Report& report_;
};

Asset<CollisionMesh> CollisionMesh::Read(const std::string& bytes, Report& report, Resources&) {
  tinygltf::TinyGLTF loader;
  const auto noPicture = [](tinygltf::Image*, int, std::string*, std::string*, int, int, const unsigned char*, int,
                            void*) { return true; };
  loader.SetImageLoader(noPicture, nullptr);
  tinygltf::Model model;
  std::string error, warning;
  if (!loader.LoadBinaryFromMemory(&model, &error, &warning, reinterpret_cast<const unsigned char*>(bytes.data()),
                                   static_cast<unsigned>(bytes.size()))) {
    report.Add(0, "it is no GLB file: " + error);
    return nullptr;
  }
  auto mesh = std::make_shared<CollisionMesh>();
  GlbReader(model, *mesh, report).Read();
  return report.Ok() ? mesh : nullptr;
}

Asset<CollisionMesh> CollisionMesh::Make(std::vector<Vec3> corners) {
  auto mesh = std::make_shared<CollisionMesh>();
  mesh->corners_ = std::move(corners);
  return mesh;
}

bool CollisionMesh::Has(const std::string& part) const {
  return part.empty() ||
         std::any_of(parts_.begin(), parts_.end(), [&](const Part& present) { return present.name == part; });
}

std::vector<Vec3> CollisionMesh::Corners(const std::string& part) const {
  if (part.empty()) return corners_;
  std::vector<Vec3> chosen;
  for (const Part& present : parts_)
    if (present.name == part)
      chosen.insert(chosen.end(), corners_.begin() + static_cast<std::ptrdiff_t>(present.first),
                    corners_.begin() + static_cast<std::ptrdiff_t>(present.end));
  return chosen;
}

std::shared_ptr<const CollisionMesh::Surface> CollisionMesh::GetSurface(const std::string& part) {
  const std::lock_guard lock(mutex_);
  std::shared_ptr<const Surface>& surface = surfaces_[part];
  if (!surface) surface = std::make_shared<const Surface>(Corners(part));
  return surface;
}

}  // namespace engine
