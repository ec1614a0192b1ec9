/*
 * Gives bitmaps and SVG drawings a common interface: a natural size, an id for atlas keys and
 * pixels rendered at a requested size. A sprite holds either a picture or a drawing, and its
 * methods branch on which one is set. Loaders for the file extensions create the sprites, and
 * icons are references to sprites that can be given by a short name.
 */
#include "engine/ui/elements/Sprite.hpp"

#include <atomic>
#include <cstring>
#include <span>

namespace engine {

namespace {

uint32_t NextSpriteId() {
  static std::atomic<uint32_t> count = 1u << 31;  // fonts share the atlas and count from 0
  // Atomic, so that sprites created on different threads still get distinct ids.
  return ++count;
}

}  // namespace

Sprite::Sprite(Asset<Picture> picture) : picture_(std::move(picture)), id_(NextSpriteId()) {}
Sprite::Sprite(SvgDrawing drawing) : drawing_(std::move(drawing)), id_(NextSpriteId()) {}

void Sprite::RegisterLoaders(Resources& resources) {
  resources.RegisterLoader<Sprite>(".svg", [](const std::string& bytes, Report& report, Resources&) {
    SvgDrawing drawing = SvgDrawing::Read(bytes, report);
    return report.Ok() ? std::make_shared<Sprite>(std::move(drawing)) : nullptr;
  });
  for (const char* extension : {".png", ".jpg"})
    resources.RegisterLoader<Sprite>(extension, [](const std::string& bytes, Report& report, Resources&) {
      Asset<Picture> picture = Picture::Decode(bytes, report);
      return picture ? std::make_shared<Sprite>(std::move(picture)) : nullptr;
    });
}

Vec2 Sprite::Size() const {
  if (drawing_) return drawing_->Size();
  return {static_cast<float>(picture_->Width()), static_cast<float>(picture_->Height())};
}

void Sprite::Trim() {
  // Only bitmaps have pixels to unload; a drawing is kept, as Render needs it.
  if (picture_) picture_->Unload();
}

std::vector<uint8_t> Sprite::Render(int width, int height, float lineWidth) const {
  if (drawing_) return drawing_->Render(width, height, lineWidth);
  const std::vector<Pixel> pixels = picture_->Resized(width, height);
  const auto rowLength = static_cast<size_t>(width);
  std::vector<uint8_t> premultiplied(pixels.size() * 4);
  uint8_t* to = premultiplied.data();
  // Copies whole rows from last to first, since the picture is stored from the bottom up and the
  // result starts at the top. This relies on Resized returning exactly width * height pixels.
  for (size_t rowEnd = pixels.size(); rowEnd > 0; rowEnd -= rowLength)
    for (const Pixel pixel : std::span(pixels).subspan(rowEnd - rowLength, rowLength)) {
      // Adding 127 rounds to the nearest value: 200 at alpha 128 becomes (25600 + 127) / 255 =
      // 100.
      const auto scaled = [&](int channel) { return static_cast<uint8_t>((channel * pixel.a + 127) / 255); };
      const Pixel result = pixel.a == 255 ? pixel : Pixel{scaled(pixel.r), scaled(pixel.g), scaled(pixel.b), pixel.a};
      std::memcpy(to, &result, sizeof result);
      to += sizeof result;
    }
  return premultiplied;
}

bool Codec<Icon>::Read(const Value& from, Icon& to, Loader& loader) {
  // A value with a slash is already a path. An empty one is passed on as it is, since a prefix
  // would turn it into the path of the folder.
  if (from.text.find('/') != std::string::npos || from.text.empty())
    return Codec<Asset<Sprite>>::Read(from, to.sprite, loader);
  Value path = from;
  // A bare name such as Lock becomes UI/Icons/Lock. The change is made to a copy because the input
  // is const.
  path.text = "UI/Icons/" + from.text;
  return Codec<Asset<Sprite>>::Read(path, to.sprite, loader);
}
void Codec<Icon>::Write(const Icon& from, Value& to) {
  Codec<Asset<Sprite>>::Write(from.sprite, to);
}

}  // namespace engine
