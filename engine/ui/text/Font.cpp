/*
 * Loads font files, shapes text with HarfBuzz and rasterizes glyphs with FreeType. Both libraries
 * read the same bytes, which the font keeps for as long as it lives. Shaping yields glyph indices
 * and distances in ems, independent of size; a caller then passes an index back with a pixel size
 * to get its picture from an atlas. The second half picks a font for a character, loading fallback
 * files only when one is needed, and converts such font lists from and to values.
 */
#include "engine/ui/text/Font.hpp"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include <hb-ot.h>

#include <algorithm>
#include <atomic>
#include <cmath>

namespace engine {

namespace {

uint32_t NextFontId() {
  // Ids start at 1 and aren't reused, unlike addresses, so a new font can't find the glyphs of a
  // destroyed one in an atlas.
  static std::atomic<uint32_t> count = 0;
  return ++count;
}

}  // namespace

struct Font::Faces {
  FT_Library library = nullptr;  // one per font, as fonts load on several threads
  FT_Face face = nullptr;
  hb_font_t* shaper = nullptr;
  hb_buffer_t* buffer = hb_buffer_create();
  float em = 1;
  // The size last set on the face, or 0 before the first.
  float pixels = 0;

  ~Faces() {
    hb_buffer_destroy(buffer);
    hb_font_destroy(shaper);
    // The face has to go before its library, which would otherwise free it first.
    if (face) FT_Done_Face(face);
    FT_Done_FreeType(library);
  }
};

void Font::RegisterLoaders(Resources& resources) {
  for (const char* extension : {".ttf", ".otf"})
    resources.RegisterLoader<Font>(
        extension, [](const std::string& bytes, Report& report, Resources&) { return Read(bytes, report); });
}

// The bytes are declared before the faces, so they are destroyed after them.
Font::Font(std::string bytes) : bytes_(std::move(bytes)), faces_(std::make_unique<Faces>()), id_(NextFontId()) {}
Font::~Font() = default;

Asset<Font> Font::Read(const std::string& bytes, Report& report) {
  const std::shared_ptr<Font> font(new Font(bytes));
  Faces& faces = *font->faces_;
  FT_Init_FreeType(&faces.library);
  const auto* data = reinterpret_cast<const FT_Byte*>(font->bytes_.data());
  // FreeType doesn't copy the bytes, hence the font's own copy. Fonts that hold only bitmaps are
  // refused, as glyphs are drawn from outlines.
  if (FT_New_Memory_Face(faces.library, data, static_cast<FT_Long>(font->bytes_.size()), 0, &faces.face) ||
      !FT_IS_SCALABLE(faces.face)) {
    report.Add(0, "this is not a valid font file");
    return nullptr;
  }
  hb_blob_t* blob = hb_blob_create(font->bytes_.data(), static_cast<unsigned>(font->bytes_.size()),
                                   HB_MEMORY_MODE_READONLY, nullptr, nullptr);
  hb_face_t* face = hb_face_create(blob, 0);
  faces.shaper = hb_font_create(face);  // scaled in font units, for unhinted advances
  // The shaper holds its own reference to the face, and the face to the blob, so only the local
  // references end here.
  hb_face_destroy(face);
  hb_blob_destroy(blob);
  faces.em = faces.face->units_per_EM;
  font->ascent = static_cast<float>(faces.face->ascender) / faces.em;
  // FreeType counts the descender as negative below the baseline: -200 of 1000 units becomes 0.2.
  font->descent = -static_cast<float>(faces.face->descender) / faces.em;
  return font;
}

bool Font::Has(char32_t character) const {
  return FT_Get_Char_Index(faces_->face, character) != 0;
}

std::vector<Font::ShapedGlyph> Font::Shape(std::string_view utf8, bool isRightToLeft) const {
  // One buffer serves every call on this font, so calls on the same font must not overlap,
  // although the method is const.
  hb_buffer_t* buffer = faces_->buffer;
  hb_buffer_clear_contents(buffer);
  hb_buffer_add_utf8(buffer, utf8.data(), static_cast<int>(utf8.size()), 0, -1);
  hb_buffer_set_direction(buffer, isRightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
  // Guessing fills in only what is unset, so the direction chosen above stays.
  hb_buffer_guess_segment_properties(buffer);  // the script and the language
  hb_shape(faces_->shaper, buffer, nullptr, 0);
  unsigned count = 0;
  const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
  const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &count);
  const auto ems = [&](hb_position_t units) { return static_cast<float>(units) / faces_->em; };
  std::vector<ShapedGlyph> shaped;
  shaped.reserve(count);
  for (unsigned i = 0; i < count; ++i)
    shaped.push_back({infos[i].codepoint,
                      infos[i].cluster,
                      ems(positions[i].x_advance),
                      {ems(positions[i].x_offset), ems(positions[i].y_offset)}});
  return shaped;
}

const AtlasRegion& Font::Glyph(Atlas& atlas, uint32_t glyph, float pixels, int quarter) const {
  // FreeType sizes are in 64ths of a pixel: 13.5 pixels become 864.
  const FT_F26Dot6 size = std::lround(pixels * 64);
  const Atlas::Key key{id_, {glyph, static_cast<uint32_t>(size), static_cast<uint32_t>(quarter)}};
  // Glyphs that fail to load or are too large are added as empty regions below, so they are found
  // here next time and not tried again.
  if (const AtlasRegion* cached = atlas.Find(key)) return *cached;
  // At 72 dots per inch a point is a pixel. The face remembers its size, so it is set only on a
  // change.
  if (faces_->pixels != pixels) FT_Set_Char_Size(faces_->face, 0, size, 72, 72);
  faces_->pixels = pixels;
  // Light hinting is vertical only: horizontal edges get crisp and advances stay the same.
  if (FT_Load_Glyph(faces_->face, glyph, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP))
    return atlas.Add(key, 0, 0, nullptr);
  FT_GlyphSlot slot = faces_->face->glyph;
  // A quarter of a pixel is 16 units; a `quarter` of 3 moves the outline by 48, or 0.75 pixels.
  FT_Outline_Translate(&slot->outline, quarter * 16, 0);
  // Rich text can ask for any size, and the renderer could take minutes and gigabytes.
  constexpr FT_Pos kRounding = 2;  // pixels
  FT_BBox box;
  FT_Outline_Get_CBox(&slot->outline, &box);
  if (std::max(box.xMax - box.xMin, box.yMax - box.yMin) / 64 + kRounding > Atlas::kMaxRegionSize)
    return atlas.Add(key, 0, 0, nullptr);
  FT_Render_Glyph(slot, FT_RENDER_MODE_NORMAL);
  const FT_Bitmap& bitmap = slot->bitmap;
  const int width = static_cast<int>(bitmap.width);
  const int height = static_cast<int>(bitmap.rows);
  std::vector<uint8_t> image;
  image.reserve(static_cast<size_t>(width * height));
  // Rows are copied one by one because the pitch can be larger than the width.
  for (int y = 0; y < height; ++y)
    image.insert(image.end(), bitmap.buffer + y * bitmap.pitch, bitmap.buffer + y * bitmap.pitch + width);
  return atlas.Add(key, width, height, image.data(),
                   Vec2{static_cast<float>(slot->bitmap_left), static_cast<float>(-slot->bitmap_top)});
}

// Asks the main font, then the loaded fallbacks, then loads further files until one has the
// character. Fonts loaded on the way stay in the list for later characters. Copies of a Fonts
// share this state through the pointer.
const Font* Fonts::For(char32_t character) const {
  if (!fallbacks || (main && main->Has(character))) return main.get();
  for (const Asset<Font>& font : fallbacks->loaded)
    if (font->Has(character)) return font.get();
  while (!fallbacks->paths.empty()) {
    const Asset<Font> next = fallbacks->resources.Load<Font>(fallbacks->paths.back());
    // Removed before the result is checked, so a file that fails to load isn't tried again.
    fallbacks->paths.pop_back();
    if (!next) continue;
    fallbacks->loaded.push_back(next);
    if (next->Has(character)) return next.get();
  }
  return main.get();
}

bool Codec<Fonts>::Read(const Value& from, Fonts& to, Loader& loader) {
  const Value* named = loader.Constant(from);
  const Value& list = named ? *named : from;
  if (list.items.empty() || !Codec<Asset<Font>>::Read(list.items.front(), to.main, loader)) return false;
  to.fallbacks = std::make_shared<Fonts::Fallbacks>(Fonts::Fallbacks{*loader.resources, {}, {}});
  // Reversed so that the next file can be taken from the back: of the list A, B, C, A is the main
  // font and the paths become C, B.
  for (size_t i = list.items.size(); i-- > 1;) to.fallbacks->paths.push_back(list.items[i].text);
  return true;
}
void Codec<Fonts>::Write(const Fonts& from, Value& to) {
  to.kind = Value::kList;
  Codec<Asset<Font>>::Write(from.main, to.items.emplace_back());
  if (!from.fallbacks) return;
  for (const Asset<Font>& font : from.fallbacks->loaded) Codec<Asset<Font>>::Write(font, to.items.emplace_back());
  // Walks backwards to restore the order of the list.
  for (size_t i = from.fallbacks->paths.size(); i-- > 0;)
    to.items.emplace_back(Value{Value::kText, 0, {}, from.fallbacks->paths[i], {}});
}

}  // namespace engine
