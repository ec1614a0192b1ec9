#pragma once
#include <map>
#include <memory>

#include "engine/objects/Object.hpp"

namespace engine {

/// Templates by name, read from text files of this shape (the file itself is the root object):
///
///   position: [0, 1, 0]          # small letters: a field of the object or of a component on it
///   Spinner: {speed: 90}         # capital: a component with its fields
///   /Title_Text:                 # slash: a child; "Text" in its name gives it that component
///     text: Spin!
///   /Front left:
///     use: Wheel                 # begins as a copy of another template
///
/// References are paths from the file's root: `target: Front left/Rim`.
class Templates {
 public:
  explicit Templates(const ComponentTypes& types) : types_(types) {}

  /// Gives none, and says why with file and line, when anything is wrong.
  Object* Parse(const std::string& name, std::string_view text, Report& report);
  Object* Find(const std::string& name) const;

 private:
  void Fill(Object& object, const Value& from, Loader& loader) const;

  const ComponentTypes& types_;
  std::map<std::string, std::unique_ptr<Object>, std::less<>> all_;
};

}  // namespace engine
