#include "engine/ui/Ui.hpp"

#include <algorithm>
#include <cmath>

#include "engine/input/Input.hpp"
#include "engine/render/Display.hpp"
#include "engine/ui/UiRenderer.hpp"
#include "engine/ui/controls/Button.hpp"
#include "engine/ui/controls/Dropdown.hpp"
#include "engine/ui/controls/InputField.hpp"
#include "engine/ui/controls/LoopScrollRect.hpp"
#include "engine/ui/controls/Slider.hpp"
#include "engine/ui/controls/Toggle.hpp"
#include "engine/ui/elements/Arc.hpp"
#include "engine/ui/elements/CanvasGroup.hpp"
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/LayoutElement.hpp"
#include "engine/ui/elements/LayoutGroup.hpp"
#include "engine/ui/elements/MeshImage.hpp"
#include "engine/ui/elements/ModelView.hpp"
#include "engine/ui/elements/Polyline.hpp"
#include "engine/ui/elements/RawImage.hpp"
#include "engine/ui/elements/SceneText.hpp"
#include "engine/ui/elements/Screen.hpp"
#include "engine/ui/elements/StartBox.hpp"
#include "engine/ui/elements/Text.hpp"
#include "engine/ui/events/EventDispatcher.hpp"
#include "engine/ui/events/HitArea.hpp"

namespace engine {

Ui::Ui(World& world, Display* display) : world_(world), display_(display) {
  world.Provide(canvases_);
  world.Provide(dispatchers_);
}
Ui::~Ui() = default;

void Ui::RegisterComponents(ComponentTypes& types) {
  types.Add<Element, Canvas, EventDispatcher>();
  types.Add<CanvasGroup, LayoutElement, HorizontalLayoutGroup, VerticalLayoutGroup, GridLayoutGroup, HitArea>();
  types.Add<Image, RawImage, ModelView, MeshImage, Polyline, Arc, Text, StartBox>();
  types.Add<Button, Toggle, Slider, InputField, Dropdown>();
  types.Add<ScrollView, ScrollRect, LoopHorizontalScrollRect, LoopVerticalScrollRect>();
  types.Add<SceneText>();
}

void Ui::RegisterLoaders(Resources& resources) {
  Font::RegisterLoaders(resources);
  Sprite::RegisterLoaders(resources);
}

void Ui::PrepareRenderer() {
  renderer_ = std::make_unique<UiRenderer>();
  renderer_->DrawSamples(display_->Screen());
}

void Ui::BeginFrame() {
  canvases_.DropDisabled();
  dispatchers_.DropDisabled();
  const Input* input = world_.FindService<Input>();
  EventDispatcher* dispatcher = Dispatcher();
  if (!input || !dispatcher) return;
  if (isLayoutStale_ && !input->Events().empty()) UpdateLayout();  // or pointers would hit what was there before
  dispatcher->ProcessInput(*input);
  InputField::GoToFirst(world_);
}

void Ui::Layout() {
  isLayoutStale_ = display_ && !display_->drawingEnabled;
  if (!isLayoutStale_) UpdateLayout();
}

void Ui::UpdateLayout() {
  isLayoutStale_ = false;
  for (Canvas* canvas : canvases_.BackToFront()) canvas->LayOut();
}

const UiPainter& Ui::Paint() {
  constexpr size_t kMaxGlyphPages = 8;
  glyphs_.Limit(kMaxGlyphPages);
  // A page of sprites takes 4 MB. Room for twice the screen holds all that one frame can show.
  const Vec2 screenInPages = Screen::Of(world_).size / Atlas::kPageSize;
  sprites_.Limit(1 + static_cast<size_t>(std::ceil(2 * screenInPages.x * screenInPages.y)));
  painter_.Clear();
  CanvasPainter canvasPainter(painter_, glyphs_, sprites_);
  const EventDispatcher* dispatcher = Dispatcher();
  const Input* input = world_.FindService<Input>();
  const bool isTyping = input && input->textField;  // the text field has a border of its own
  if (dispatcher && dispatcher->ShowsSelection() && !isTyping) {
    canvasPainter.focus = dispatcher->Selected();
    canvasPainter.focusColor = dispatcher->focusColor;
  }
  for (const Canvas* canvas : canvases_.BackToFront()) canvasPainter.Paint(*canvas);
  return painter_;
}

void Ui::Trim() {
  sprites_.Limit(0);
  preloaded_.clear();
}

void Ui::Preload(const std::string& sprite) {
  const auto [preloaded, isNew] = preloaded_.try_emplace(sprite);
  if (isNew) preloaded->second.loading = world_.Get<Resources>().LoadAsync<Sprite>(sprite);
}

bool Ui::IsPreloading() const {
  const bool isDrawn = display_ && display_->drawingEnabled;
  return isDrawn && std::ranges::any_of(preloaded_, [](const auto& entry) {
           const auto& [loading, sprite] = entry.second;
           return loading.valid() || (sprite && sprite->GetPicture() && !sprite->GetPicture()->HasTexture());
         });
}

/// One a frame at most.
void Ui::UploadPreloaded() {
  for (auto& [path, preloaded] : preloaded_) {
    auto& [loading, sprite] = preloaded;
    const bool isLoaded = loading.valid() && loading.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
    if (isLoaded) sprite = loading.get();
    Picture* picture = sprite ? sprite->GetPicture().get() : nullptr;
    if (!picture || picture->HasTexture()) continue;
    if (isLoaded) picture->PrepareTexture(display_->Width(), display_->Height());
    if (picture->IsPreparing()) continue;
    picture->GetTexture();
    return;
  }
}

void Ui::PrepareDraw() {
  if (!display_ || !display_->drawingEnabled) return;
  if (!renderer_) renderer_ = std::make_unique<UiRenderer>();
  if (renderer_->HasTimeForPictures()) UploadPreloaded();
  Paint();
  renderer_->Upload(glyphs_, sprites_);
}

void Ui::Draw() {
  if (display_ && display_->drawingEnabled) renderer_->Draw(painter_, display_->Screen());
}

}  // namespace engine
