#pragma once
#include <map>
#include <vector>

#include "framework/bus/MessageCenter.hpp"
#include "framework/registry/Feature.hpp"
#include "records/Tables.pb.h"

namespace gameplay {

/// The daily check-in: the rows of its two reward series, today's state, and the action itself. Days are UTC days.
class CheckInModel : public framework::ModelSingleton<CheckInModel> {
 public:
  using Rows = std::vector<const records::CheckInConfig*>;

  void OnConfigLoaded() override;

  bool HasTodayCheckedIn() const;
  int TodaysCheckInDays() const;  ///< today's day of the streak, from 1, whether or not it has been collected
  int TotalCheckInDays() const;
  Rows GetContinuousCheckInConfigList(int groupID) const;
  Rows GetTotalCheckInConfigList(int groupID) const;

  /// The callback runs after the rewards, or the error, have been shown.
  void CheckIn(framework::Callback finishCallback);
  void OnCheckInSuccess();
  void OnCheckInFailed() { ExecuteFinishCallback(); }
  void ExecuteFinishCallback();

 private:
  std::map<int, Rows> groupContinuousCheckInConfigListDic_;
  std::map<int, Rows> groupTotalCheckInConfigListDic_;
  framework::Callback finishCallback_;
};

}  // namespace gameplay
