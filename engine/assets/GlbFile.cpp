/*
 * Turns the bytes of a GLB file into meshes, materials, images and a flat node list, or into a
 * list of reported errors. Read lets tinygltf parse the bytes, then hands the document to a
 * GlbConverter, which walks the scene from its roots and converts a mesh when the first node needs
 * it. Vertex data passes through AccessorView, which checks the bounds once so that the reads
 * after it need no checks. Each node gets two transforms: a mirrored single-precision Pose, and a
 * double-precision matrix that stays in glTF's coordinates until ToModelSpace mirrors the result.
 */
#include "engine/assets/GlbFile.hpp"

#include <tiny_gltf.h>

#include <algorithm>
#include <cstring>

namespace engine {

namespace {

using Matrix = GlbFile::Matrix;

constexpr Matrix kIdentity = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
// ReadNode recurses once per level, so this bounds the stack that a file can use. Roots have depth
// 0 and depth 64 still passes, which allows 65 levels.
constexpr int kMaxNodeDepth = 64;
constexpr double kMaxDistance = 1e5;  // m from the origin; beyond it, a float is coarser than a centimetre

/// Null if the index is out of range; glTF uses -1 for "absent".
template <class T>
const T* ElementAt(const std::vector<T>& list, int index) {
  // The cast turns -1 into the largest size_t, so one comparison rejects negative and too large
  // indices alike.
  return static_cast<size_t>(index) < list.size() ? &list[static_cast<size_t>(index)] : nullptr;
}

Vec3 ToVec3(const double* xyz) {
  return {static_cast<float>(xyz[0]), static_cast<float>(xyz[1]), static_cast<float>(xyz[2])};
}

// Its own inverse, so the same call converts from glTF's coordinates to ours and back.
Vec3 MirrorX(const Vec3& v) {
  return {-v.x, v.y, v.z};
}

// Both matrices are column-major, and b is applied to a point first. If a scales by 2 and moves x
// by 1, and b moves x by 3, then product[12] is 2 * 3 + 1 * 1 = 7.
Matrix Multiply(const Matrix& a, const Matrix& b) {
  Matrix product{};
  for (size_t column = 0; column < 4; ++column)
    for (size_t row = 0; row < 4; ++row)
      for (size_t k = 0; k < 4; ++k) product[column * 4 + row] += a[k * 4 + row] * b[column * 4 + k];
  return product;
}

// Stays in glTF's unmirrored coordinates, unlike LocalPose. A full matrix wins over separate
// properties; otherwise the result is translation * rotation * scale, and an absent property
// leaves its part of the identity.
Matrix LocalMatrix(const tinygltf::Node& node) {
  Matrix matrix = kIdentity;
  if (node.matrix.size() == matrix.size()) {
    std::ranges::copy(node.matrix, matrix.begin());
    return matrix;
  }
  if (node.rotation.size() == 4) {
    const double x = node.rotation[0];
    const double y = node.rotation[1];
    const double z = node.rotation[2];
    const double w = node.rotation[3];
    const double columns[3][3] = {{1 - 2 * (y * y + z * z), 2 * (x * y + z * w), 2 * (x * z - y * w)},
                                  {2 * (x * y - z * w), 1 - 2 * (x * x + z * z), 2 * (y * z + x * w)},
                                  {2 * (x * z + y * w), 2 * (y * z - x * w), 1 - 2 * (x * x + y * y)}};
    for (size_t column = 0; column < 3; ++column) std::ranges::copy(columns[column], &matrix[column * 4]);
  }
  // i / 4 is the column, so each axis of the rotation is stretched by its own factor and the scale
  // acts before the rotation. This must follow the rotation, which overwrites these columns, and
  // it stops before the translation in elements 12 to 14.
  if (node.scale.size() == 3)
    for (size_t i = 0; i < 12; ++i) matrix[i] *= node.scale[i / 4];
  if (node.translation.size() == 3) std::ranges::copy(node.translation, &matrix[12]);
  return matrix;
}

/// Splits a matrix into translation, rotation and scale. Fails on shear, which glTF forbids and a Pose can't hold.
std::optional<Pose> Decompose(const std::vector<double>& matrix) {
  // Mirroring a transform flips x on both its input and its output. The flipped input negates the
  // first column once more, so the identity's (1, 0, 0) becomes (-1, 0, 0) and then (1, 0, 0)
  // again, while the other two columns are only mirrored.
  const Vec3 right = -MirrorX(ToVec3(&matrix[0]));
  const Vec3 up = MirrorX(ToVec3(&matrix[4]));
  const Vec3 forward = MirrorX(ToVec3(&matrix[8]));
  constexpr float kMaxShear = 1e-3f;  // cosine between two axes
  for (const auto& [a, b] : {std::pair(right, up), std::pair(up, forward), std::pair(forward, right)})
    if (std::abs(Dot(a.Normalized(), b.Normalized())) > kMaxShear) return {};
  Pose pose;
  pose.position = MirrorX(ToVec3(&matrix[12]));
  pose.rotation = Quat::Look(forward, up.Normalized());
  pose.scale = {right.Length(), up.Length(), forward.Length()};
  // Lengths are never negative, so a reflection has to be put back as a sign. One axis is enough,
  // because any reflection equals a flip of x followed by some rotation; x is chosen because the
  // rotation was built from forward and up.
  if (Dot(Cross(up, forward), right) < 0) pose.scale.x = -pose.scale.x;  // a reflection
  return pose;
}

// The mirrored counterpart of LocalMatrix, with the same precedence. Only a matrix with shear
// gives nullopt.
std::optional<Pose> LocalPose(const tinygltf::Node& node) {
  if (node.matrix.size() == kIdentity.size()) return Decompose(node.matrix);
  Pose pose;
  if (node.translation.size() == 3) pose.position = MirrorX(ToVec3(node.translation.data()));
  if (node.rotation.size() == 4) {
    const Vec3 axis = ToVec3(node.rotation.data());
    // Mirroring x keeps turns about x and reverses those about y and z. A quarter turn about y,
    // (0, 0.707, 0, 0.707), becomes (0, -0.707, 0, 0.707).
    pose.rotation = Quat{axis.x, -axis.y, -axis.z, static_cast<float>(node.rotation[3])}.Normalized();
  }
  // Scale needs no mirroring: the two flips of x cancel out along the axes.
  if (node.scale.size() == 3) pose.scale = ToVec3(node.scale.data());
  return pose;
}

/// A bounds-checked view of a glTF accessor. Empty if the accessor is absent or reaches outside its buffer.
class AccessorView {
 public:
  // The members are set only after the last check, so every early return leaves a view with no
  // elements and no components. Callers recognise a bad accessor by that.
  AccessorView(const tinygltf::Model& model, int index) {
    const tinygltf::Accessor* accessor = ElementAt(model.accessors, index);
    const tinygltf::BufferView* view = accessor ? ElementAt(model.bufferViews, accessor->bufferView) : nullptr;
    const tinygltf::Buffer* buffer = view ? ElementAt(model.buffers, view->buffer) : nullptr;
    if (!buffer) return;
    const int componentSize = tinygltf::GetComponentSizeInBytes(static_cast<uint32_t>(accessor->componentType));
    const int components = tinygltf::GetNumComponentsInType(static_cast<uint32_t>(accessor->type));
    const int stride = accessor->ByteStride(*view);
    // A stride below the element size also covers the negative one that tinygltf returns for an
    // invalid layout. A count of zero must stop here, or count - 1 below would wrap around.
    if (componentSize <= 0 || components <= 0 || stride < componentSize * components || accessor->count == 0) return;
    const size_t available = buffer->data.size();
    const size_t start = view->byteOffset + accessor->byteOffset;
    // An element takes at least one byte, so a count above the buffer's size can't fit. Rejecting
    // it here keeps the multiplication below from overflowing, and the check of start keeps
    // available - start from wrapping.
    if (start > available || accessor->count > available) return;
    // The last element needs only its own bytes, not a whole stride. Three float vectors with a
    // stride of 16 need 2 * 16 + 12 = 44 bytes, not 48.
    const size_t needed =
        (accessor->count - 1) * static_cast<size_t>(stride) + static_cast<size_t>(componentSize * components);
    if (needed > available - start) return;
    data_ = buffer->data.data() + start;
    componentType_ = accessor->componentType;
    components_ = static_cast<size_t>(components);
    componentSize_ = static_cast<size_t>(componentSize);
    stride_ = static_cast<size_t>(stride);
    count_ = accessor->count;
  }

  size_t Count() const { return count_; }
  size_t Components() const { return components_; }
  bool IsFinite() const {
    if (componentType_ != TINYGLTF_COMPONENT_TYPE_FLOAT) return true;
    for (size_t i = 0; i < count_; ++i)
      for (size_t component = 0; component < components_; ++component)
        if (!std::isfinite(Float(i, component))) return false;
    return true;
  }

  /// Integer components are normalised to 0..1 or -1..1.
  float Float(size_t i, size_t component) const {
    // Nothing is checked here: i must be below Count() and component below Components().
    const unsigned char* from = data_ + i * stride_ + component * componentSize_;
    switch (componentType_) {
      case TINYGLTF_COMPONENT_TYPE_FLOAT: return Load<float>(from);
      case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE: return static_cast<float>(*from) / 255;
      case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT: return static_cast<float>(Load<uint16_t>(from)) / 65535;
      // The signed range has one more negative value: -128 / 127 is about -1.008, hence the lower
      // limit.
      case TINYGLTF_COMPONENT_TYPE_BYTE: return std::max(-1.0f, static_cast<float>(Load<int8_t>(from)) / 127);
      case TINYGLTF_COMPONENT_TYPE_SHORT: return std::max(-1.0f, static_cast<float>(Load<int16_t>(from)) / 32767);
      default: return 0;
    }
  }
  // Returns the raw integer, without normalising it. The value comes from the file, so
  // ReadPrimitive compares it with the vertex count before it is stored.
  uint32_t Index(size_t i) const {
    const unsigned char* from = data_ + i * stride_;
    if (componentType_ == TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT) return Load<uint32_t>(from);
    return componentType_ == TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT ? Load<uint16_t>(from) : *from;
  }
  Vec3 MirroredVector(size_t i) const { return MirrorX({Float(i, 0), Float(i, 1), Float(i, 2)}); }
  // Channels that the accessor lacks stay 255, so RGB colours become opaque. Clamping keeps float
  // colours within a byte, and adding 0.5 rounds: 0.25 gives 64.25 and is stored as 64.
  std::array<uint8_t, 4> Color(size_t i) const {
    std::array<uint8_t, 4> color = {255, 255, 255, 255};
    for (size_t channel = 0; channel < std::min(components_, color.size()); ++channel)
      color[channel] = static_cast<uint8_t>(std::clamp(Float(i, channel), 0.0f, 1.0f) * 255 + 0.5f);
    return color;
  }

 private:
  // Copies the bytes because the address may not be aligned for T.
  template <class T>
  static T Load(const unsigned char* from) {
    T value;  // glTF is little-endian, like every platform that we build for
    std::memcpy(&value, from, sizeof value);
    return value;
  }

  // Points into the model's buffer, so a view must not outlive the model.
  const unsigned char* data_ = nullptr;
  int componentType_ = 0;
  size_t components_ = 0;
  size_t componentSize_ = 0;
  size_t stride_ = 0;
  size_t count_ = 0;
};

/// Converts tinygltf's document into a GlbFile.
class GlbConverter {
 public:
  // Both lists are sized here and don't grow later: ReadMesh holds a reference into meshIndices_
  // while it works. There, -1 means not converted yet.
  GlbConverter(const tinygltf::Model& model, Report& report)
      : model_(model), report_(report), visitedNodes_(model.nodes.size()), meshIndices_(model.meshes.size(), -1) {}

  // Can run only once, since it moves the result out. Images and materials keep the file's order,
  // so their indices carry over unchanged; meshes are renumbered in order of first use.
  GlbFile Convert() {
    for (const tinygltf::Image& image : model_.images)
      file_.images.emplace_back(image.image.begin(), image.image.end());
    for (const tinygltf::Material& material : model_.materials) file_.materials.push_back(ReadMaterial(material));
    // tinygltf leaves defaultScene at -1 if the file names none; the first scene is used then.
    if (const tinygltf::Scene* scene = ElementAt(model_.scenes, std::max(model_.defaultScene, 0)))
      for (const int node : scene->nodes) ReadNode(node, -1, 0);
    else
      report_.Add(0, "the model has no scene");
    return std::move(file_);
  }

 private:
  // A texture is only a link to an image. A missing texture and one with an invalid source both
  // give -1.
  int ImageOf(int textureIndex) const {
    const tinygltf::Texture* texture = ElementAt(model_.textures, textureIndex);
    return texture && ElementAt(model_.images, texture->source) ? texture->source : -1;
  }

  GlbFile::Material ReadMaterial(const tinygltf::Material& from) const {
    // Returns the fallback if the material lacks the extension or the extension lacks the
    // property.
    const auto extension = [&](const char* name, const char* property, double fallback) {
      const auto found = from.extensions.find(name);
      if (found == from.extensions.end() || !found->second.Has(property)) return fallback;
      return found->second.Get(property).GetNumberAsDouble();
    };
    const tinygltf::PbrMetallicRoughness& pbr = from.pbrMetallicRoughness;
    GlbFile::Material material;
    material.name = from.name;
    for (size_t i = 0; i < std::min(pbr.baseColorFactor.size(), material.baseColor.size()); ++i)
      material.baseColor[i] = static_cast<float>(pbr.baseColorFactor[i]);
    material.baseColorImage = ImageOf(pbr.baseColorTexture.index);
    material.metallicRoughnessImage = ImageOf(pbr.metallicRoughnessTexture.index);
    material.metallic = static_cast<float>(pbr.metallicFactor);
    material.roughness = static_cast<float>(pbr.roughnessFactor);
    material.clearCoat = static_cast<float>(extension("KHR_materials_clearcoat", "clearcoatFactor", 0));
    const auto strength = static_cast<float>(extension("KHR_materials_emissive_strength", "emissiveStrength", 1));
    if (from.emissiveFactor.size() == 3) material.emission = ToVec3(from.emissiveFactor.data()) * strength;
    material.alphaBlend = from.alphaMode == "BLEND";
    // tinygltf sets a cutoff of 0.5 even where the file gives none, so copying it for other modes
    // would switch on alpha testing.
    if (from.alphaMode == "MASK") material.alphaCutoff = static_cast<float>(from.alphaCutoff);
    return material;
  }

  // Returns nullopt if positions, indices or the mode are unusable, or if any attribute holds an
  // infinity or NaN. An optional attribute whose count or component number doesn't fit is left out
  // instead.
  std::optional<GlbFile::Primitive> ReadPrimitive(const tinygltf::Primitive& from) const {
    const auto attribute = [&](const char* name) {
      const auto found = from.attributes.find(name);
      return AccessorView(model_, found == from.attributes.end() ? -1 : found->second);
    };
    const AccessorView positions = attribute("POSITION");
    const AccessorView normals = attribute("NORMAL");
    const AccessorView uvs = attribute("TEXCOORD_0");
    const AccessorView colors = attribute("COLOR_0");
    const AccessorView indices(model_, from.indices);
    // Asks the file rather than the view: an index accessor that is present but broken gives an
    // empty view, and must fail below instead of passing for a mesh without indices.
    const bool isIndexed = from.indices >= 0;
    const bool isTriangleList = from.mode == TINYGLTF_MODE_TRIANGLES || from.mode == -1;
    if (!isTriangleList || positions.Components() != 3 || (isIndexed && indices.Components() != 1)) return {};
    for (const AccessorView& view : {positions, normals, uvs, colors})
      if (!view.IsFinite()) return {};

    GlbFile::Primitive primitive;
    if (ElementAt(model_.materials, from.material)) primitive.material = from.material;
    const size_t vertexCount = positions.Count();
    const bool hasNormals = normals.Count() == vertexCount && normals.Components() == 3;
    const bool hasUvs = uvs.Count() == vertexCount && uvs.Components() == 2;
    const bool hasColors = colors.Count() == vertexCount && colors.Components() >= 3;
    for (size_t i = 0; i < vertexCount; ++i) {
      primitive.positions.push_back(positions.MirroredVector(i));
      if (hasNormals) primitive.normals.push_back(normals.MirroredVector(i));
      // glTF's v points down and ours up, so 0.25 becomes 0.75.
      if (hasUvs) primitive.uvs.push_back({uvs.Float(i, 0), 1 - uvs.Float(i, 1)});
      if (hasColors) primitive.colors.push_back(colors.Color(i));
    }
    const size_t indexCount = isIndexed ? indices.Count() : vertexCount;
    // Leftover indices that don't fill a triangle are dropped: of 7, the first 6 are used.
    // Subtracting 2 from the count instead would wrap around for fewer than 2.
    for (size_t first = 0; first + 2 < indexCount; first += 3)
      for (const size_t i : {first, first + 2, first + 1}) {  // mirroring reverses the winding order
        const uint32_t index = isIndexed ? indices.Index(i) : static_cast<uint32_t>(i);
        if (index >= vertexCount) return {};
        primitive.indices.push_back(index);
      }
    return primitive;
  }

  /// Converts a mesh on first use, and returns its index in the result.
  int ReadMesh(int index) {
    const tinygltf::Mesh* from = ElementAt(model_.meshes, index);
    if (!from) return -1;
    // A reference, so the assignment below records the new index and later nodes with this mesh
    // share the result.
    int& converted = meshIndices_[static_cast<size_t>(index)];
    if (converted >= 0) return converted;
    converted = static_cast<int>(file_.meshes.size());
    GlbFile::Mesh& mesh = file_.meshes.emplace_back();
    mesh.name = from->name;
    for (const tinygltf::Primitive& source : from->primitives) {
      if (std::optional<GlbFile::Primitive> primitive = ReadPrimitive(source))
        mesh.primitives.push_back(std::move(*primitive));
      else
        report_.Add(0, "the mesh '" + from->name + "' is corrupt or not a triangle list");
    }
    return converted;
  }

  /// The physics engine crashes on coordinates near the limit of a float.
  bool IsWithinReach(const GlbFile::Node& node) const {
    // Also false for NaN and infinity, so a transform that overflowed is rejected too.
    const auto isNear = [](double number) { return std::abs(number) <= kMaxDistance; };
    if (!std::ranges::all_of(node.modelMatrix, isNear)) return false;
    if (node.mesh < 0) return true;
    const auto isPointNear = [&](const Vec3& point) {
      const Vec3 position = node.ToModelSpace(point);
      return isNear(position.x) && isNear(position.y) && isNear(position.z);
    };
    // Repeated for every node that uses the mesh, since its matrix decides where the points land.
    // A point at x = 60000 passes under the identity, but a node that scales by 2 takes it to
    // 120000 and fails.
    return std::ranges::all_of(file_.meshes[static_cast<size_t>(node.mesh)].primitives, [&](const auto& primitive) {
      return std::ranges::all_of(primitive.positions, isPointNear);
    });
  }

  // Appends the node before its children, so parents come first in the list. An error ends this
  // branch, but its siblings are still read and can report their own.
  void ReadNode(int index, int parent, int depth) {
    const tinygltf::Node* from = ElementAt(model_.nodes, index);
    // A node seen before has two parents, is listed twice or lies on a cycle. It is marked before
    // its children are read, or a cycle would only end at the depth limit.
    if (!from || visitedNodes_[static_cast<size_t>(index)]) return report_.Add(0, "the nodes don't form a tree");
    if (depth > kMaxNodeDepth) return report_.Add(0, "the nodes are nested too deeply");
    visitedNodes_[static_cast<size_t>(index)] = true;
    const std::optional<Pose> pose = LocalPose(*from);
    if (!pose) return report_.Add(0, "the matrix of the node '" + from->name + "' has shear");
    // May refer into file_.nodes, which can reallocate when a node is added, so it has to be used
    // before the push_back.
    const Matrix& parentMatrix = parent < 0 ? kIdentity : file_.nodes[static_cast<size_t>(parent)].modelMatrix;
    const Matrix modelMatrix = Multiply(parentMatrix, LocalMatrix(*from));
    // An index rather than a reference, because reading the children makes the list grow.
    const auto self = static_cast<int>(file_.nodes.size());
    file_.nodes.push_back({from->name, parent, ReadMesh(from->mesh), *pose, modelMatrix});
    if (!IsWithinReach(file_.nodes.back()))
      return report_.Add(0, "the node '" + from->name + "' is damaged: it lies or reaches too far from the origin");
    for (const int child : from->children) ReadNode(child, self, depth + 1);
  }

  const tinygltf::Model& model_;
  Report& report_;
  GlbFile file_;
  std::vector<bool> visitedNodes_;
  std::vector<int> meshIndices_;  ///< from the file's mesh index to ours
};

// Replaces tinygltf's image decoder: it stores the encoded bytes as they are. Returning false
// would make the whole load fail.
bool KeepImageEncoded(tinygltf::Image* image, int, std::string*, std::string*, int, int, const unsigned char* data,
                      int size, void*) {
  image->image.assign(data, data + size);
  return true;
}

}  // namespace

// Mirrors the point into glTF's coordinates, applies the matrix and mirrors back. With a glTF
// translation of 5 along x, a point at x = 1 becomes -1, then 4, and ends at -4.
Vec3 GlbFile::Node::ToModelSpace(const Vec3& point) const {
  const Vec3 p = MirrorX(point);
  const Matrix& m = modelMatrix;
  const auto row = [&](size_t i) {
    return static_cast<float>(m[i] * p.x + m[4 + i] * p.y + m[8 + i] * p.z + m[12 + i]);
  };
  return MirrorX({row(0), row(1), row(2)});
}

std::optional<GlbFile> GlbFile::Read(const std::string& bytes, Report& report) {
  tinygltf::TinyGLTF parser;
  parser.SetImageLoader(KeepImageEncoded, nullptr);
  parser.SetFsCallbacks({});  // no file access for external URIs
  tinygltf::Model model;
  std::string error;
  std::string warning;
  const auto* data = reinterpret_cast<const unsigned char*>(bytes.data());
  if (!parser.LoadBinaryFromMemory(&model, &error, &warning, data, static_cast<unsigned>(bytes.size()))) {
    // Keeps only the first line of tinygltf's message; without a line break, substr takes all of
    // it.
    report.Add(0, "not a valid GLB file: " + error.substr(0, error.find('\n')));
    return {};
  }
  GlbFile file = GlbConverter(model, report).Convert();
  // Convert goes on after an error to collect further ones, so its result may be incomplete and is
  // dropped here.
  if (!report.Ok()) return {};
  return file;
}

}  // namespace engine
