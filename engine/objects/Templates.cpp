#include "engine/objects/Templates.hpp"

#include <cctype>

namespace engine {

Object* Templates::Find(const std::string& name) const {
  auto found = all_.find(name);
  return found == all_.end() ? nullptr : found->second.get();
}

Object* Templates::Parse(const std::string& name, std::string_view text, Report& report) {
  const Value value = ParseYaml(text, report);
  Loader loader{report};
  auto root = std::make_unique<Object>();
  root->name = name;
  Fill(*root, value, loader);
  for (const Loader::Reference& reference : loader.references) {
    Object* target = reference.path == "." ? root.get() : root->Find(reference.path);
    if (!target || !reference.bind(reference.field, *target))
      report.Add(reference.line, "'" + reference.path + "' leads to nothing that fits here");
  }
  if (!report.Ok()) return nullptr;
  return (all_[name] = std::move(root)).get();
}

void Templates::Fill(Object& object, const Value& from, Loader& loader) const {
  auto component = [&](const ComponentType& type) -> Component& {
    for (const auto& present : object.Components())
      if (&present->GetType() == &type) return *present;
    return object.Add(type);
  };
  if (object.Parent())
    for (const auto& above : object.Parent()->Components())
      if (above->GetType().forChildrenToo) component(above->GetType());
  for (size_t at = object.name.find('_'); at != std::string::npos;) {  // Start_Image_Button
    const size_t next = object.name.find('_', at + 1);
    if (const ComponentType* type = types_.Find(std::string_view(object.name).substr(at + 1, next - at - 1)))
      component(*type);
    at = next;
  }
  for (const Value& entry : from.items) {
    if (!std::isupper(static_cast<unsigned char>(entry.key[0]))) continue;
    if (const ComponentType* type = types_.Find(entry.key))
      type->fields->Read(&component(*type), entry, loader);
    else
      loader.report.Add(entry.line, "there is no component '" + entry.key + "'");
  }
  for (const Value& entry : from.items) {
    if (std::isupper(static_cast<unsigned char>(entry.key[0])) || entry.key == "use") continue;
    if (entry.key[0] == '/') {
      const std::string name = entry.key.substr(1);
      Object* child = object.Find(name);
      const Value* use = entry.Find("use");
      if (use && !Find(use->text)) loader.report.Add(use->line, "there is no template '" + use->text + "'");
      if (use && Find(use->text))
        child = &object.AddCopy(*Find(use->text), name);
      else if (!child)
        child = &object.AddChild(name);
      Fill(*child, entry, loader);
      continue;
    }
    bool known = FieldsOf<Object>().ReadOne(&object, entry, loader);
    std::string where = "Object";
    for (const auto& present : object.Components()) {
      known = known || present->GetType().fields->ReadOne(present.get(), entry, loader);
      where += std::string(", ") + present->GetType().name;
    }
    if (!known) loader.report.Add(entry.line, "there is no field '" + entry.key + "' in " + where);
  }
}

}  // namespace engine
