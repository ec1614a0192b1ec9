#include "engine/render/Scatter.hpp"

#include <charconv>
#include <map>

#include "engine/objects/Object.hpp"
#include "engine/render/DrawList.hpp"

namespace engine {

bool Codec<ScatterPlace>::Read(const Value& from, ScatterPlace& to, Loader& loader) {
  std::array<float, 5> row{};
  if (from.items.size() != row.size() || !Codec<std::array<float, 5>>::Read(from, row, loader)) return false;
  to = {{row[0], row[1], row[2]}, row[3], row[4]};
  return true;
}
void Codec<ScatterPlace>::Write(const ScatterPlace& from, Value& to) {
  Codec<std::array<float, 5>>::Write({from.place.x, from.place.y, from.place.z, from.turn, from.size}, to);
}

void Scatter::Enable() {
  Drawable::Enable();
  Changed();
}

void Scatter::Sort() {
  forms_.clear();
  shadow_ = nullptr;
  float reach = 0;
  for (const ModelFile::Node& node : model->nodes) {
    if (!node.mesh) continue;
    int until = 0;  // m
    std::from_chars(node.name.data(), node.name.data() + node.name.size(), until);
    if (node.name == "shadow")
      shadow_ = &node;
    else
      forms_.push_back({&node, until > 0 ? static_cast<float>(until) : 1e9f});
    reach = std::max(reach, node.mesh->GetBounds().Centre().Length() + node.mesh->GetBounds().Size().Length() / 2);
  }
  constexpr float kCell = 40;  // m
  std::map<std::pair<int, int>, Cell> cells;
  const Object& at = GetObject();
  for (const ScatterPlace& one : places) {
    const Vec3 place = at.ToWorld(one.place);
    const auto cell = [](float value) { return static_cast<int>(std::floor(value / kCell)); };
    cells[{cell(place.x), cell(place.z)}].copies.push_back(
        {place, at.Rotation() * Quat::Euler(0, one.turn, 0), Vec3::kOne * one.size});
  }
  for (auto& [key, cell] : cells) {
    Mesh::Bounds bounds{cell.copies[0].position, cell.copies[0].position};
    float largest = 0;
    for (const Pose& copy : cell.copies) {
      bounds.Include(copy.position);
      largest = std::max(largest, copy.scale.x);
    }
    cell.centre = bounds.Centre();
    cell.radius = bounds.Size().Length() / 2 + reach * largest;
    cells_.push_back(std::move(cell));
  }
}

void Scatter::Draw(DrawList& list) {
  if (!model || places.empty()) return;
  if (cells_.empty()) Sort();
  if (list.IsForShadow() && !shadow_) return;
  for (const Cell& cell : cells_) {
    if (!list.Sees(cell.centre, cell.radius)) continue;
    if (!forms_.empty() && Distance(cell.centre, list.Eye()) - cell.radius > forms_.back().until) continue;
    for (const Pose& copy : cell.copies) {
      const ModelFile::Node* shown = shadow_;
      if (!list.IsForShadow()) {
        const float away = Distance(copy.position, list.Eye()) / copy.scale.x;
        const auto form = std::find_if(forms_.begin(), forms_.end(), [&](const Form& one) { return away < one.until; });
        if (form == forms_.end()) continue;
        shown = form->node;
      }
      list.Add(*this, *shown->mesh, shown->materials, copy * shown->pose);
    }
  }
}

}  // namespace engine
