#include "gameplay/base/player/PlayerDataModel.hpp"

#include <algorithm>
#include <cctype>

#include "framework/tables/ConfigTables.hpp"
#include "tables/Rules.hpp"

namespace gameplay {

namespace {

/// Drops settings that throw the car off the road or crash the simulation. All floats of a car are adjustments.
void CorrectAdjustments(records::VehicleInfo& car) {
  const google::protobuf::Reflection& fields = *car.GetReflection();
  const google::protobuf::Descriptor& type = *car.GetDescriptor();
  for (int i = 0; i < type.field_count(); ++i) {
    const google::protobuf::FieldDescriptor* field = type.field(i);
    if (field->cpp_type() == google::protobuf::FieldDescriptor::CPPTYPE_FLOAT &&
        !tables::IsAdjustment(fields.GetFloat(car, field)))
      fields.ClearField(&car, field);
  }
}

/// A long text, or one with rich text tags, could need gigabytes as a texture. Small letters do no harm.
bool CanBeShownOnCars(const std::string& plate) {
  const auto isLetterOrDigit = [](unsigned char character) { return std::isalnum(character) != 0; };
  return plate.size() <= tables::kMaxPlateLength && std::ranges::all_of(plate, isLetterOrDigit);
}

}  // namespace

bool PlayerDataModel::HasKnownCar(const records::PlayerData& data) {
  return std::ranges::any_of(data.playervehicledata().ownedvehicleinfomap().infomap(), [](const auto& car) {
    return framework::VehicleConfigModel::Instance().GetConfigByID(car.key()) != nullptr;
  });
}

void PlayerDataModel::SetPlayerData(records::PlayerData data) {
  records::PlayerVehicleData& vehicles = *data.mutable_playervehicledata();
  if (data_ && !HasKnownCar(data)) vehicles = data_->playervehicledata();
  for (auto& car : *vehicles.mutable_ownedvehicleinfomap()->mutable_infomap()) CorrectAdjustments(*car.mutable_value());
  if (!CanBeShownOnCars(vehicles.inusinglicenseplate())) vehicles.clear_inusinglicenseplate();
  data_ = std::move(data);
}

std::string PlayerDataModel::GetUIDDisplay(uint64_t userID) {
  constexpr size_t kMinDigits = 4;
  const std::string digits = std::to_string(userID);
  return std::string(kMinDigits - std::min(digits.size(), kMinDigits), '0') + digits;
}

const records::PlayerData& CurrentPlayer() {
  const records::PlayerData* player = PlayerDataModel::Instance().Data();
  return player ? *player : records::PlayerData::default_instance();
}

}  // namespace gameplay
