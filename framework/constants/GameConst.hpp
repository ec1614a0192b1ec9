#pragma once
#include <string_view>

#include "engine/math/Color.hpp"

// Numbers and colours that several screens share.
namespace framework {

struct GameConst {
  static constexpr int LuckySpinAdCoolDown = 30, LuckySpaceAdMax = 20;
  static constexpr int LuckySpinDiamondCostArray[] = {10, 50};
  static constexpr int FreeReviveChancePerStage = 1, AdReviveChancePerStage = 2, MaxFreeReviveCountPerStage = 5;
  static constexpr int FreeRevivePurchaseID = 101, ReviveDiamondCostArray[] = {30, 50};
  static constexpr float GemsToCoinsExchangeRate = 16;
  static constexpr int GemsToCoinBonusTime = 10, GemsToCoinWarningAmout = 200;
  static constexpr int ShowRateUsStage = 5, SettlementMultipleRewardTimes = 3, CheckInWatchAdBonusTime = 2;
};

struct ColorConst {
  static constexpr engine::Color BlackTransparent{0, 0, 0, 0}, BlackHalfTransparent{0, 0, 0, 0.5f};
  static constexpr engine::Color WhiteTransparent{1, 1, 1, 0}, WhiteHalfTransparent{1, 1, 1, 0.5f};
  static constexpr engine::Color WhiteNearTransparent{1, 1, 1, 0.02f}, WhiteLittleTransparent{1, 1, 1, 0.9f};
  static constexpr engine::Color CoinTextColor{1, 0.859375f, 0.0627451f, 1};
};

/// For coloured words inside texts.
struct HexColorConst {
  static constexpr std::string_view White = "FFFFFFFF", Red = "FF0000FF", LightRed = "FF7272FF";
  static constexpr std::string_view Green = "16FF00FF", LightGreen = "8AFF7FFF";
  static constexpr std::string_view Blue = "0080FFFF", LightBlue = "00FFFFFF", DiamondPurple = "E878FF";
  static constexpr std::string_view ButtonRed = "EC2E2B", ConfirmButtonLime = "93DE63", AdsGreenBG = "2BB248";
  static constexpr std::string_view ButtonTextDarkGrey = "555555", ButtonTextLightGrey = "B0B0B0";
  static constexpr std::string_view TimeTrialEvent = "3FA4D2", ChampionshipEvent = "CD1960";
  static constexpr std::string_view AverageSpeedEvent = "4EB300", SpeedCameraEvent = "C38A00";
  static constexpr std::string_view RaceEventLocked = "FFFFFF";
  static constexpr std::string_view VehicleUpgradeIncrease = "2BB248", VehicleUpgradeDecrease = "EC2E2B";
};

}  // namespace framework
