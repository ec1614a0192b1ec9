/*
 * Turns focus changes into a resume or pause message. Losing focus also saves the preferences once
 * Send has returned, and quitting saves them without sending a message.
 */
#include "framework/scenes/SleepWakeupManager.hpp"

#include "framework/bus/MessageCenter.hpp"
#include "framework/bus/MessageIds.hpp"
#include "framework/preferences/PreferencesManager.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

void SleepWakeupManager::Focus(bool focused) {
  LogUtils::Info();
  Send(focused ? CoreMessageID::ApplicationResume : CoreMessageID::ApplicationPause);
  if (!focused) PreferencesManager::Instance().ApplicationQuitSaveData();
}

void SleepWakeupManager::Quit() {
  PreferencesManager::Instance().ApplicationQuitSaveData();
}

}  // namespace framework
