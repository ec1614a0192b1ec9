#pragma once
#include "framework/Singleton.hpp"
#include "records/PBData.pb.h"

namespace gameplay {

/// Reads the player's currencies ("properties") by type and drives the currency bar through bus messages, whose
/// arguments are the PropertyType and, for the setters, an int64_t. It keeps no amounts of its own.
class PropertyManager : public framework::ManagerSingleton<PropertyManager> {
 public:
  using PropertyType = records::PropertyType;
  static constexpr PropertyType kAllTypes[] = {records::None,       records::Cash,      records::Coin,
                                               records::Experience, records::Heat,      records::Spin,
                                               records::SuperSpin,  records::WheelSpin, records::VehicleTuningToken};

  int64_t GetLatestPropertyAmount(PropertyType type) const;
  bool IsPropertyItem(int itemID) const { return records::PropertyType_IsValid(itemID); }

  void SetCurrentProperty(PropertyType type, int64_t value);  ///< the bar's target value; doesn't redraw
  void RefreshProperty(PropertyType type);
  void RefreshPropertyWithAnimation(PropertyType type);
  void RefreshAllProperty(bool withAnimation);
  void ShowRecordedAmounts();  ///< after the whole record was replaced

  // The game doesn't use this yet.
  void SetPreviousProperty(PropertyType type, int64_t value);  ///< where the bar counts from; doesn't redraw
};

}  // namespace gameplay
