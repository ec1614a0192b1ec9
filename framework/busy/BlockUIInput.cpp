/*
 * Counts overlapping requests to block input and turns the count into open and hide messages for
 * the overlay panel. A timed block releases itself through EnableUIInput.
 */
#include "framework/busy/BlockUIInput.hpp"

#include "framework/bus/MessageCenter.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

void BlockUIInputManager::DisableUIInput(Callback clickCallBack) {
  clickCallBack_ = std::move(clickCallBack);
  ++callCount_;
  LogUtils::Info("CallCount: ", callCount_);
  if (callCount_ >= 0) Send(PanelMessageID::BlockUIInputPanel_Open);
}

void BlockUIInputManager::DisableUIInputWithDuration(float seconds, Callback finish) {
  ++callCount_;
  LogUtils::Info("CallCount: ", callCount_);
  if (callCount_ < 0) return;
  Send(PanelMessageID::BlockUIInputPanel_Open);
  // The block is released before finish runs, so finish can start a new block without this one
  // ending it.
  GameWorld().Get<engine::Tweens>().Call(seconds, [this, finish = std::move(finish)] {
    EnableUIInput();
    if (finish) finish();
  });
}

void BlockUIInputManager::EnableUIInput() {
  --callCount_;
  LogUtils::Info("CallCount: ", callCount_);
  if (callCount_ <= 0) Send(PanelMessageID::BlockUIInputPanel_Hide);
}

void BlockUIInputManager::ExecuteClickCallback() {
  // Emptied before the call, so a click callback runs once and may register its successor.
  if (const Callback callback = std::exchange(clickCallBack_, {})) callback();
}

}  // namespace framework
