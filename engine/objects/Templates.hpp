#pragma once
#include <map>
#include <mutex>

#include "engine/assets/Resources.hpp"
#include "engine/objects/Object.hpp"

namespace engine {

/// A prefab: an object tree loaded from a file, outside any world. Changes made to it apply to later copies, for as
/// long as the asset stays loaded.
class Template : public AssetBase {
 public:
  explicit Template(std::unique_ptr<Object> root) : root_(std::move(root)) {}
  Object& Root() { return *root_; }

 private:
  std::unique_ptr<Object> root_;
};

/// Loads templates from YAML files. The document is the root object:
///
///   position: [0, 1, 0]          # lower case: a field of the object or of a component on it
///   Spinner: {speed: 90}         # upper case: a component with its fields
///   /Title_Text:                 # slash: a child; "Text" in its name gives it that component
///     text: Spin!
///   /Front left:
///     use: Wheel                 # based on that part or template; a list applies several in order
///
/// A reference is a path from the file's root: `target: Front left/Rim`. A child given as `none` is removed.
///
/// Parts are reusable, parameterised fragments. Each file in the packaged folder "Parts" defines several by name:
///
///   Tile:
///     takes: {name: "", icon: ""}                      # parameters with their defaults
///     /Icon_Image: {if: $icon, icon: $icon}            # only when not empty; `unless` is the opposite
///     /Name_Text: {text: $name}
///     /Rib $i: {repeat: 3, left: $i}                   # $i counts from 0; a list gives parameters for each copy
///
/// "Theme.yaml" in the packaged folder names constants for numbers and colours: {paint: F5F3EE}.
class Templates {
 public:
  /// Registers the Template loader. `types` and `resources` must outlive the loaded templates.
  Templates(const ComponentTypes& types, Resources& resources);

  /// Returns null on any error; all errors are reported with their lines.
  Asset<Template> Parse(std::string_view text, Report& report);
  /// Instantiates a part or template with the given parameters and field overrides, like `use` in a file.
  std::unique_ptr<Object> Make(const std::string& part, const Value& overrides, Report& report);
  const Value& Theme();

 private:
  /// The parsed YAML of a part or template, before expansion.
  struct Document : AssetBase {
    std::string file;
    Value value;
  };

  std::unique_ptr<Object> Build(const Value& value, Report& report);
  void Populate(Object& object, const Value& from, Loader& loader);
  void UsePart(Object& object, const Value& name, const Value& overrides, std::vector<std::string>& parameters,
               Loader& loader);
  Asset<const Document> FindPart(const std::string& name);
  void LoadPartsAndTheme();

  const ComponentTypes& types_;
  Resources& resources_;
  std::once_flag partsLoaded_;
  std::map<std::string, Asset<const Document>, std::less<>> parts_;
  Value theme_;
};

}  // namespace engine
