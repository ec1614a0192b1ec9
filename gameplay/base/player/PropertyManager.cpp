#include "gameplay/base/player/PropertyManager.hpp"

#include "framework/bus/MessageIds.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"

namespace gameplay {

using framework::GamePlayMessageID;

int64_t PropertyManager::GetLatestPropertyAmount(PropertyType type) const {
  const records::BasicData& amounts = CurrentPlayer().basicdata();
  switch (type) {
    case records::Cash: return amounts.cash();
    case records::Coin: return amounts.coin();
    case records::Experience: return amounts.experience();
    case records::Heat: return amounts.heat();
    case records::Spin: return amounts.spin();
    case records::SuperSpin: return amounts.superspin();
    case records::WheelSpin: return amounts.wheelspin();
    case records::VehicleTuningToken: return amounts.vehicletuningtoken();
    default: return 0;
  }
}

void PropertyManager::SetCurrentProperty(PropertyType type, int64_t value) {
  framework::Send(GamePlayMessageID::SetCurrentProperty, type, value);
}

void PropertyManager::SetPreviousProperty(PropertyType type, int64_t value) {
  framework::Send(GamePlayMessageID::SetPreviousProperty, type, value);
}

void PropertyManager::RefreshProperty(PropertyType type) {
  framework::Send(GamePlayMessageID::RefreshProperty, type);
}

void PropertyManager::RefreshPropertyWithAnimation(PropertyType type) {
  framework::Send(GamePlayMessageID::RefreshPropertyWithAnimation, type);
}

void PropertyManager::RefreshAllProperty(bool withAnimation) {
  for (const PropertyType type : kAllTypes) {
    if (withAnimation)
      RefreshPropertyWithAnimation(type);
    else
      RefreshProperty(type);
  }
}

void PropertyManager::ShowRecordedAmounts() {
  for (const PropertyType type : kAllTypes) SetCurrentProperty(type, GetLatestPropertyAmount(type));
  RefreshAllProperty(false);
}

}  // namespace gameplay
