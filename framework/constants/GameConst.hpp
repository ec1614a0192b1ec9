/*
 * Holds compile-time numbers and colours, without state or functions. Colours come in two forms:
 * float channels from 0 to 1, and hex strings for text markup. The two sets are independent, so
 * changing a colour in one leaves the other as it was.
 */
#pragma once
#include <string_view>

#include "engine/math/Color.hpp"

// Numbers and colours that several screens share.
namespace framework {

/// The game doesn't use these yet.
struct GameConst {
  static constexpr int LuckySpinAdCoolDown = 30;
  static constexpr int LuckySpaceAdMax = 20;
  static constexpr int LuckySpinDiamondCostArray[] = {10, 50};
  static constexpr int FreeReviveChancePerStage = 1;
  static constexpr int AdReviveChancePerStage = 2;
  static constexpr int MaxFreeReviveCountPerStage = 5;
  static constexpr int FreeRevivePurchaseID = 101;
  static constexpr int ReviveDiamondCostArray[] = {30, 50};
  // A float, unlike the counts around it, so multiplying an integer by it gives a float: 30 * 16
  // is 480.0f.
  static constexpr float GemsToCoinsExchangeRate = 16;
  static constexpr int GemsToCoinBonusTime = 10;
  static constexpr int GemsToCoinWarningAmout = 200;
  static constexpr int ShowRateUsStage = 5;
  static constexpr int SettlementMultipleRewardTimes = 3;
  static constexpr int CheckInWatchAdBonusTime = 2;
};

struct ColorConst {
  static constexpr engine::Color BlackTransparent{0, 0, 0, 0};
  static constexpr engine::Color WhiteHalfTransparent{1, 1, 1, 0.5f};
  // In bytes this is about 255, 219, 16: 0.859375 * 255 = 219.1 and 0.0627451 * 255 = 16.
  static constexpr engine::Color CoinTextColor{1, 0.859375f, 0.0627451f, 1};

  // The game doesn't use these yet.
  static constexpr engine::Color BlackHalfTransparent{0, 0, 0, 0.5f};
  // Invisible like BlackTransparent, but different when interpolated: halfway to opaque white this
  // one is still white, while the black one is grey.
  static constexpr engine::Color WhiteTransparent{1, 1, 1, 0};
  static constexpr engine::Color WhiteNearTransparent{1, 1, 1, 0.02f};
  static constexpr engine::Color WhiteLittleTransparent{1, 1, 1, 0.9f};
};

/// For rich-text colour tags.
struct HexColorConst {
  // Eight digits are red, green, blue and alpha; six leave the alpha out. There is no leading "#",
  // so code that needs one has to add it.
  static constexpr std::string_view LightRed = "FF7272FF";
  static constexpr std::string_view LightGreen = "8AFF7FFF";
  static constexpr std::string_view ButtonTextLightGrey = "B0B0B0";

  // The game doesn't use these yet.
  static constexpr std::string_view White = "FFFFFFFF";
  static constexpr std::string_view Red = "FF0000FF";
  static constexpr std::string_view Green = "16FF00FF";
  static constexpr std::string_view Blue = "0080FFFF";
  // Red 00, green FF, blue FF, alpha FF: an opaque cyan.
  static constexpr std::string_view LightBlue = "00FFFFFF";
  static constexpr std::string_view DiamondPurple = "E878FF";
  // ButtonSelectedSlideFillEffect::Wake spells out the same value itself, so a change here doesn't
  // reach it.
  static constexpr std::string_view ButtonRed = "EC2E2B";
  static constexpr std::string_view ConfirmButtonLime = "93DE63";
  static constexpr std::string_view AdsGreenBG = "2BB248";
  static constexpr std::string_view ButtonTextDarkGrey = "555555";
  static constexpr std::string_view TimeTrialEvent = "3FA4D2";
  static constexpr std::string_view ChampionshipEvent = "CD1960";
  static constexpr std::string_view AverageSpeedEvent = "4EB300";
  static constexpr std::string_view SpeedCameraEvent = "C38A00";
  static constexpr std::string_view RaceEventLocked = "FFFFFF";
  static constexpr std::string_view VehicleUpgradeIncrease = "2BB248";
  static constexpr std::string_view VehicleUpgradeDecrease = "EC2E2B";
};

}  // namespace framework
