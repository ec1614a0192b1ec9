/*
 * Measures frame rate, memory and processor load and writes them to labels made from overlay
 * templates. A meter's Wake creates its label, its Frame calls CountFrame, and CountFrame calls
 * the subclass's Refresh once enough real time has added up. Enable restarts the counts and
 * refreshes with zeros, which tells Refresh that there is no measured period yet.
 */
#include "gameplay/developer/debug_overlay/PerformanceMeters.hpp"

#include <algorithm>
#include <thread>

#include "engine/core/ResourceUsage.hpp"
#include "engine/core/Text.hpp"
#include "engine/objects/World.hpp"

namespace gameplay {

namespace {

std::string Megabytes(int64_t bytes, bool precise) {
  constexpr int64_t kMegabyte = 1 << 20;
  // 1,572,864 bytes read "1.50 mb" if precise; otherwise the integer division drops the fraction
  // and gives "1 mb".
  return (precise ? engine::FormatFixed(static_cast<double>(bytes) / kMegabyte, 2)
                  : std::to_string(bytes / kMegabyte)) +
         " mb";
}

}  // namespace

void PerformanceMeter::CreateLabel(const std::string& templateName) {
  label_ = CreateView(templateName).Find<engine::Text>(engine::Search::Children, true);
}

void PerformanceMeter::Enable() {
  DebugOverlay::Enable();
  frames_ = 0;
  seconds_ = 0;
  // The label is missing until CreateLabel has run, and Refresh dereferences it unchecked.
  if (label_) Refresh(0, 0);
}

void PerformanceMeter::CountFrame(float interval) {
  ++frames_;
  seconds_ += GetWorld().RealDelta();
  // Both counts restart at 0, so time beyond the interval isn't carried over but is part of the
  // average just shown.
  if (label_ && seconds_ >= interval) Refresh(std::exchange(frames_, 0), std::exchange(seconds_, 0));
}

void RuntimeHUDFPS::Wake() {
  CreateLabel("FrameRate");
  // DragToMove moves the object it is on, so it goes on the parent and the label moves along.
  if (allowDrag) label_->GetObject().Parent()->Add<DragToMove>();
}

engine::Color RuntimeHUDFPS::ColorOf(float frameRate) {
  constexpr float kSmoothRate = 30;
  constexpr float kStalledRate = 10;
  constexpr engine::Color kGreen{0, 1, 0, 1};
  constexpr engine::Color kRed{1, 0, 0, 1};
  constexpr engine::Color kYellow{1, 0.92156863f, 0.015686275f, 1};
  // Both bounds count towards the outer colours: 30 is green, 20 is red and 10 is yellow.
  if (frameRate >= kSmoothRate) return kGreen;
  return frameRate > kStalledRate ? kRed : kYellow;
}

void RuntimeHUDFPS::Refresh(int frames, float seconds) {
  constexpr int kMaxDecimals = 10;
  // The refresh from Enable passes 0 seconds, which must not become a divisor.
  const float rate = seconds > 0 ? static_cast<float>(frames) / seconds : 0;
  label_->text = engine::FormatFixed(rate, std::clamp(nbDecimal, 0, kMaxDecimals)) + " FPS";
  if (updateColor) label_->color = ColorOf(rate);
}

void RuntimeHUDMemory::Refresh(int, float) {
  std::string text;
  if (total) text += "Memory Total: " + Megabytes(engine::ResourceUsage::ResidentBytes(), precise);
  if (total && allocated) text += '\n';
  if (allocated) text += "Memory Allocated: " + Megabytes(engine::ResourceUsage::AllocatedBytes(), precise);
  label_->text = text;
}

void RuntimeHUDCPU::Refresh(int frames, float) {
  constexpr unsigned kThreadsPerCore = 2;
  // hardware_concurrency may return 0 if the count is unknown; the lower bound of 1 keeps the
  // division below valid. 8 threads count as 4 cores.
  const unsigned coreCount = std::max(1u, std::thread::hardware_concurrency() / kThreadsPerCore);
  const auto now = std::chrono::steady_clock::now();
  const double busySeconds = engine::ResourceUsage::BusyCpuSeconds();
  const std::chrono::duration<double> elapsed = now - lastSampleTime_;
  // With 0 frames the last sample is missing or dates from before the meter was disabled, so this
  // call shows 0 and just stores a new base.
  const bool hasBase = frames > 0 && elapsed.count() > 0;
  // 2 busy seconds within 1 s on 4 cores give 50%.
  const double percent = hasBase ? (busySeconds - lastBusySeconds_) * 100 / elapsed.count() / coreCount : 0;
  label_->text = engine::FormatFixed(percent, 1) + "% CPU";
  lastBusySeconds_ = busySeconds;
  lastSampleTime_ = now;
}

}  // namespace gameplay
