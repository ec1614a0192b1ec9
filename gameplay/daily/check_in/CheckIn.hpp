/*
 * Declares the check-in screen: two kinds of cell, the panel that holds them and the module that
 * opens it. The module owns the row lists and the panel reads them through its reference, so the
 * lists have to be filled before the panel wakes. The panel passes taps back to the module and
 * keeps only the time of the next check-in for itself.
 */
#pragma once
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "framework/screens/EntityBase.hpp"
#include "framework/screens/PanelModule.hpp"
#include "gameplay/daily/check_in/CheckInModel.hpp"

namespace gameplay {

/// One day of the streak: claimed, collectable today, or still to come.
class CheckInDayItem : public framework::EntityBase {
 public:
  // Call once per new cell; it sets the texts, the state and the rewards together.
  void Init(const records::CheckInConfig& row);

 private:
  // Faded once the day is claimed; the claimed mark lies outside it and keeps its full opacity.
  Bound<engine::Element> normal{this, "Root_Transform/Normal_Transform"};
  Bound<engine::Text> dayText{this, "Root_Transform/Normal_Transform/TopDisplay/Day_Text"};
  Bound<engine::Object> rewardRoot{this, "Root_Transform/Normal_Transform/MiddleDisplay/RewardItemRoot_Transform"};
  Bound<engine::Object> available{this, "Root_Transform/Available_Transform"};
  Bound<engine::Object> claimed{this, "Root_Transform/Claimed_Transform"};
};

/// A milestone of the total series, standing on the progress bar.
class CheckInProgressItem : public framework::EntityBase {
 public:
  void Init(const records::CheckInConfig& row);

 private:
  Bound<engine::Text> dayText{this, "Day_Text"};
  Bound<engine::Element> rewardRoot{this, "RewardItemRoot_Transform"};
  Bound<engine::Object> claimed{this, "Claimed_Transform"};
};

// Declared early because the panel refers to the module, while the module's base class takes the
// panel as a template argument.
class CheckInModule;

class CheckInPanel : public framework::PanelBase {
 public:
  explicit CheckInPanel(CheckInModule& module);
  void Awake() override;
  void UpdatePerSecond() override;

 private:
  void CreateCells();
  void RefreshTimer();
  void RefreshProgress();

  // The same module that the base class gets, kept under its own type to reach the lists and
  // OnTapToCollectClick.
  CheckInModule& module_;
  int64_t nextCheckInTime_ = 0;  ///< 0 while today's check-in is open

  Bound<engine::Object> normalDays{this, "BottomWindow/NormalDayRoot_Transform"};
  // Parent of the day 7 cell; the other days go under normalDays.
  Bound<engine::Object> specialDay{this, "BottomWindow/SpecialDayRoot_Transform"};
  Bound<engine::Button> collectButton{this, "BottomWindow/TapToCollect_Button"};
  // A second, larger target for the same action, shown and hidden together with collectButton.
  Bound<engine::Button> fullScreenButton{this, "BottomWindow/FullScreenTapToCollect_Button"};
  Bound<engine::Object> timer{this, "BottomWindow/NextRewardTimer_Transform"};
  Bound<engine::Text> timerText{this, "BottomWindow/NextRewardTimer_Transform/Timer_Text"};
  Bound<engine::Text> totalText{this, "TopWindow/ProgressRoot_Transform/Total_Text"};
  Bound<engine::Image> progressFill{this, "TopWindow/ProgressRoot_Transform/ProgressFill_Image"};
  Bound<engine::Object> milestones{this, "TopWindow/ProgressRoot_Transform/ProgressReward_GridLayoutGroup"};
};

/// Opens the screen only after the server has said which reward groups apply today.
class CheckInModule : public framework::PanelModule<CheckInPanel, CheckInModule> {
 public:
  // Once today's reward is collected, the popup queue has no reason to show the screen again.
  bool CanOpenInPopupQueue() override { return !CheckInModel::Instance().HasTodayCheckedIn(); }
  void OpenPanel(const framework::MessageParams& parameters) override;
  void ClosePanel(const framework::MessageParams& parameters) override;
  void OnTapToCollectClick();

  // Pointers to rows that the module does not own, chosen again at each opening by the group IDs
  // in the player's record.
  CheckInModel::Rows ContinuousCheckInConfigList;
  CheckInModel::Rows TotalCheckInConfigList;

 private:
  void InitCheckInConfigList();

  bool isOpening_ = false;  ///< waiting for the groups; a close cancels the opening
};

}  // namespace gameplay
