/*
 * Small helpers over the engine for colours in hexadecimal text, random numbers, image bytes and
 * touch input. Random draws share the game world's generator, except for the fixed one, which
 * makes its own. The touch phase queries look at the first touch and are switched off together by
 * one lock flag; the pointer position and the test for a pointer over the UI don't consult that
 * flag.
 */
#include "framework/utils/SmallUtils.hpp"

#include <stdexcept>

#include "engine/core/Random.hpp"
#include "engine/input/Input.hpp"
#include "engine/storage/Files.hpp"
#include "engine/ui/Ui.hpp"
#include "engine/ui/events/EventDispatcher.hpp"
#include "framework/AppReleaseMode.hpp"
#include "framework/GameWorld.hpp"

namespace framework {

// ---- ColorUtils ----

engine::Color ColorUtils::HexToColor(std::string_view hex, float alpha) {
  // Digits after the sixth are ignored, so text with alpha digits is accepted too, but the opacity
  // comes from the parameter.
  const std::optional<engine::Color> color = engine::Color::FromHex(hex.substr(0, 6));
  if (!color) throw std::invalid_argument("'" + std::string(hex) + "' is no colour");
  return color->WithAlpha(alpha);
}

engine::Color ColorUtils::HexToColorTransparent(std::string_view hex) {
  const std::optional<engine::Color> color = engine::Color::FromHex(hex.substr(0, 8));
  // The length needs its own test, because six digits alone also make a colour and would pass here
  // without an alpha.
  if (!color || hex.size() < 8) throw std::invalid_argument("'" + std::string(hex) + "' is no colour with alpha");
  return *color;
}

std::string ColorUtils::ColorToHex(const engine::Color& color) {
  const std::string text = color.ToHex();
  // Opaque alpha is added to six digits; without it HexToColorTransparent would reject the text.
  return text.size() == 6 ? text + "FF" : text;
}

// ---- RandomUtils ----

int RandomUtils::RandomInt(int min, int max) {
  return GameWorld().random.Range(min, max);
}
int RandomUtils::RandomInt0or1() {
  // The upper bound is exclusive, so 2 gives 0 or 1.
  return RandomInt(0, 2);
}
bool RandomUtils::RandomBool() {
  return RandomInt0or1() == 1;
}
float RandomUtils::RandomFloat0To1() {
  return GameWorld().random.Unit();
}
float RandomUtils::RandomFloat(float min, float max) {
  return GameWorld().random.Range(min, max);
}
int RandomUtils::FixedRandomInt(int min, int max, int randomSeed) {
  return engine::Random(static_cast<uint64_t>(randomSeed)).Range(min, max);
}

// ---- TextureUtils ----

engine::Asset<engine::Picture> TextureUtils::CreateTexture2DFromBytes(std::string_view bytes) {
  // The report stays local: the caller gets the decoded asset but not what the decoder noted.
  engine::Report report{"picture", {}};
  return engine::Picture::Decode(bytes, report);
}

std::filesystem::path TextureUtils::SaveTexture2DToPersistentDataPath(const engine::Picture& picture,
                                                                      const std::string& fileName) {
  const std::filesystem::path file = AppConst::DataFolder / fileName;
  engine::WriteFile(file, picture.ToPng());
  return file;
}

bool TextureUtils::CheckImageByteValid(std::string_view bytes) {
  // JPEG data opens with FF D8 and closes with FF D9; PNG data closes with the checksum of its end
  // chunk. Data that broke off early lacks the closing bytes and fails. The minimum size keeps the
  // opening and closing bytes from overlapping.
  return bytes.size() >= 5 && ((bytes.starts_with("\xff\xd8") && bytes.ends_with("\xff\xd9")) ||
                               (bytes.starts_with("\x89P") && bytes.ends_with("\x60\x82")));
}

bool TextureUtils::CheckImageFileValid(const std::filesystem::path& file) {
  // A file that can't be read counts as empty, so it fails the size test and gives false.
  return CheckImageByteValid(engine::ReadFile(file).value_or(""));
}

// ---- CustomInputUtils ----

static bool lockInput = false;

// The result points into the input's list of touches, so use it at once and don't keep it.
static const engine::Touch* FirstTouch() {
  const auto& touches = GameWorld().Get<engine::Input>().Touches();
  return touches.empty() ? nullptr : &touches.front();
}
static bool IsFirstTouch(engine::TouchPhase phase) {
  // The lock is applied here, once for the down, move, hold and up queries. While locked they act
  // as if there were no touch.
  const engine::Touch* touch = lockInput ? nullptr : FirstTouch();
  return touch && touch->phase == phase;
}

void CustomInputUtils::EnableInput() {
  lockInput = false;
}
void CustomInputUtils::DisableInput() {
  lockInput = true;
}
bool CustomInputUtils::IsMouseDown() {
  return IsFirstTouch(engine::TouchPhase::Began);
}
bool CustomInputUtils::IsMouseOnAndMoved() {
  return IsFirstTouch(engine::TouchPhase::Moved);
}
bool CustomInputUtils::IsMouseOn() {
  // Covers a finger that moves or rests. Landing and lifting have phases of their own and don't
  // count as on.
  return IsMouseOnAndMoved() || IsFirstTouch(engine::TouchPhase::Stationary);
}
bool CustomInputUtils::IsMouseUp() {
  return IsFirstTouch(engine::TouchPhase::Ended);
}

engine::Vec3 CustomInputUtils::GetMouseScreenPosition() {
  const engine::Touch* touch = FirstTouch();
  // With no finger down the mouse stands in, so this gives a position even when there is no touch.
  const engine::Vec2 at = touch ? touch->position : GameWorld().Get<engine::Input>().MousePosition();
  return {at.x, at.y, 0};
}

engine::Vec3 CustomInputUtils::GetMouseWorldPosition(const engine::Camera& camera) {
  return camera.ToWorld(GetMouseScreenPosition());
}

bool CustomInputUtils::IsPointerOverUI() {
  const engine::EventDispatcher* dispatcher = GameWorld().Get<engine::Ui>().Dispatcher();
  if (!dispatcher) return false;
  const engine::Input& input = GameWorld().Get<engine::Input>();
  // Any finger over the UI is enough, not just the first. The mouse counts only with no touches
  // present and its left button held, so mere hovering gives false.
  for (const engine::Touch& touch : input.Touches())
    if (dispatcher->IsOver(touch.pointer)) return true;
  return input.Touches().empty() && input.IsHeld(engine::Key::MouseLeft) &&
         dispatcher->IsOver(engine::InputEvent::kMouse);
}

}  // namespace framework
