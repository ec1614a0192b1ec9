#pragma once
#include <cstdint>
#include <string>

#include "framework/bus/MessageParams.hpp"

namespace gameplay {

/// What the game needs of a rewarded-video SDK. It holds at most one loaded ad, and calls back on the main thread.
class RewardedAdService {
 public:
  struct ShowEvents {
    framework::Callback opened;
    framework::Callback failed;
    framework::Callback clicked;
    framework::Callback closed;
    framework::Callback rewarded;  ///< before `closed`, unless the video was cut short
    framework::Callback impression = {};
    std::function<void(int64_t micros, const std::string& currency)> paid = {};  ///< what the ad has earned
  };

  virtual ~RewardedAdService() = default;
  virtual void Initialize(framework::Callback onDone) = 0;
  virtual void Load(const std::string& adUnitID,
                    std::function<void(const std::string& error)> onDone) = 0;  ///< no error: loaded
  virtual bool CanShow() const = 0;
  virtual void Show(ShowEvents events) = 0;
};

}  // namespace gameplay
