#pragma once
#include "vehicle_sim/common/RaceGame.hpp"
#include "vehicle_view/sound/VehicleSounds.hpp"

namespace vehicle_view {

/// Records the played clips and counts the player's collisions.
struct Recorder : VehicleAudio, RaceGame {
  struct Voice : VehicleVoice {
    void SetVolume(float) override {}
    void SetPitch(float) override {}
    bool IsPlaying() const override { return true; }
    void Restart() override {}
  };
  std::unique_ptr<VehicleVoice> Play(const VoiceRequest& request, Object&) override {
    heard.push_back(request.clip);
    return std::make_unique<Voice>();
  }
  float ClipLength(const std::string&) const override { return 1; }
  void AddReverbZone(Object&, int) override {}
  void OnPlayerCollision() override { ++collisions; }

  std::vector<std::string> heard;
  int collisions = 0;
};

}  // namespace vehicle_view
