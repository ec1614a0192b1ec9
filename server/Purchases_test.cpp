/*
 * Plays purchases, videos, upgrades and customisation through a test client and compares the
 * balances, bag, achievements and reward pushes that it sees. The expected amounts are running
 * totals: each step builds on those before it, so inserting or moving a purchase changes the
 * numbers after it. The server's clock is moved by hand, both to pass the minimum time between
 * videos and to reach the next day.
 */
#include "server/testing/Play.hpp"

namespace server {
namespace {

using records::AchievementType;
using Kind = records::ConsumeModuleType;

struct PurchasesTest : PlayTest {
  // Both purchase requests have the same two fields, so one template fills either.
  template <class Request>
  static Request Pay(Kind kind, int id) {
    Request request;
    request.set_consumemoduletype(static_cast<int>(kind));
    request.set_associatedconfigid(id);
    return request;
  }
  void Buy(Kind kind, int id) { Succeeds<ConsumeItem_Server2Client>(Pay<ConsumeItem_Client2Server>(kind, id)); }
  // A lack of currency has a result code of its own; other refusals give the general error.
  void CantBuy(Kind kind, int id, records::CommandResult result = records::Error) {
    Rejected<ConsumeItem_Server2Client>(Pay<ConsumeItem_Client2Server>(kind, id), result);
  }
  // Thirty seconds are well over the minimum between two videos, so the rate limit can't
  // interfere.
  void Watch(Kind kind, int id) {
    server.clock.Advance(30);
    Succeeds<AddAdsWatchCount_Server2Client>(Pay<AddAdsWatchCount_Client2Server>(kind, id));
  }
  // The clock moves here too, so that a refusal must have another cause than the rate limit.
  void CantWatch(Kind kind, int id) {
    server.clock.Advance(30);
    Rejected<AddAdsWatchCount_Server2Client>(Pay<AddAdsWatchCount_Client2Server>(kind, id));
  }
  const records::VehicleInfo& Car(int id) const {
    return records::ValueOf(client.player.playervehicledata().ownedvehicleinfomap().infomap(), id);
  }
  static VehicleUpgrade_Client2Server Install(int part) {
    VehicleUpgrade_Client2Server request;
    request.set_vehicleupgradeconfigid(part);
    return request;
  }
};

TEST_F(PurchasesTest, OffersTakeTheirPriceAndGiveTheirGoods) {
  Buy(Kind::StoreItem, 1);
  EXPECT_EQ(Cash(), 9900);
  EXPECT_EQ(client.player.basicdata().spin(), 9);
  EXPECT_EQ(Rewards()[0].reason(), records::EConsume);
  Buy(Kind::OutOfProperty, 1);
  // The player starts with 50 coins: this package takes 10 of them and gives 2000 in cash.
  EXPECT_EQ(Coin(), 40);
  EXPECT_EQ(Cash(), 11900);
  Buy(Kind::LoginGift, 1);

  CantBuy(Kind::LoginGift, 1);  // once a day
  Buy(Kind::StoreItem, 1);
  CantBuy(Kind::StoreItem, 1);  // twice a day
  // A day later the daily count starts again, so the offer just refused can be bought.
  server.clock.Advance(86400);
  Buy(Kind::StoreItem, 1);

  CantBuy(Kind::StoreItem, 2);  // for a video only
  CantBuy(Kind::StoreItem, 4);  // for an item that the bag doesn't hold
  CantBuy(Kind::StoreItem, 99);
  // Race videos and achievements can't be bought with currency, and custom work and paint have
  // requests of their own. FindOffer has no offer for these kinds, nor for a number outside the
  // enum.
  CantBuy(Kind::RaceEndAd, 1);
  CantBuy(Kind::AchievementItemAd, 1);
  CantBuy(Kind::VehicleCustom, 3001);
  CantBuy(Kind::VehiclePainting, 4002);
  CantBuy(static_cast<Kind>(77), 1);
}

TEST_F(PurchasesTest, BoxesAreOpenedAtOnce) {
  Buy(Kind::StoreItem, 3);
  const auto rewards = Rewards();
  ASSERT_EQ(rewards.size(), 2u);
  // The first push shows the box itself, the second what was in it.
  EXPECT_EQ(rewards[0].rewardinfos(0).itemid(), 201);
  EXPECT_EQ(rewards[1].reason(), records::ERandomBox);
  ASSERT_EQ(rewards[1].rewardinfos_size(), 3);
  for (const records::ItemInfo& line : rewards[1].rewardinfos()) {
    EXPECT_EQ(line.showinggroup(), 1);
    EXPECT_EQ(line.sourceitemid(), 201);
  }
  const int64_t cash = rewards[1].rewardinfos(0).amount();
  EXPECT_EQ(cash, 1000) << "a spread of 90 is cut to 0, as the game shows it";
  EXPECT_EQ(Cash(), 9000 + cash);
  EXPECT_EQ(ItemCount(109), 2);
  // The box never stays in the bag, although it was announced as a reward.
  EXPECT_EQ(ItemCount(201), 0);
  // This offer costs one of the two items 109 from the box. Without them it is refused, as an
  // earlier test checks.
  Buy(Kind::StoreItem, 4);  // paid from the bag
  EXPECT_EQ(ItemCount(109), 1);
}

TEST_F(PurchasesTest, ExperienceFromABoxPaysTheNewLevels) {
  Buy(Kind::StoreItem, 5);
  EXPECT_EQ(Achievement(AchievementType::ReachLevel).currentcondition(), 3);
  // That is 15 more than the 50 coins at the start.
  EXPECT_EQ(Coin(), 65);
}

TEST_F(PurchasesTest, PartsAreBoughtOnceAndInstalled) {
  CantBuy(Kind::VehicleUpgradeWithTicket, 2002);  // no tickets yet
  CantBuy(Kind::VehicleUpgradeWithTicket, 2003);  // has no price in tickets
  CantBuy(Kind::VehicleUpgrade, 2001);            // the stock part
  CantBuy(Kind::VehicleUpgrade, 2004);            // for a car that isn't owned
  // A part must be owned before it can be installed.
  Rejected<VehicleUpgrade_Server2Client>(Install(2002));
  Buy(Kind::VehicleUpgrade, 2002);
  EXPECT_EQ(Cash(), 9200);
  EXPECT_EQ(ItemCount(2002), 1);
  EXPECT_TRUE(Rewards()[0].rewardinfos().empty());  // an empty reward push carries the bag
  // The part in the bag is what makes the second purchase fail.
  CantBuy(Kind::VehicleUpgrade, 2002);

  Succeeds<VehicleUpgrade_Server2Client>(Install(2002));
  EXPECT_EQ(Car(1001).inusingengineupgradeid(), 2002);
  EXPECT_EQ(Achievement(AchievementType::UpgradeVehicleCount).currentcondition(), 1);
  // The stock part can be put back without ever having been bought.
  Succeeds<VehicleUpgrade_Server2Client>(Install(2001));
  EXPECT_EQ(Car(1001).inusingengineupgradeid(), 2001);
  Rejected<VehicleUpgrade_Server2Client>(Install(2004));
  Rejected<VehicleUpgrade_Server2Client>(Install(1));
}

TEST_F(PurchasesTest, CarsAreBoughtOnce) {
  Buy(Kind::VehiclePurchase, 1002);
  EXPECT_EQ(Cash(), 7000);
  EXPECT_EQ(Car(1002).vehicleid(), 1002);
  // The car that the player starts with counts too.
  EXPECT_EQ(Achievement(AchievementType::OwnVehicleCount).currentcondition(), 2);
  CantBuy(Kind::VehiclePurchase, 1002);
  // This car costs more coins than the player has, which gives the specific result code.
  CantBuy(Kind::VehiclePurchase, 1003, records::CoinNoEnought);
  // Car 1004 is sold for a video, so the same ID fails with currency and succeeds with Watch.
  CantBuy(Kind::VehiclePurchase, 1004);
  Watch(Kind::VehiclePurchase, 1004);
  EXPECT_EQ(Car(1004).vehicleid(), 1004);
}

TEST_F(PurchasesTest, CustomisationIsPaidAndKeptWithinItsRange) {
  VehicleCustom_Client2Server custom;
  custom.set_vehiclecustomconfigid(3001);
  // NAN needs its own case: every comparison with it is false, so a check for values below or
  // above the limits would let it pass.
  for (const float wrong : {0.51f, -0.51f, NAN, INFINITY}) {
    custom.set_frontvalue(wrong);
    Rejected<VehicleCustom_Server2Client>(custom);
  }
  // The limit itself is allowed. Both values are exact in binary, so they can be compared with
  // EXPECT_EQ.
  custom.set_frontvalue(-0.5f);
  custom.set_rearvalue(0.25f);
  Succeeds<VehicleCustom_Server2Client>(custom);
  EXPECT_EQ(Car(1001).frontcamberstartangle(), -0.5f);
  EXPECT_EQ(Car(1001).rearcamberstartangle(), 0.25f);
  // Five coins for the one accepted request; the four refused ones cost nothing.
  EXPECT_EQ(Coin(), 45);
  EXPECT_EQ(Achievement(AchievementType::CustomVehicleCount).currentcondition(), 1);

  custom.set_vehiclecustomconfigid(3004);
  // In turn: empty, nine characters, lower case, a space, and bytes outside ASCII.
  for (const char* wrong : {"", "ABCDEFGHI", "abc", "A B", "\xC3\x84"}) {
    custom.set_customlicenseplate(wrong);
    Rejected<VehicleCustom_Server2Client>(custom);
  }
  custom.set_customlicenseplate("FAST1");
  Succeeds<VehicleCustom_Server2Client>(custom);
  EXPECT_EQ(client.player.playervehicledata().inusinglicenseplate(), "FAST1");
  custom.set_vehiclecustomconfigid(3005);  // not owned
  Rejected<VehicleCustom_Server2Client>(custom);

  VehiclePainting_Client2Server paint;
  paint.set_paintingconfigid(4002);
  Succeeds<VehiclePainting_Server2Client>(paint);
  // The fall from 45 covers the plate and the paint together.
  EXPECT_EQ(Coin(), 15);
  EXPECT_EQ(Car(1001).inusingpaintingid(), 4002);
  // The 15 coins left don't pay for the same paint again.
  Rejected<VehiclePainting_Server2Client>(paint, records::CoinNoEnought);
  paint.set_paintingconfigid(4001);
  Succeeds<VehiclePainting_Server2Client>(paint);
  paint.set_paintingconfigid(4003);
  Rejected<VehiclePainting_Server2Client>(paint);
}

TEST_F(PurchasesTest, TheDefaultPaintIsNoCustomisation) {
  VehiclePainting_Client2Server paint;
  // The default paint has to come first, because after the other one the count would already be 1.
  for (const auto& [id, customised] : {std::pair(4001, 0), {4002, 1}}) {
    paint.set_paintingconfigid(id);
    Succeeds<VehiclePainting_Server2Client>(paint);
    EXPECT_EQ(Achievement(AchievementType::CustomVehicleCount).currentcondition(), customised);
  }
}

TEST_F(PurchasesTest, VideosPayUpToTheirDailyCount) {
  Watch(Kind::StoreItem, 2);
  EXPECT_EQ(Coin(), 53);
  EXPECT_EQ(Rewards()[0].reason(), records::EAds);
  Rejected<AddAdsWatchCount_Server2Client>(Pay<AddAdsWatchCount_Client2Server>(Kind::StoreItem, 2));  // no time passed
  CantWatch(Kind::StoreItem, 1);  // has another price
  Watch(Kind::StoreItem, 2);
  CantWatch(Kind::StoreItem, 2);
  Watch(Kind::RaceEndAd, 0);
  CantWatch(Kind::LoginGift, 1);  // this kind offers no videos
  // Only the three accepted videos count. The one for offer 1 was refused after the counters had
  // been raised, so this also checks that a rejected command's changes are dropped.
  EXPECT_EQ(client.player.adsdata().totalwatchadscount(), 3u);
  server.clock.Advance(86400);
  Watch(Kind::StoreItem, 2);
}

TEST_F(PurchasesTest, MissionsPayAtExactlyTheirCount) {
  Watch(Kind::AdsMissionAd, 1);
  CantWatch(Kind::AdsMissionAd, 2);  // not the current stage
  EXPECT_EQ(Coin(), 50);
  Watch(Kind::AdsMissionAd, 1);
  EXPECT_EQ(Coin(), 51);
  CantWatch(Kind::AdsMissionAd, 1);
  // The count runs on from stage to stage. It stands at 2, so a single video reaches the second
  // stage's target of 3 and pays 2 coins.
  Watch(Kind::AdsMissionAd, 2);
  EXPECT_EQ(Coin(), 53);
  Watch(Kind::AdsMissionAd, 2);  // the last stage keeps its button
  EXPECT_EQ(Coin(), 53);
  CantWatch(Kind::AdsMissionAd, 3);  // is over
}

TEST_F(PurchasesTest, AVideoDoublesAnAchievement) {
  // Before any race the tier hasn't been reached, so a video can't claim it.
  CantWatch(Kind::AchievementItemAd, 1);
  WinARace();
  CantWatch(Kind::AchievementItemAd, 3);
  Watch(Kind::AchievementItemAd, 1);
  EXPECT_EQ(Cash(), 10022);
  // Once claimed, the tier is no longer the one in progress.
  CantWatch(Kind::AchievementItemAd, 1);
  EXPECT_EQ(Achievement(AchievementType::FinishRaceCount).claimedcondition(), 1);
}

}  // namespace
}  // namespace server
