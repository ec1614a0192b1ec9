/*
 * Loads materials from YAML and gives access to their fields by number. PropertyId turns a
 * shader-style name into a 1-based position in the reflected field list, and the getters and
 * setters turn that back into a field through FindField. An unknown ID or a mismatched type reads
 * as a default value and ignores writes, so callers need no check first.
 */
#include "engine/render/Material.hpp"

#include <cctype>

namespace engine {

namespace {

/// The reflected field behind a property ID, or null if it isn't a T.
template <class T>
const Field* FindField(int id) {
  const FieldList& fields = FieldsOf<Material>();
  if (id < 1 || id > fields.end() - fields.begin()) return nullptr;
  const Field* field = fields.begin() + id - 1;
  // The type check guards the casts in Get and Set, which would otherwise reinterpret a field's
  // memory.
  return field->type == TypeOf<T>() ? field : nullptr;
}

template <class T>
T Get(const Material& material, int id) {
  const Field* field = FindField<T>(id);
  return field ? *static_cast<const T*>(field->In(&material)) : T{};
}

template <class T>
void Set(Material& material, int id, const T& value) {
  if (const Field* field = FindField<T>(id)) *static_cast<T*>(field->In(&material)) = value;
}

}  // namespace

void Material::RegisterLoaders(Resources& resources) {
  resources.RegisterLoader<Material>(".yaml", [](const std::string& bytes, Report& report, Resources& owner) {
    auto material = std::make_shared<Material>();
    Loader loader{.report = report, .resources = &owner};
    FieldsOf<Material>().Read(material.get(), ParseYaml(bytes, report), loader);
    // The wrap mode belongs to the picture, so other users of the same picture get it too.
    for (const Asset<Picture>& picture :
         {material->baseColorMap, material->metallicRoughnessMap, material->emissionMap})
      if (picture && material->tiled) picture->repeat = true;
    return report.Ok() ? material : nullptr;
  });
}

int Material::PropertyId(std::string_view property) {
  if (property.size() < 2 || property[0] != '_') return 0;
  if (property == "_BaseColor") property = "_Color";
  // "_Metallic" becomes "metallic"; only the first letter changes, so "_BaseColorMap" finds
  // `baseColorMap`.
  std::string name(property.substr(1));
  name[0] = static_cast<char>(std::tolower(static_cast<unsigned char>(name[0])));
  const Field* field = FieldsOf<Material>().Find(name);
  return field ? static_cast<int>(field - FieldsOf<Material>().begin()) + 1 : 0;
}

Color Material::GetColor(int id) const {
  return Get<Color>(*this, id);
}
void Material::SetColor(int id, const Color& value) {
  Set(*this, id, value);
}
float Material::GetFloat(int id) const {
  return Get<float>(*this, id);
}
void Material::SetFloat(int id, float value) {
  Set(*this, id, value);
}

void Material::SetKeyword(std::string_view keyword, bool on) {
  if (keyword == "_EMISSION") emission = on;
}

}  // namespace engine
