#pragma once
#include <memory>
#include <string_view>
#include <vector>

#include "engine/assets/Resources.hpp"
#include "engine/ui/paint/Atlas.hpp"

namespace engine {

/// A font file. HarfBuzz shapes the text, and FreeType rasterizes glyphs at their exact pixel size into an atlas.
class Font : public AssetBase {
 public:
  static void RegisterLoaders(Resources& resources);  ///< .ttf and .otf
  static Asset<Font> Read(const std::string& bytes, Report& report);
  ~Font() override;

  struct ShapedGlyph {
    uint32_t glyph;
    uint32_t byteOffset;  ///< of its cluster in the text
    float advance;        ///< ems
    Vec2 offset;          ///< ems, y up
  };
  /// Text shaping: kerning, ligatures and joined letters. The text has one direction; the glyphs come from left to
  /// right.
  std::vector<ShapedGlyph> Shape(std::string_view utf8, bool isRightToLeft) const;
  bool Has(char32_t character) const;

  /// `quarter` is the horizontal subpixel offset, 0 to 3.
  const AtlasRegion& Glyph(Atlas& atlas, uint32_t glyph, float pixels, int quarter) const;

  float ascent = 0;   ///< ems
  float descent = 0;  ///< ems, positive

 private:
  struct Faces;
  explicit Font(std::string bytes);
  const std::string bytes_;
  std::unique_ptr<Faces> faces_;
  const uint32_t id_;
};

/// A font with lazily loaded fallback fonts for missing characters. Files refer to a list in the theme.
struct Fonts {
  struct Fallbacks {
    Resources& resources;
    std::vector<std::string> paths;  ///< not yet loaded, in reverse order
    std::vector<Asset<Font>> loaded;
  };
  Asset<Font> main;
  std::shared_ptr<Fallbacks> fallbacks;

  const Font* For(char32_t character) const;  ///< the first font that has it, otherwise the main one
  bool operator==(const Fonts&) const = default;
};
ENGINE_CODEC(Fonts, "a list of fonts, the main one first");

}  // namespace engine
