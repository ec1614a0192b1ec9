#include "engine/ui/Sprite.hpp"

#include <stb/stb_image_resize.h>

#include <atomic>

namespace engine {

namespace {

uint32_t NextSprite() {
  static std::atomic<uint32_t> count = 1u << 31;  // fonts count from 0 in the same atlas
  return ++count;
}

}  // namespace

Sprite::Sprite(Asset<Picture> picture) : picture_(std::move(picture)), id_(NextSprite()) {}
Sprite::Sprite(SvgDrawing drawing) : drawing_(std::move(drawing)), id_(NextSprite()) {}

void Sprite::RegisterLoaders(Resources& resources) {
  resources.RegisterLoader<Sprite>(".svg", [](const std::string& bytes, Report& report, Resources&) {
    SvgDrawing drawing = SvgDrawing::Read(bytes, report);
    return report.Ok() ? std::make_shared<Sprite>(std::move(drawing)) : nullptr;
  });
  for (const char* ending : {".png", ".jpg"})
    resources.RegisterLoader<Sprite>(ending, [](const std::string& bytes, Report& report, Resources&) {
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
  std::vector<uint8_t> whole;
  whole.reserve(picture_->Pixels().size() * 4);
  for (int y = picture_->Height() - 1; y >= 0; --y)
    for (int x = 0; x < picture_->Width(); ++x) {
      const Pixel pixel = picture_->Get(x, y);
      for (const uint8_t part : {pixel.r, pixel.g, pixel.b})
        whole.push_back(static_cast<uint8_t>((part * pixel.a + 127) / 255));
      whole.push_back(pixel.a);
    }
  if (width == picture_->Width() && height == picture_->Height()) return whole;
  std::vector<uint8_t> fitted(static_cast<size_t>(width * height) * 4);
  stbir_resize_uint8(whole.data(), picture_->Width(), picture_->Height(), 0, fitted.data(), width, height, 0, 4);
  return fitted;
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
