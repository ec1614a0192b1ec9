#pragma once
#include <chrono>

#include "engine/ui/elements/Text.hpp"
#include "gameplay/developer/debug_overlay/DebugOverlay.hpp"

namespace gameplay {

/// A label that is refreshed when it appears, and then at intervals of real time.
class PerformanceMeter : public DebugOverlay {
 public:
  void Enable() override;

 protected:
  void CreateLabel(const std::string& templateName);
  void CountFrame(float interval);
  virtual void Refresh(int frames, float seconds) = 0;  ///< since the last refresh; both 0 at the first

  engine::Ref<engine::Text> label_;

 private:
  int frames_ = 0;
  float seconds_ = 0;
};

class RuntimeHUDFPS : public PerformanceMeter {
 public:
  FIELDS(RuntimeHUDFPS)
  FIELD(bool, updateColor, true);
  FIELD(bool, allowDrag, true);
  FIELD(float, frequency, 0.5f);  ///< s between readings
  FIELD(int, nbDecimal, 1);
  void Wake() override;
  void Frame() override { CountFrame(frequency); }
  static engine::Color ColorOf(float frameRate);

 private:
  void Refresh(int frames, float seconds) override;
};

class RuntimeHUDMemory : public PerformanceMeter {
 public:
  FIELDS(RuntimeHUDMemory)
  FIELD(float, updateInterval, 0.5f);  ///< s
  FIELD(bool, precise, true);          ///< false: whole megabytes
  FIELD(bool, total, true);            ///< shows the resident size
  FIELD(bool, allocated, true);        ///< shows the allocator's bytes in use
  void Wake() override { CreateLabel("Memory"); }
  void Frame() override { CountFrame(updateInterval); }

 private:
  void Refresh(int frames, float seconds) override;
};

/// The whole system's processor load. It runs only where a scene contains it.
class RuntimeHUDCPU : public PerformanceMeter {
 public:
  FIELDS(RuntimeHUDCPU)
  FIELD(float, updateInterval, 1);  ///< s
  void Wake() override { CreateLabel("Processor"); }
  void Frame() override { CountFrame(updateInterval); }

 private:
  void Refresh(int frames, float seconds) override;

  double lastBusySeconds_ = 0;
  std::chrono::steady_clock::time_point lastSampleTime_;  ///< a headless game's own time runs faster
};

}  // namespace gameplay
