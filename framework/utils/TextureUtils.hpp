#pragma once
#include <filesystem>
#include <string>
#include <string_view>

#include "engine/ui/Sprite.hpp"
#include "framework/Singleton.hpp"

namespace framework {

/// Pictures that come as bytes: downloads, and what the player saves.
namespace TextureUtils {
engine::Asset<engine::Picture> CreateTexture2DFromBytes(std::string_view bytes);  ///< none when they are no picture
engine::Asset<engine::Sprite> CreateSpriteFromTextureBytes(std::string_view bytes);
/// As PNG; gives the whole path, throws when it can't write.
std::filesystem::path SaveTexture2DToPersistentDataPath(const engine::Picture& picture, const std::string& fileName);
bool CheckImageByteValid(std::string_view bytes);  ///< whole files of PNG or JPEG, by their first and last bytes
bool CheckImageFileValid(const std::filesystem::path& file);
}  // namespace TextureUtils

class SpriteHelper : public Singleton<SpriteHelper> {
 public:
  engine::Asset<engine::Sprite> GetSprite(const std::string& path) const;  ///< kept for the whole process
  engine::Asset<engine::Sprite> TextureToSprite(engine::Asset<engine::Picture> picture) const;
};

}  // namespace framework
