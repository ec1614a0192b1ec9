#pragma once
#include <memory>
#include <string_view>

#include "engine/math/Fields.hpp"
#include "engine/render/Picture.hpp"

namespace engine {

/// How a surface looks. Shared by everything that shows it: who changes one changes them all, unless it takes a copy
/// first (`std::make_shared<Material>(*shared)`).
///
/// Values can be set by name, as "_Metallic" for `metallic`; "_BaseColor" means `color` too.
class Material : public AssetBase {
 public:
  FIELDS(Material)
  FIELD(std::string, name);                     ///< as the model's maker called it
  FIELD(Color, color, 1, 1, 1, 1);              ///< alpha counts on see-through surfaces only
  FIELD(Asset<Picture>, baseColorMap);          ///< multiplies the colour
  FIELD(Asset<Picture>, metallicRoughnessMap);  ///< green: roughness, blue: metal; instead of the two values below
  FIELD(float, metallic, 0);                    ///< 0 to 1
  FIELD(float, smoothness, 0.2f);               ///< 0 to 1; from 0.5 on it mirrors the sky
  FIELD(float, coat, 0);                        ///< 0 to 1: clear lacquer over it all
  FIELD(Color, emissionColor, 0, 0, 0, 1);      ///< light of its own; may be brighter than 1
  FIELD(bool, emission, true);                  ///< whether that light is on
  FIELD(Color, offset, 1, 1, 0, 0);             ///< how often the picture repeats along both sides, and where it begins
  FIELD(bool, transparent, false);
  FIELD(float, cutout, 0);            ///< above 0: holes where the picture's alpha is lower
  FIELD(float, range, 0);             ///< of pictures on screens: how grey
  FIELD(bool, tiled, false);          ///< its pictures continue beyond their edges; decided before they are first drawn
  FIELD(bool, receiveShadows, true);  ///< off for crowns of trees, whose rough shadows would blot them
  FIELD(float, ripples, 0);  ///< above 0, on level mirrors: the picture is no colour but drifting slopes, so steep

  static void RegisterLoaders(Resources& resources);  ///< files with these fields

  /// The number of a named value, from 1; 0 when there is none.
  static int PropertyId(std::string_view property);
  static bool Has(int id) { return id > 0; }
  Color GetColor(int id) const;
  void SetColor(int id, const Color& value);
  float GetFloat(int id) const;
  void SetFloat(int id, float value);
  Color GetColor(std::string_view property) const { return GetColor(PropertyId(property)); }
  void SetColor(std::string_view property, const Color& value) { SetColor(PropertyId(property), value); }
  float GetFloat(std::string_view property) const { return GetFloat(PropertyId(property)); }
  void SetFloat(std::string_view property, float value) { SetFloat(PropertyId(property), value); }
  void SetKeyword(std::string_view keyword, bool on);  ///< "_EMISSION" is the only one
};

}  // namespace engine
