#include <gmock/gmock.h>

#include "server/testing/TestServer.hpp"

namespace server {
namespace {

using namespace protocol;

TEST(Login, BringsTheWholeRecord) {
  TestServer server;
  TestClient client(server.Port());
  ASSERT_TRUE(client.Play());
  const records::PlayerData& player = client.player;
  EXPECT_EQ(player.id(), 1u);
  const google::protobuf::Descriptor& type = *player.GetDescriptor();
  for (int i = 0; i < type.field_count(); ++i)
    EXPECT_TRUE(player.GetReflection()->HasField(player, type.field(i))) << type.field(i)->name();
  EXPECT_EQ(player.basicdata().nickname(), "Player0001");
  EXPECT_EQ(player.basicdata().cash(), server.settings.startCash);
  EXPECT_EQ(player.basicdata().registertimestamp(), TestServer::kStart / 1000);
  EXPECT_EQ(player.playervehicledata().ownedvehicleinfomap().infomap(0).key(), 1001);
  EXPECT_EQ(player.checkindata().continuouscheckingroupid(), 1);
  EXPECT_EQ(player.checkindata().totalcheckingroupid(), 1);
}

}  // namespace
}  // namespace server
