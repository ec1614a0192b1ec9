/*
 * Decodes, saves and checks encoded images, and wraps decoded pictures in sprites. A failed decode
 * travels as null: the sprite helper passes a null picture on as a null sprite, so a caller need
 * test only the final result. Saving differs, as it throws when the file can't be written.
 */
#include "framework/utils/TextureUtils.hpp"

#include <stdexcept>

#include "engine/storage/Files.hpp"
#include "framework/AppReleaseMode.hpp"
#include "framework/ResourcesManager.hpp"

namespace framework {

engine::Asset<engine::Picture> TextureUtils::CreateTexture2DFromBytes(std::string_view bytes) {
  engine::Report report{"picture", {}};
  return engine::Picture::Decode(bytes, report);
}

engine::Asset<engine::Sprite> TextureUtils::CreateSpriteFromTextureBytes(std::string_view bytes) {
  return SpriteHelper::Instance().TextureToSprite(CreateTexture2DFromBytes(bytes));
}

std::filesystem::path TextureUtils::SaveTexture2DToPersistentDataPath(const engine::Picture& picture,
                                                                      const std::string& fileName) {
  const std::filesystem::path file = AppConst::DataFolder / fileName;
  if (!engine::WriteFile(file, picture.ToPng())) throw std::runtime_error("can't write " + file.string());
  return file;
}

bool TextureUtils::CheckImageByteValid(std::string_view bytes) {
  // Looks at the ends without decoding, which is enough to catch data that broke off. The bytes
  // between aren't examined, so true doesn't promise that the picture decodes.
  return bytes.size() >= 5 && ((bytes.starts_with("\xff\xd8") && bytes.ends_with("\xff\xd9")) ||
                               (bytes.starts_with("\x89P") && bytes.ends_with("\x60\x82")));
}

bool TextureUtils::CheckImageFileValid(const std::filesystem::path& file) {
  return CheckImageByteValid(engine::ReadFile(file).value_or(""));
}

engine::Asset<engine::Sprite> SpriteHelper::GetSprite(const std::string& path) const {
  return ResourcesManager::Instance().LoadSprite(path);
}

engine::Asset<engine::Sprite> SpriteHelper::TextureToSprite(engine::Asset<engine::Picture> picture) const {
  // A new sprite is made at each call, even for the same picture.
  return picture ? std::make_shared<engine::Sprite>(std::move(picture)) : nullptr;
}

}  // namespace framework
