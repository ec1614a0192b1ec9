#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

#include "engine/math/Color.hpp"
#include "engine/math/Vec.hpp"
#include "engine/render/Camera.hpp"
#include "engine/render/Picture.hpp"

namespace framework {

/// Colours of the designers' tables: hexadecimal digits without "#". Other text throws.
namespace ColorUtils {
engine::Color HexToColor(std::string_view hex, float alpha = 1);
engine::Color HexToColorTransparent(std::string_view hex);  ///< RRGGBBAA
std::string ColorToHex(const engine::Color& color);         ///< always eight digits
}  // namespace ColorUtils

/// For what only looks or sounds; races have a source of their own.
namespace RandomUtils {
int RandomInt(int min, int max);  ///< without the upper bound
int RandomInt0or1();
bool RandomBool();
float RandomFloat0To1();
float RandomFloat(float min, float max);
int FixedRandomInt(int min, int max, int randomSeed);  ///< the same for the same seed
}  // namespace RandomUtils

namespace TextureUtils {
engine::Asset<engine::Picture> CreateTexture2DFromBytes(std::string_view bytes);  ///< none when they are no picture
std::filesystem::path SaveTexture2DToPersistentDataPath(const engine::Picture& picture, const std::string& fileName);
bool CheckImageByteValid(std::string_view bytes);  ///< whole files of PNG or JPEG, by their first and last bytes
bool CheckImageFileValid(const std::filesystem::path& file);
}  // namespace TextureUtils

/// The first finger, for code that wants no more; all silent while the input is locked.
namespace CustomInputUtils {
void EnableInput();
void DisableInput();
bool IsMouseDown();
bool IsMouseOnAndMoved();
bool IsMouseOn();
bool IsMouseUp();
engine::Vec3 GetMouseScreenPosition();
engine::Vec3 GetMouseWorldPosition(const engine::Camera& camera);
bool IsPointerOverUI();
}  // namespace CustomInputUtils

/// This build counts as an Android app, also on a desktop: versions, logins and notices go by it.
struct PlatformUtil {
  static constexpr bool IsEditor = false, IsWindowsEditor = false, IsWindows = false, IsMacOSEditor = false;
  static constexpr bool IsMac = false, IsAndroid = true, IsiOS = false, IsFacebookSDKAvailable = true;
  static constexpr int CurrentPlatformType = 1;  ///< of PlatformType
};

}  // namespace framework
