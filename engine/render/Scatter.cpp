/*
 * Draws many copies of one model, culled first by grid cell and then given a level of detail one
 * by one. The first Draw after Enable or Changed sorts the instances into cells and reads the
 * model's nodes into lods_, and later frames reuse both. Instance poses are baked into world space
 * at that point, so moving the object afterwards shows only after another Changed.
 */
#include "engine/render/Scatter.hpp"

#include <charconv>
#include <map>

#include "engine/objects/Object.hpp"
#include "engine/render/DrawList.hpp"

namespace engine {

bool Codec<ScatterInstance>::Read(const Value& from, ScatterInstance& to, Loader& loader) {
  std::array<float, 5> row{};
  // On failure `to` keeps its old value, as the numbers are first read into a separate row.
  if (from.items.size() != row.size() || !Codec<std::array<float, 5>>::Read(from, row, loader)) return false;
  to = {{row[0], row[1], row[2]}, row[3], row[4]};
  return true;
}
void Codec<ScatterInstance>::Write(const ScatterInstance& from, Value& to) {
  Codec<std::array<float, 5>>::Write({from.position.x, from.position.y, from.position.z, from.yaw, from.scale}, to);
}

void Scatter::Enable() {
  Drawable::Enable();
  Changed();
}

void Scatter::BuildCells() {
  lods_.clear();
  shadowNode_ = nullptr;
  maxScale_ = 0;
  float modelRadius = 0;
  for (const ModelFile::Node& node : model->nodes) {
    if (!node.mesh) continue;
    int maxDistance = 0;  // m
    // Reads the leading digits only: "40card" gives 40, and a name without a number leaves 0,
    // which means no limit.
    std::from_chars(node.name.data(), node.name.data() + node.name.size(), maxDistance);
    if (node.name == "shadow")
      shadowNode_ = &node;
    else
      lods_.push_back({&node, maxDistance > 0 ? static_cast<float>(maxDistance) : 1e9f, node.name.ends_with("card")});
    modelRadius =
        std::max(modelRadius, node.mesh->GetBounds().Centre().Length() + node.mesh->GetBounds().Size().Length() / 2);
  }
  constexpr float kCellSize = 40;  // m
  std::map<std::pair<int, int>, Cell> cells;
  const Pose origin = GetObject().GetPose();
  for (const ScatterInstance& entry : places) {
    const Pose instance = origin * Pose{entry.position, Quat::Euler(0, entry.yaw, 0), Vec3::kOne * entry.scale};
    maxScale_ = std::max(maxScale_, instance.scale.x);
    // Rounding down keeps the cells around zero equal in size: -10 m falls into cell -1, where
    // truncation would merge it into cell 0.
    const auto cell = [](float value) { return static_cast<int>(std::floor(value / kCellSize)); };
    cells[{cell(instance.position.x), cell(instance.position.z)}].instances.push_back(instance);
  }
  // This needs a second pass, because maxScale_ is final only once every instance has been seen.
  for (auto& [key, cell] : cells) {
    Box bounds;
    for (const Pose& instance : cell.instances) bounds.Include(instance.position);
    cell.centre = bounds.Centre();
    cell.radius = bounds.Size().Length() / 2 + modelRadius * maxScale_;
    cells_.push_back(std::move(cell));
  }
}

void Scatter::Draw(DrawList& list) {
  if (!model || places.empty()) return;
  if (cells_.empty()) BuildCells();
  if (lods_.empty() || (list.IsShadowPass() && !shadowNode_)) return;
  if (list.isWarmUp && !list.IsShadowPass()) {
    for (const Lod& lod : lods_) list.Add(*this, *lod.node->mesh, lod.node->materials, {});
    return;
  }
  for (const Cell& cell : cells_) {
    if (!list.IsVisible(cell.centre, cell.radius)) continue;
    // DrawInstance divides distances by the scale, so the largest instance decides how far away a
    // cell can matter.
    if (Distance(cell.centre, list.Eye()) - cell.radius > lods_.back().maxDistance * maxScale_) continue;
    for (const Pose& instance : cell.instances) DrawInstance(list, instance);
  }
}

void Scatter::DrawInstance(DrawList& list, Pose instance) const {
  if (list.IsShadowPass())
    return list.Add(*this, *shadowNode_->mesh, shadowNode_->materials, instance * shadowNode_->pose);
  const Vec3 toEye = list.Eye() - instance.position;
  // Larger instances keep their detail for longer: at scale 2 and 100 m, the LOD for 50 m is used.
  const float distance = toEye.Length() / instance.scale.x;
  const auto lod =
      std::find_if(lods_.begin(), lods_.end(), [&](const Lod& entry) { return distance < entry.maxDistance; });
  if (lod == lods_.end()) return;
  if (lod->isBillboard) instance.rotation = Quat::Look({toEye.x, 0, toEye.z});
  // Scale it in at the edge of the draw distance to hide popping.
  constexpr float kGrowFraction = 0.15f;  // of the draw distance
  // With a limit of 200 m, an instance has its full size up to 170 m and half of it at 185 m.
  instance.scale = instance.scale * std::min(1.0f, (1 - distance / lods_.back().maxDistance) / kGrowFraction);
  list.Add(*this, *lod->node->mesh, lod->node->materials, instance * lod->node->pose);
}

}  // namespace engine
