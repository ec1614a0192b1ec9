/*
 * Pushes vehicle data to a guest in the game and checks what the client keeps: car settings out of
 * range and unfit licence plates are dropped, and data without a known car leaves the previous
 * cars in place. Each case is sent twice, as vehicles alone and within a whole player record, and
 * must end the same both times.
 */
#include "gameplay/base/player/PlayerDataModel.hpp"

#include <google/protobuf/text_format.h>

#include "gameplay/social/friends/FriendProxy.hpp"
#include "gameplay/testing/OnlineGame.hpp"
#include "records/Json.hpp"

namespace gameplay {
namespace {

class PlayerRecord : public OnlineGame {
 protected:
  // Bad data must be corrected quietly, so whatever has gathered in errors fails the test.
  void TearDown() override { EXPECT_THAT(errors, testing::IsEmpty()); }

  void Push(protocol::CommandID command, const google::protobuf::Message& push) {
    relay->Push(command, push.SerializeAsString());
    GameStateProxy::Instance().SyncGameState(records::OnlineIdle);  // its answer comes after the push
    Settle();
  }
};

// 1001 stands for a car that the tables know; the last case below uses 7 as one that they don't.
std::string Car(const std::string& fields) {
  return "OwnedVehicleInfoMap { InfoMap { key: 1001 value { " + fields + " } } }";
}

records::PlayerVehicleData Vehicles(const std::string& text) {
  records::PlayerVehicleData vehicles;
  // Without this check, a misspelt field in a case would show up only as a puzzling difference
  // between records.
  EXPECT_TRUE(google::protobuf::TextFormat::ParseFromString(text, &vehicles)) << text;
  return vehicles;
}

TEST_F(PlayerRecord, KeepsOnlyCarsThatCanBeDriven) {
  const std::string plain = Car("");
  // The order matters: the last two cases bring no known car and expect the plate 'Fast1' that the
  // case before them stored. Among the settings, -0.5 is kept while -0.51, nan and -inf are
  // cleared, and the integer field stays untouched. 'ABCDEFGHI' fails by its length alone,
  // '<size=9>' by its characters.
  const struct {
    std::string pushed;
    std::string kept;
  } cases[] = {{Car("FrontWheelScale: 987654 RearWheelScale: -0.5"), Car("RearWheelScale: -0.5")},
               {Car("FrontSpringDistance: 0.5 RearSpringDistance: -0.51"), Car("FrontSpringDistance: 0.5")},
               {Car("FrontCamberStartAngle: nan RearCamberStartAngle: -inf InUsingNOSUpgradeID: 100141"),
                Car("InUsingNOSUpgradeID: 100141")},
               {plain + "InUsingLicensePlate: '<size=9999>AAA'", plain},
               {plain + "InUsingLicensePlate: 'ABCDEFGHI'", plain},
               {plain + "InUsingLicensePlate: '<size=9>'", plain},
               {plain + "InUsingLicensePlate: 'Fast1'", plain + "InUsingLicensePlate: 'Fast1'"},
               {"", plain + "InUsingLicensePlate: 'Fast1'"},
               {"OwnedVehicleInfoMap { InfoMap { key: 7 } }", plain + "InUsingLicensePlate: 'Fast1'"}};
  EnterAsGuest();
  for (const auto& [pushed, kept] : cases) {
    protocol::SyncVehicleData_Server2Client part;
    *part.mutable_latestvehicledata() = Vehicles(pushed);
    Push(protocol::ESyncVehicleData_Server2Client, part);
    // Compared as JSON, because protobuf messages have no operator==.
    EXPECT_EQ(records::ToJson(CurrentPlayer().playervehicledata()), records::ToJson(Vehicles(kept))) << pushed;

    // The same vehicles again inside a whole record, as the result must not depend on the way they
    // arrive.
    protocol::FetchPlayerData_Server2Client whole;
    *whole.mutable_playerdata()->mutable_playervehicledata() = Vehicles(pushed);
    Push(protocol::EFetchPlayerData_Server2Client, whole);
    EXPECT_EQ(records::ToJson(CurrentPlayer().playervehicledata()), records::ToJson(Vehicles(kept))) << pushed;
  }
}

}  // namespace
}  // namespace gameplay
