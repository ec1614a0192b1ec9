/*
 * Turns YAML text into object trees that serve as templates, and combines them with reusable
 * parts. Parse and Make both go through Build, which fills the tree recursively with Populate and
 * binds references once the tree is complete. Populate applies used parts first and the node's own
 * entries on top, so the user of a part overrides it. The Loader carries the state of one build:
 * the current root, the parts in progress and the pending references. Errors collect in the
 * Report, and Parse returns null if there are any.
 */
#include "engine/objects/Templates.hpp"

#include <algorithm>
#include <cctype>
#include <set>

#include "engine/core/Log.hpp"
#include "engine/objects/Expand.hpp"

namespace engine {

Templates::Templates(const ComponentTypes& types, Resources& resources) : types_(types), resources_(resources) {
  // This loader captures this object, which must therefore outlive every load of a Template
  // through these resources.
  resources.RegisterLoader<Template>(
      ".yaml", [this](const std::string& bytes, Report& report, Resources&) { return Parse(bytes, report); });
  resources.RegisterLoader<Document>(".yaml", [](const std::string& bytes, Report& report, Resources&) {
    auto document = std::make_shared<Document>();
    document->file = report.file;
    document->value = ParseYaml(bytes, report);
    return report.Ok() ? document : nullptr;
  });
}

void Templates::LoadPartsAndTheme() {
  if (const Asset<Document> theme = resources_.Has<Document>("Theme") ? resources_.Load<Document>("Theme") : nullptr)
    theme_ = theme->value;
  std::error_code ignored;
  // The set sorts the paths, so which of two equally named parts wins doesn't depend on directory
  // order: the first is kept and the second is logged. If the folder can't be read, there are
  // simply no parts from it.
  std::set<std::string> paths;
  for (const auto& entry : std::filesystem::directory_iterator(resources_.Folder() / "Parts", ignored))
    paths.insert("Parts/" + entry.path().stem().string());
  for (const std::string& path : paths) {
    const Asset<Document> file = resources_.Load<Document>(path);
    if (!file) continue;
    for (const Value& part : file->value.items) {
      auto document = std::make_shared<Document>();
      document->file = file->file;
      document->value = part;
      const std::string name = std::exchange(document->value.key, {});
      if (!parts_.try_emplace(name, std::move(document)).second) LogError("there are two parts named '" + name + "'");
    }
  }
}

const Value& Templates::Theme() {
  // Whichever thread asks first does the loading and the others wait for it. LoadPartsAndTheme
  // loads only Documents, whose loader doesn't call Theme; a nested call from there would enter
  // the same once flag again.
  std::call_once(partsLoaded_, [this] { LoadPartsAndTheme(); });
  return theme_;
}

Asset<const Templates::Document> Templates::FindPart(const std::string& name) {
  // Called for its side effect: parts_ must be filled before the lookup. A part takes precedence
  // over a file of the same name.
  Theme();
  if (const auto found = parts_.find(name); found != parts_.end()) return found->second;
  return resources_.Has<Document>(name) ? resources_.Load<Document>(name) : nullptr;
}

Asset<Template> Templates::Parse(std::string_view text, Report& report) {
  const Value value = ParseYaml(text, report);
  if (!report.Ok()) return nullptr;  // a partial parse would cause spurious errors
  std::unique_ptr<Object> root = Build(Expand(value, DefaultsOf(value), report), report);
  return report.Ok() ? std::make_shared<Template>(std::move(root)) : nullptr;
}

std::unique_ptr<Object> Templates::Make(const std::string& part, const Value& overrides, Report& report) {
  // Builds the same value that a YAML node with a 'use' line would give, so the overrides can set
  // the part's parameters as well as fields and children.
  Value value = overrides;
  value.kind = Value::kMap;
  Value& use = value.Add("use");
  use.kind = Value::kText;
  use.text = part;
  return Build(value, report);
}

std::unique_ptr<Object> Templates::Build(const Value& value, Report& report) {
  auto root = std::make_unique<Object>();
  Loader loader{
      .report = report, .resources = &resources_, .constants = &Theme(), .root = root.get(), .file = report.file};
  Populate(*root, value, loader);
  // References are bound last, so one may point to an object that comes later in the file. The
  // path '.' means the root itself. The report's file is swapped for each error because a
  // reference may come from a part's file.
  for (const Loader::Reference& reference : loader.references) {
    Object* target = reference.path == "." ? reference.root : reference.root->Find(reference.path);
    if (target && reference.bind(reference.field, *target)) continue;
    const std::string file = std::exchange(report.file, reference.file);
    report.Add(reference.line, "'" + reference.path + "' is not an object or component of the right type");
    report.file = file;
  }
  return root;
}

void Templates::UsePart(Object& object, const Value& name, const Value& overrides, std::vector<std::string>& parameters,
                        Loader& loader) {
  const Asset<const Document> part = FindPart(name.text);
  if (!part) return loader.report.Add(name.line, "there is no part or template '" + name.text + "'");
  // The list holds only the parts being expanded now. Using one part for two siblings is fine,
  // while A using B using A is reported instead of recursing forever.
  if (std::ranges::find(loader.parts, name.text) != loader.parts.end())
    return loader.report.Add(name.line, "'" + name.text + "' uses itself");
  Value values = DefaultsOf(part->value);
  // If the part defaults width to 10 and the user gives 20, the part is expanded with 20. The key
  // is also recorded as a parameter, so that Populate doesn't read it again as a field of the
  // object.
  for (Value& value : values.items) {
    parameters.push_back(value.key);
    if (const Value* given = overrides.Find(value.key)) value = *given;
  }
  // References in a part are relative to the part's root, and its errors name the part's file.
  Object* const root = std::exchange(loader.root, &object);
  const std::string file = std::exchange(loader.report.file, part->file);
  loader.parts.push_back(name.text);
  Populate(object, Expand(part->value, values, loader.report), loader);
  loader.parts.pop_back();
  loader.root = root;
  loader.report.file = file;
}

/// An object or a component must be described by a map or an empty node. Reports anything else.
static bool HoldsFields(const Value& value, Report& report) {
  if (value.kind == Value::kMap || (value.kind != Value::kList && value.text.empty())) return true;
  report.Add(value.line, (value.key.empty() ? "this" : "'" + value.key + "'") + " must be a map of fields");
  return false;
}

static Component& GetOrAdd(Object& object, const ComponentType& type) {
  // Reusing the existing component lets a node adjust one that a part, the parent or the name has
  // already added, instead of adding a second.
  for (const auto& existing : object.Components())
    if (&existing->GetType() == &type) return *existing;
  return object.Add(type);
}

/// Those inherited from the parent, and those that suffixes of the name stand for: Start_Image_Button.
static void AddImpliedComponents(Object& object, const ComponentTypes& types) {
  if (object.Parent())
    for (const auto& parentComponent : object.Parent()->Components())
      if (parentComponent->GetType().inheritedByChildren) GetOrAdd(object, parentComponent->GetType());
  // In Start_Image_Button the underscores are at 5 and 11, giving Image and then Button, where
  // substr cuts the overlong count at the end. The text before the first underscore is never
  // looked up, and unknown suffixes are ignored.
  for (size_t at = object.name.find('_'); at != std::string::npos;) {
    const size_t next = object.name.find('_', at + 1);
    if (const ComponentType* type = types.Find(std::string_view(object.name).substr(at + 1, next - at - 1)))
      GetOrAdd(object, *type);
    at = next;
  }
}

static void ReadComponent(Object& object, const Value& from, const ComponentTypes& types, Loader& loader) {
  const ComponentType* type = types.Find(from.key);
  if (!type) return loader.report.Add(from.line, "there is no component '" + from.key + "'");
  if (!HoldsFields(from, loader.report)) return;
  Component& component = GetOrAdd(object, *type);
  Value fields = from;
  if (const Value* enabled = from.Find("enabled")) {
    bool on = true;
    if (!Codec<bool>::Read(*enabled, on, loader)) loader.report.Add(enabled->line, "'enabled' must be true or false");
    component.SetEnabled(on);
    // Already handled above, so the component's own field reader must not see it.
    std::erase_if(fields.items, [](const Value& field) { return field.key == "enabled"; });
  }
  type->fields->Read(&component, fields, loader);
}

/// When the template's root lacks a component that children inherit, all fields of that component are unknown. Only the
/// first is reported, with the remedy.
static void ReportUnknownField(const Object& object, const Value& from, const ComponentTypes& types, Loader& loader) {
  const auto isInheritedWithField = [&](const ComponentType* type) {
    return type->inheritedByChildren && type->fields->Find(from.key);
  };
  const auto inherited = std::ranges::find_if(types.All(), isInheritedWithField);
  const bool isInherited = inherited != types.All().end();
  if (isInherited && std::exchange(loader.lacksInherited, true)) return;

  std::string text = "there is no field '" + from.key + "' in Object";
  for (const auto& searched : object.Components()) text += std::string(", ") + searched->GetType().name;
  if (isInherited) {
    const std::string name = (*inherited)->name;
    text += ". " + name + " has it: for a screen, add the line '" + name + ": {}' at the top of " + loader.file;
  }
  loader.report.Add(from.line, text);
}

/// A field of the object, or of whichever component has one of that name.
static void ReadLooseField(Object& object, const Value& from, const ComponentTypes& types, Loader& loader) {
  bool known = FieldsOf<Object>().ReadOne(&object, from, loader);
  // The object goes first and the components follow in order; once one accepts the field, the rest
  // aren't tried.
  for (const auto& existing : object.Components())
    known = known || existing->GetType().fields->ReadOne(existing.get(), from, loader);
  if (!known) ReportUnknownField(object, from, types, loader);
  if (from.key == "layer" && (object.layer < 0 || object.layer > 31))
    loader.report.Add(from.line, "'layer' must be 0 to 31");
}

void Templates::Populate(Object& object, const Value& from, Loader& loader) {
  if (!HoldsFields(from, loader.report)) return;
  std::vector<std::string> consumedKeys = {"use", "takes"};
  if (const Value* use = from.Find("use")) {
    if (use->kind == Value::kList)
      for (const Value& name : use->items) UsePart(object, name, from, consumedKeys, loader);
    else
      UsePart(object, *use, from, consumedKeys, loader);
  }
  // Implied components must exist before the loose fields are read, since those may belong to
  // them.
  AddImpliedComponents(object, types_);

  // Components, then loose fields, then children: each pass may depend on the one before.
  const auto isComponent = [](const Value& entry) { return std::isupper(static_cast<unsigned char>(entry.key[0])); };
  const auto isChild = [](const Value& entry) { return entry.key[0] == '/'; };
  for (const Value& entry : from.items)
    if (isComponent(entry)) ReadComponent(object, entry, types_, loader);
  for (const Value& entry : from.items)
    if (!isComponent(entry) && !isChild(entry) && std::ranges::find(consumedKeys, entry.key) == consumedKeys.end())
      ReadLooseField(object, entry, types_, loader);
  // Populate also runs for each used part on this same object, so Loaded is called on a part's
  // component once for the part and again for its user. Reading the size each turn keeps the loop
  // valid if a call adds components.
  for (size_t i = 0; i < object.Components().size(); ++i) object.Components()[i]->Loaded();

  for (const Value& entry : from.items) {
    if (!isChild(entry)) continue;
    const std::string name = entry.key.substr(1);
    // A child that a part has already made is populated again, so '/Door' adjusts the part's Door
    // and otherwise creates one. The text 'none' removes it, and does nothing if there is no such
    // child.
    Object* child = object.Find(name);
    if (entry.text == "none") {
      if (child) child->Parent()->RemoveChild(*child);
      continue;
    }
    Populate(child ? *child : object.AddChild(name), entry, loader);
  }
}

}  // namespace engine
