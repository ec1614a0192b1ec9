#include "engine/ui/Sprite.hpp"

#include <stb/stb_image_resize.h>

#include <atomic>

namespace engine {

namespace {

uint32_t NextSpriteId() {
  static std::atomic<uint32_t> count = 1u << 31;  // fonts share the atlas and count from 0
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

std::vector<uint8_t> Sprite::Render(int width, int height, float lineWidth) const {
  if (drawing_) return drawing_->Render(width, height, lineWidth);
  std::vector<uint8_t> premultiplied;
  premultiplied.reserve(picture_->Pixels().size() * 4);
  for (int y = picture_->Height() - 1; y >= 0; --y)
    for (int x = 0; x < picture_->Width(); ++x) {
      const Pixel pixel = picture_->Get(x, y);
      for (const uint8_t channel : {pixel.r, pixel.g, pixel.b})
        premultiplied.push_back(static_cast<uint8_t>((channel * pixel.a + 127) / 255));
      premultiplied.push_back(pixel.a);
    }
  if (width == picture_->Width() && height == picture_->Height()) return premultiplied;
  std::vector<uint8_t> resized(static_cast<size_t>(width * height) * 4);
  stbir_resize_uint8(premultiplied.data(), picture_->Width(), picture_->Height(), 0, resized.data(), width, height, 0,
                     4);
  return resized;
}

bool Codec<Icon>::Read(const Value& from, Icon& to, Loader& loader) {
  if (from.text.find('/') != std::string::npos || from.text.empty())
    return Codec<Asset<Sprite>>::Read(from, to.sprite, loader);
  Value path = from;
  path.text = "UI/Icons/" + from.text;
  return Codec<Asset<Sprite>>::Read(path, to.sprite, loader);
}
void Codec<Icon>::Write(const Icon& from, Value& to) {
  Codec<Asset<Sprite>>::Write(from.sprite, to);
}

}  // namespace engine
