#pragma once
#include <memory>
#include <string_view>

#include "engine/math/Fields.hpp"
#include "engine/render/Picture.hpp"

namespace engine {

/// A metallic-smoothness PBR material. It is a shared asset: to change one user only, copy it first
/// (`MeshView::OwnMaterial`).
///
/// Properties can be accessed by name, such as "_Metallic" for `metallic`; "_BaseColor" is an alias of "_Color".
class Material : public AssetBase {
 public:
  FIELDS(Material)
  FIELD(std::string, name);                     ///< from the model file
  FIELD(Color, color, 1, 1, 1, 1);              ///< sRGB; alpha applies to transparent materials only
  FIELD(Asset<Picture>, baseColorMap);          ///< multiplied by `color`
  FIELD(Asset<Picture>, metallicRoughnessMap);  ///< green: roughness, blue: metallic; overrides the next two
  FIELD(float, metallic, 0);                    ///< 0 to 1
  FIELD(float, smoothness, 0.2f);               ///< 0 to 1; from 0.5 it reflects the sky
  FIELD(float, coat, 0);                        ///< clear coat strength, 0 to 1
  FIELD(Color, emissionColor, 0, 0, 0, 1);      ///< linear; may exceed 1
  FIELD(Asset<Picture>, emissionMap);  ///< multiplies `emissionColor`; needs `baseColorMap`, whose UVs it shares
  FIELD(bool, emission, true);         ///< enables `emissionColor`
  FIELD(Color, offset, 1, 1, 0, 0);    ///< UV tiling (r, g) and UV offset (b, a)
  FIELD(bool, transparent, false);
  FIELD(float, cutout, 0);            ///< alpha test threshold; 0: off
  FIELD(float, range, 0);             ///< UI images only: desaturation
  FIELD(bool, tiled, false);          ///< repeat wrap mode; applied when the material is loaded
  FIELD(bool, receiveShadows, true);  ///< off for foliage, which coarse self-shadowing would blotch
  FIELD(float, ripples, 0);           ///< water: if above 0, `baseColorMap` is a scrolling normal map of this strength

  static void RegisterLoaders(Resources& resources);  ///< YAML files with these fields

  static bool Has(int id) { return id > 0; }

  // The game doesn't use these yet.

  /// The 1-based ID of a named property; 0 if there is none.
  static int PropertyId(std::string_view property);
  Color GetColor(int id) const;
  void SetColor(int id, const Color& value);
  float GetFloat(int id) const;
  void SetFloat(int id, float value);
  Color GetColor(std::string_view property) const { return GetColor(PropertyId(property)); }
  void SetColor(std::string_view property, const Color& value) { SetColor(PropertyId(property), value); }
  float GetFloat(std::string_view property) const { return GetFloat(PropertyId(property)); }
  void SetFloat(std::string_view property, float value) { SetFloat(PropertyId(property), value); }
  void SetKeyword(std::string_view keyword, bool on);  ///< only "_EMISSION" is known
};

}  // namespace engine
