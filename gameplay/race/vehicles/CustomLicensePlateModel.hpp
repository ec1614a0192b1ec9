#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "framework/registry/Feature.hpp"
#include "tables/Rules.hpp"

namespace gameplay {

/// The one licence plate that all the player's cars show. An edit stays, also in races, until it is saved or cancelled.
class CustomLicensePlateModel : public framework::ModelSingleton<CustomLicensePlateModel> {
 public:
  static constexpr std::string_view AvailablePlate = tables::kPlateCharacters;
  static constexpr std::string_view defaultLicensePlate = "KAVORMEX";
  static constexpr int MaxLicensePlateCharCount = tables::kMaxPlateLength;

  static std::string GetSavedLicensePlate();  ///< a short one is filled up from the default plate
  std::string GetPlayerCurrentLicensePlate() const { return edit_.value_or(GetSavedLicensePlate()); }
  char GetLicensePlateChar(int index) const { return GetPlayerCurrentLicensePlate().at(static_cast<size_t>(index)); }
  bool IsChanged() const { return GetPlayerCurrentLicensePlate() != GetSavedLicensePlate(); }

  // These wrap around, and treat a character outside the alphabet as its first.
  static char GetNextChar(char currentChar);
  static char GetLastChar(char currentChar);

  void SelectPlateItem(int index);
  void ChangeChar(int index, char newChar);
  void ResetLicensePlate();
  void SaveCurrentLicensePlate();  ///< at the price of the selected car's row

  int CurrentSelectedPlateItemIndex = 0;

 private:
  void SetEdit(std::optional<std::string> edit);

  std::optional<std::string> edit_;
};

}  // namespace gameplay
