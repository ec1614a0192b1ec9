#pragma once
#include <filesystem>
#include <string>
#include <string_view>

#include "engine/ui/elements/Sprite.hpp"
#include "framework/Singleton.hpp"

namespace framework {

/// Textures from encoded image bytes, such as downloads and saved captures.
namespace TextureUtils {
engine::Asset<engine::Picture> CreateTexture2DFromBytes(std::string_view bytes);  ///< null if they can't be decoded
engine::Asset<engine::Sprite> CreateSpriteFromTextureBytes(std::string_view bytes);

// The game doesn't use these yet.

/// Writes a PNG and returns its full path; throws on failure.
std::filesystem::path SaveTexture2DToPersistentDataPath(const engine::Picture& picture, const std::string& fileName);
bool CheckImageByteValid(std::string_view bytes);  ///< checks the PNG or JPEG header and trailer
bool CheckImageFileValid(const std::filesystem::path& file);
}  // namespace TextureUtils

class SpriteHelper : public Singleton<SpriteHelper> {
 public:
  engine::Asset<engine::Sprite> TextureToSprite(engine::Asset<engine::Picture> picture) const;

  // The game doesn't use this yet.
  engine::Asset<engine::Sprite> GetSprite(const std::string& path) const;  ///< cached for the whole process
};

}  // namespace framework
