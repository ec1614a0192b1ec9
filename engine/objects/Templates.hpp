#pragma once
#include <map>
#include <mutex>

#include "engine/assets/Resources.hpp"
#include "engine/objects/Object.hpp"

namespace engine {

/// An object tree read from a file, outside every world. It may be changed before copies are made: later copies have
/// the change, for as long as somebody holds the template.
class Template : public AssetBase {
 public:
  explicit Template(std::unique_ptr<Object> root) : root_(std::move(root)) {}
  Object& Root() { return *root_; }

 private:
  std::unique_ptr<Object> root_;
};

/// Reads templates from text files of this shape (the file itself is the root object):
///
///   position: [0, 1, 0]          # small letter: a field of the object or of a component on it
///   Spinner: {speed: 90}         # capital: a component with its fields
///   /Title_Text:                 # slash: a child; "Text" in its name gives it that component
///     text: Spin!
///   /Front left:
///     use: Wheel                 # begins as that part or template; a list begins as several, one over the other
///
/// A reference is a path from the file's root: `target: Front left/Rim`. A child given as `none` is taken away.
///
/// Parts are small templates for use in others; files in the packaged folder "Parts" hold many, by name:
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
  /// Teaches the resources to load Template; both must outlive what is loaded.
  Templates(const ComponentTypes& types, Resources& resources);

  /// None, with every fault and its line in the report, when anything is wrong.
  Asset<Template> Parse(std::string_view text, Report& report);
  /// An object of a part or template with its parameters and further fields, as `use` makes it.
  std::unique_ptr<Object> Make(const std::string& part, const Value& with, Report& report);
  const Value& Theme();

 private:
  /// The text of a part or template, read but not yet built.
  struct Sheet : AssetBase {
    std::string file;
    Value value;
  };

  std::unique_ptr<Object> Build(const Value& value, Report& report);
  void Fill(Object& object, const Value& from, Loader& loader);
  void UsePart(Object& object, const Value& name, const Value& with, std::vector<std::string>& parameters,
               Loader& loader);
  Asset<const Sheet> FindPart(const std::string& name);
  void ReadLibrary();

  const ComponentTypes& types_;
  Resources& resources_;
  std::once_flag libraryRead_;
  std::map<std::string, Asset<const Sheet>, std::less<>> parts_;
  Value theme_;
};

}  // namespace engine
