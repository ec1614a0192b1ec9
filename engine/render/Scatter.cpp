#include "engine/render/Scatter.hpp"

#include <charconv>
#include <map>

#include "engine/objects/Object.hpp"
#include "engine/render/DrawList.hpp"

namespace engine {

bool Codec<ScatterInstance>::Read(const Value& from, ScatterInstance& to, Loader& loader) {
  std::array<float, 5> row{};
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

void Scatter::Sort() {
  forms_.clear();
  shadow_ = nullptr;
  largest_ = 0;
  float reach = 0;
  for (const ModelFile::Node& node : model->nodes) {
    if (!node.mesh) continue;
    int until = 0;  // m
    std::from_chars(node.name.data(), node.name.data() + node.name.size(), until);
    if (node.name == "shadow")
      shadow_ = &node;
    else
      forms_.push_back({&node, until > 0 ? static_cast<float>(until) : 1e9f, node.name.ends_with("card")});
    reach = std::max(reach, node.mesh->GetBounds().Centre().Length() + node.mesh->GetBounds().Size().Length() / 2);
  }
  constexpr float kCell = 40;  // m
  std::map<std::pair<int, int>, Cell> cells;
  const Pose at = GetObject().GetPose();
  for (const ScatterInstance& one : places) {
    const Pose copy = at * Pose{one.position, Quat::Euler(0, one.yaw, 0), Vec3::kOne * one.scale};
    largest_ = std::max(largest_, copy.scale.x);
    const auto cell = [](float value) { return static_cast<int>(std::floor(value / kCell)); };
    cells[{cell(copy.position.x), cell(copy.position.z)}].copies.push_back(copy);
  }
  for (auto& [key, cell] : cells) {
    Mesh::Bounds bounds{cell.copies[0].position, cell.copies[0].position};
    for (const Pose& copy : cell.copies) bounds.Include(copy.position);
    cell.centre = bounds.Centre();
    cell.radius = bounds.Size().Length() / 2 + reach * largest_;
    cells_.push_back(std::move(cell));
  }
}

void Scatter::Draw(DrawList& list) {
  if (!model || places.empty()) return;
  if (cells_.empty()) Sort();
  if (forms_.empty() || (list.IsShadowPass() && !shadow_)) return;
  for (const Cell& cell : cells_) {
    if (!list.IsVisible(cell.centre, cell.radius)) continue;
    if (Distance(cell.centre, list.Eye()) - cell.radius > forms_.back().until * largest_) continue;
    for (const Pose& copy : cell.copies) DrawCopy(list, copy);
  }
}

void Scatter::DrawCopy(DrawList& list, Pose copy) const {
  if (list.IsShadowPass()) return list.Add(*this, *shadow_->mesh, shadow_->materials, copy * shadow_->pose);
  const Vec3 toEye = list.Eye() - copy.position;
  const float away = toEye.Length() / copy.scale.x;
  const auto form = std::find_if(forms_.begin(), forms_.end(), [&](const Form& one) { return away < one.until; });
  if (form == forms_.end()) return;
  if (form->isCard) copy.rotation = Quat::Look({toEye.x, 0, toEye.z});
  // It grows out of the ground where it is first seen, or it would catch the eye.
  constexpr float kGrowing = 0.15f;  // share of the distance
  copy.scale = copy.scale * std::min(1.0f, (1 - away / forms_.back().until) / kGrowing);
  list.Add(*this, *form->node->mesh, form->node->materials, copy * form->node->pose);
}

}  // namespace engine
