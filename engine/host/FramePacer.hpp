#pragma once
#include <chrono>

#include "engine/objects/World.hpp"
#include "engine/render/Display.hpp"
#include "engine/render/SceneSignature.hpp"

namespace engine {

/// Saves power: doesn't draw a frame that would look like the one on the screen, and slows the main loop down while
/// nothing changes or the game is in the background. It must come before the systems that draw.
///
/// A frame counts as unchanged if the scene's signature and the UI's triangles are the same. In the background, a scene
/// isn't drawn at all and a changing menu once a second.
class FramePacer : public System {
 public:
  FramePacer(World& world, Display& display) : world_(world), display_(display) {}

  /// Lets the next frame be skipped. Without this call, as in scripts and tests, every frame is left alone.
  void AllowSkipping() { maySkip_ = true; }
  void Invalidate();  ///< the window's content is lost or has a new size
  void SetFocused(bool focused);

  bool HasSkipped() const { return hasSkipped_; }  ///< the latest frame
  /// The least time between two frames; zero while something moves.
  std::chrono::duration<float> RestingInterval() const;

  void PrepareDraw() override;

 private:
  bool NeedsDrawing();

  World& world_;
  Display& display_;
  SceneSignature scene_;
  size_t drawnUiHash_ = 0;
  double sceneChangeTime_ = -1;
  double sceneMotionTime_ = -1;  ///< of the latest change that closely followed another
  double drawnTime_ = 0;
  double changeTime_ = 0;
  int forcedFrames_ = 0;
  bool isFocused_ = true;
  bool maySkip_ = false;
  bool hasSkipped_ = false;
};

}  // namespace engine
