#include "engine/objects/Templates.hpp"

#include <algorithm>
#include <cctype>
#include <set>

#include "engine/core/Log.hpp"
#include "engine/objects/Expand.hpp"

namespace engine {

Templates::Templates(const ComponentTypes& types, Resources& resources) : types_(types), resources_(resources) {
  resources.RegisterLoader<Template>(
      ".yaml", [this](const std::string& bytes, Report& report, Resources&) { return Parse(bytes, report); });
  resources.RegisterLoader<Sheet>(".yaml", [](const std::string& bytes, Report& report, Resources&) {
    auto sheet = std::make_shared<Sheet>();
    sheet->file = report.file;
    sheet->value = ParseYaml(bytes, report);
    return report.Ok() ? sheet : nullptr;
  });
}

void Templates::ReadLibrary() {
  if (const Asset<Sheet> theme = resources_.Has<Sheet>("Theme") ? resources_.Load<Sheet>("Theme") : nullptr)
    theme_ = theme->value;
  std::error_code ignored;
  std::set<std::string> paths;
  for (const auto& entry : std::filesystem::directory_iterator(resources_.Folder() / "Parts", ignored))
    paths.insert("Parts/" + entry.path().stem().string());
  for (const std::string& path : paths) {
    const Asset<Sheet> file = resources_.Load<Sheet>(path);
    if (!file) continue;
    for (const Value& part : file->value.items) {
      auto sheet = std::make_shared<Sheet>();
      sheet->file = file->file;
      sheet->value = part;
      const std::string name = std::exchange(sheet->value.key, {});
      if (!parts_.try_emplace(name, std::move(sheet)).second) LogError("there are two parts named '" + name + "'");
    }
  }
}

const Value& Templates::Theme() {
  std::call_once(libraryRead_, [this] { ReadLibrary(); });
  return theme_;
}

Asset<const Templates::Sheet> Templates::FindPart(const std::string& name) {
  Theme();
  if (const auto found = parts_.find(name); found != parts_.end()) return found->second;
  return resources_.Has<Sheet>(name) ? resources_.Load<Sheet>(name) : nullptr;
}

Asset<Template> Templates::Parse(std::string_view text, Report& report) {
  const Value value = ParseYaml(text, report);
  if (!report.Ok()) return nullptr;  // half a file would only add faults that aren't there
  std::unique_ptr<Object> root = Build(Expand(value, DefaultsOf(value), report), report);
  return report.Ok() ? std::make_shared<Template>(std::move(root)) : nullptr;
}

std::unique_ptr<Object> Templates::Make(const std::string& part, const Value& with, Report& report) {
  Value value = with;
  value.kind = Value::kMap;
  Value& use = value.Add("use");
  use.kind = Value::kText;
  use.text = part;
  return Build(value, report);
}

std::unique_ptr<Object> Templates::Build(const Value& value, Report& report) {
  auto root = std::make_unique<Object>();
  Loader loader{.report = report, .resources = &resources_, .constants = &Theme(), .root = root.get()};
  Fill(*root, value, loader);
  for (const Loader::Reference& reference : loader.references) {
    Object* target = reference.path == "." ? reference.root : reference.root->Find(reference.path);
    if (target && reference.bind(reference.field, *target)) continue;
    const std::string file = std::exchange(report.file, reference.file);
    report.Add(reference.line, "'" + reference.path + "' leads to nothing that fits here");
    report.file = file;
  }
  return root;
}

void Templates::UsePart(Object& object, const Value& name, const Value& with, std::vector<std::string>& parameters,
                        Loader& loader) {
  const Asset<const Sheet> part = FindPart(name.text);
  if (!part) return loader.report.Add(name.line, "there is no part or template '" + name.text + "'");
  if (std::ranges::find(loader.parts, name.text) != loader.parts.end())
    return loader.report.Add(name.line, "'" + name.text + "' uses itself");
  Value values = DefaultsOf(part->value);
  for (Value& value : values.items) {
    parameters.push_back(value.key);
    if (const Value* given = with.Find(value.key)) value = *given;
  }
  // References inside the part lead from its own root, and its faults stand in its own file.
  Object* const root = std::exchange(loader.root, &object);
  const std::string file = std::exchange(loader.report.file, part->file);
  loader.parts.push_back(name.text);
  Fill(object, Expand(part->value, values, loader.report), loader);
  loader.parts.pop_back();
  loader.root = root;
  loader.report.file = file;
}

/// Whether a piece of a file can describe an object or a component: a map, or nothing at all.
static bool HoldsFields(const Value& value, Report& report) {
  if (value.kind == Value::kMap || (value.kind != Value::kList && value.text.empty())) return true;
  report.Add(value.line, (value.key.empty() ? "this" : "'" + value.key + "'") + " must be a map of fields");
  return false;
}

void Templates::Fill(Object& object, const Value& from, Loader& loader) {
  if (!HoldsFields(from, loader.report)) return;
  std::vector<std::string> done = {"use", "takes"};
  if (const Value* use = from.Find("use")) {
    if (use->kind == Value::kList)
      for (const Value& name : use->items) UsePart(object, name, from, done, loader);
    else
      UsePart(object, *use, from, done, loader);
  }

  const auto component = [&](const ComponentType& type) -> Component& {
    for (const auto& present : object.Components())
      if (&present->GetType() == &type) return *present;
    return object.Add(type);
  };
  if (object.Parent())
    for (const auto& above : object.Parent()->Components())
      if (above->GetType().inheritedByChildren) component(above->GetType());
  for (size_t at = object.name.find('_'); at != std::string::npos;) {  // Start_Image_Button
    const size_t next = object.name.find('_', at + 1);
    if (const ComponentType* type = types_.Find(std::string_view(object.name).substr(at + 1, next - at - 1)))
      component(*type);
    at = next;
  }

  for (const Value& entry : from.items) {
    if (!std::isupper(static_cast<unsigned char>(entry.key[0]))) continue;
    const ComponentType* type = types_.Find(entry.key);
    if (!type) {
      loader.report.Add(entry.line, "there is no component '" + entry.key + "'");
      continue;
    }
    if (!HoldsFields(entry, loader.report)) continue;
    Component& filled = component(*type);
    Value fields = entry;
    if (const Value* enabled = entry.Find("enabled")) {
      bool on = true;
      if (!Codec<bool>::Read(*enabled, on, loader)) loader.report.Add(enabled->line, "'enabled' must be true or false");
      filled.SetEnabled(on);
      std::erase_if(fields.items, [](const Value& field) { return field.key == "enabled"; });
    }
    type->fields->Read(&filled, fields, loader);
  }
  for (const Value& entry : from.items) {
    const char first = entry.key[0];
    if (first == '/' || std::isupper(static_cast<unsigned char>(first))) continue;
    if (std::find(done.begin(), done.end(), entry.key) != done.end()) continue;
    bool known = FieldsOf<Object>().ReadOne(&object, entry, loader);
    std::string where = "Object";
    for (const auto& present : object.Components()) {
      known = known || present->GetType().fields->ReadOne(present.get(), entry, loader);
      where += std::string(", ") + present->GetType().name;
    }
    if (!known) loader.report.Add(entry.line, "there is no field '" + entry.key + "' in " + where);
    if (entry.key == "layer" && (object.layer < 0 || object.layer > 31))
      loader.report.Add(entry.line, "'layer' must be 0 to 31");
  }
  for (size_t i = 0; i < object.Components().size(); ++i) object.Components()[i]->Loaded();

  for (const Value& entry : from.items) {
    if (entry.key[0] != '/') continue;
    const std::string name = entry.key.substr(1);
    Object* child = object.Find(name);
    if (entry.text == "none") {
      if (child) child->Parent()->RemoveChild(*child);
      continue;
    }
    Fill(child ? *child : object.AddChild(name), entry, loader);
  }
}

}  // namespace engine
