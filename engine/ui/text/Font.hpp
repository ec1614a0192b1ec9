#pragma once
#include <memory>
#include <string_view>
#include <vector>

#include "engine/assets/Resources.hpp"
#include "engine/ui/paint/Atlas.hpp"

namespace engine {

/// The letters of one font file, rendered at exactly the size in which they are shown.
class Font : public AssetBase {
 public:
  static void RegisterLoaders(Resources& resources);  ///< .ttf and .otf
  static Asset<Font> Read(const std::string& bytes, Report& report);
  ~Font() override;

  struct Shaped {
    uint32_t glyph, at;   ///< `at`: the byte of the text that it stands for
    float advance, x, y;  ///< in ems; y up
  };
  /// Letters with kerning and ligatures, joined and ordered as their script asks.
  std::vector<Shaped> Shape(std::string_view utf8) const;
  bool Has(char32_t character) const;

  /// `quarter`: how far right of a whole pixel it stands, in quarters of a pixel.
  const AtlasPicture& Glyph(Atlas& atlas, uint32_t glyph, float pixels, int quarter) const;

  float ascent = 0, descent = 0;  ///< ems, both positive

 private:
  struct Faces;
  explicit Font(std::string bytes);
  const std::string bytes_;
  std::unique_ptr<Faces> faces_;
  const uint32_t id_;
};

/// A font, and others that help out with letters that it lacks; these are loaded when they are first needed. Files name
/// a list of the theme.
struct Fonts {
  struct Helpers {
    Resources& resources;
    std::vector<std::string> paths;  ///< not yet loaded, the next one last
    std::vector<Asset<Font>> loaded;
  };
  Asset<Font> main;
  std::shared_ptr<Helpers> helpers;

  const Font* For(char32_t character) const;  ///< the first that has it, else the main one
  bool operator==(const Fonts&) const = default;
};
ENGINE_CODEC(Fonts, "a list of fonts, the main one first");

}  // namespace engine
