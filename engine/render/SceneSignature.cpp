/*
 * Decides whether the 3D scene looks different by comparing Records of floats and identities with
 * those kept from earlier calls. The camera matrices are compared first; only if they match does
 * HasChanged collect the lights and the cameras' draw lists into a second Record. A kept Record is
 * replaced only when the result is true, so slow drift adds up against a fixed reference: at 1 mm
 * per call, the fourth call exceeds the content tolerance.
 */
#include "engine/render/SceneSignature.hpp"

#include <bit>

#include "engine/render/Renderer.hpp"

namespace engine {

constexpr float kCameraTolerance = 5e-4f;     // of the matrix: a fraction of a pixel
constexpr float kContentTolerance = 3.5e-3f;  // m, less than a pixel in the garage; also less than one step of a colour

bool SceneSignature::HasChanged(Renderer& renderer) {
  Record cameras;
  for (const Camera* camera : renderer.cameras_) {
    const Matrix viewProjection = camera->ViewProjection(1);
    cameras.numbers.insert(cameras.numbers.end(), std::begin(viewProjection.m), std::end(viewProjection.m));
  }
  if (!cameras.Matches(cameras_, kCameraTolerance)) {  // the usual case in a race, which so doesn't pay for the rest
    cameras_ = std::move(cameras);
    // The old contents were not compared with this view, so they are dropped, and the first call
    // after the cameras stop records them afresh.
    contents_ = {};
    return true;
  }

  Record contents;
  for (const Light* light : renderer.lights_) contents.Add(*light);
  const Display& display = renderer.GetDisplay();
  for (const Camera* camera : renderer.cameras_) {
    if (!camera->GetSlot()) continue;
    const int width = camera->picture ? camera->picture->Width() : display.Width();
    const int height = camera->picture ? camera->picture->Height() : display.Height();
    // The lower bound of 1 avoids a division by zero when the height is 0.
    const float aspect = static_cast<float>(width) / static_cast<float>(std::max(height, 1));
    DrawList list = renderer.NewList(*camera, camera->ViewProjection(aspect));
    renderer.Collect(list);
    contents.Add(list, static_cast<float>(camera->GetWorld().Time()));
  }
  // A requested warm-up happens only in a drawn frame, so it counts as a change.
  if (contents.Matches(contents_, kContentTolerance) && !renderer.needsWarmUp_) return false;
  contents_ = std::move(contents);
  return true;
}

void SceneSignature::Record::Add(const Vec3& vector) {
  numbers.insert(numbers.end(), {vector.x, vector.y, vector.z});
}

void SceneSignature::Record::Add(const Color& color) {
  numbers.insert(numbers.end(), {color.r, color.g, color.b, color.a});
}

void SceneSignature::Record::Add(const Picture* picture) {
  identities.push_back(reinterpret_cast<uintptr_t>(picture));
  // One waiting picture is enough: Matches then fails until a new Record finds no pending upload.
  hasPendingUpload |= picture && picture->HasPendingUpload();
}

void SceneSignature::Record::Add(const Light& light) {
  Add(light.GetObject().Position());
  Add(light.GetObject().Forward());
  Add(light.color * light.intensity);
}

void SceneSignature::Record::Add(const DrawList::MeshItem& item, float time) {
  identities.insert(identities.end(), {reinterpret_cast<uintptr_t>(item.mesh), item.mesh->Version()});
  const Material& material = *item.material;
  Add(material.baseColorMap.get());
  Add(material.color);
  // While emission is off, changes to its colour are invisible and must not count.
  Add(material.emission ? material.emissionColor : Color{0, 0, 0, 0});
  Add(material.offset);
  numbers.insert(numbers.end(), {material.metallic, material.smoothness, material.coat});
  // Ripples move without any change to the material, so the time stands in for their motion.
  if (material.ripples > 0) numbers.push_back(time);
}

void SceneSignature::Record::Add(const DrawList& list, float time) {
  for (const InstanceTransform& transform : list.transforms)
    numbers.insert(numbers.end(), std::begin(transform.rows), std::end(transform.rows));
  for (const DrawList::MeshItem& item : list.opaque) Add(item, time);
  for (const DrawList::TransparentItem& item : list.transparent) {
    if (item.mesh.mesh)
      Add(item.mesh, time);
    else
      Add(item.picture);
  }
  for (const QuadVertex& vertex : list.quadVertices) {
    Add(vertex.position);
    // The packed colour is compared exactly, since a tolerance has no meaning for its bits.
    identities.push_back(std::bit_cast<uint32_t>(vertex.color));
  }
}

bool SceneSignature::Record::Matches(const Record& other, float tolerance) const {
  const auto isClose = [tolerance](float a, float b) { return std::abs(a - b) <= tolerance; };
  // Order and length matter too: an added, removed or reordered item is a change. A NaN is close
  // to nothing, so it also counts as one.
  return !hasPendingUpload && identities == other.identities && std::ranges::equal(numbers, other.numbers, isClose);
}

}  // namespace engine
