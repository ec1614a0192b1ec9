#include "server/Commands.hpp"
#include "server/Daily.hpp"
#include "server/Economy.hpp"
#include "tables/Times.hpp"

namespace server {
namespace {

using records::AdsMissionConfig;
using Kind = records::ConsumeModuleType;

constexpr int kShortestVideo = 5;  // seconds

/// What a pay button sells, whichever table it stands in.
struct Offer {
  int item = 0;  ///< the price
  int64_t amount = 0;
  const Rewards* rewards = nullptr;
  int perDay = 0;  ///< 0: no limit
};

template <class Row>
std::optional<Offer> FindPackage(const Turn& turn, int id) {
  const Row* row = turn.Find<Row>(id);
  if (!row) return {};
  return Offer{row->consumeitemid(), row->consumeitemcount(), &row->rewarddic(), row->maxconsumeperday()};
}

std::optional<Offer> FindOffer(const Turn& turn, Kind kind, int id) {
  switch (kind) {
    case Kind::OutOfProperty: return FindPackage<records::OutOfPropertyConfig>(turn, id);
    case Kind::StoreItem: return FindPackage<records::StoreConfig>(turn, id);
    case Kind::LoginGift: return FindPackage<records::LoginGiftConfig>(turn, id);
    case Kind::AdsMissionAd: {
      std::optional<Offer> offer = FindPackage<AdsMissionConfig>(turn, id);
      if (offer) offer->perDay = 0;  // the mission's stages are the limit
      return offer;
    }
    case Kind::VehicleUpgrade:
      if (const auto* part = turn.Find<records::VehicleUpgradeConfig>(id))
        return Offer{part->consumeitemid(), part->consumeitemcount()};
      return {};
    case Kind::VehicleUpgradeWithTicket:
      if (const auto* part = turn.Find<records::VehicleUpgradeConfig>(id))
        return Offer{part->consumetuningticketid(), part->consumetuningticketcount()};
      return {};
    case Kind::VehiclePurchase:
      if (const auto* car = turn.Find<records::VehicleConfig>(id))
        return Offer{car->consumeitemid(), car->consumeitemamount()};
      return {};
    default: return {};
  }
}

Outcome CountPurchase(Turn& turn, Kind kind, int id, const Offer& offer) {
  if (!offer.perDay) return {};
  StoredPlayer::Purchase* today = nullptr;
  for (auto& purchase : *turn.Stored().mutable_purchasestoday())
    if (purchase.kind() == static_cast<int>(kind) && purchase.configid() == id) today = &purchase;
  if (!today) {
    today = turn.Stored().add_purchasestoday();
    today->set_kind(static_cast<int>(kind));
    today->set_configid(id);
  }
  if (today->count() >= offer.perDay) return Refuse("This offer is used up for today.");
  today->set_count(today->count() + 1);
  return {};
}

/// Hands over what has been paid for.
Outcome Deliver(Turn& turn, Kind kind, int id, const Offer& offer, records::AddPropertyReason reason) {
  if (offer.rewards) {
    Grant(turn, reason, *offer.rewards);
    return {};
  }
  auto& cars = *turn.Player().mutable_playervehicledata()->mutable_ownedvehicleinfomap()->mutable_infomap();
  if (kind == Kind::VehiclePurchase) {
    if (records::Find(cars, id)) return Refuse("You own this car.");
    records::EntryOf(cars, id).mutable_value()->set_vehicleid(id);
    return {};
  }
  const auto* part = turn.Find<records::VehicleUpgradeConfig>(id);
  if (!records::Find(cars, part->vehicleid())) return Refuse("You don't own the car for this part.");
  if (part->isstock() || AmountOf(turn.Player(), id) > 0) return Refuse("You own this part.");
  Add(turn, id, 1);
  return {};
}

/// The video that a tier of achievements offers pays its reward twice.
Outcome DoubleAchievement(Turn& turn, int id) {
  const auto* tier = turn.Find<records::AchievementConfig>(id);
  if (!tier || TierInProgress(turn, tier->achievementtype()) != tier) return Refuse("This reward can't be claimed.");
  return ClaimTier(turn, *tier, records::EAds, 2);
}

/// One more video of a mission; its stage pays when the count of the day comes to exactly its number.
Outcome ContinueMission(Turn& turn, int id) {
  const AdsMissionConfig* stage = turn.Find<AdsMissionConfig>(id);
  if (!stage) return Refuse("There is no such mission.");
  auto& missions = *turn.Player().mutable_adsdata()->mutable_mapadsmissioninfo()->mutable_infomap();
  records::AdsMissionInfo& mission = *records::EntryOf(missions, stage->groupid()).mutable_value();
  const AdsMissionConfig* current = nullptr;
  for (const AdsMissionConfig& row : turn.Table<AdsMissionConfig>().List()) {
    if (row.groupid() != stage->groupid()) continue;
    current = &row;
    if (row.consumeitemcount() > mission.todaywatchedcount()) break;
  }
  const bool isOpen = tables::ParseTime(stage->starttime()).value_or(0) <= turn.now &&
                      turn.now < tables::ParseTime(stage->endtime()).value_or(0);
  if (current != stage || !isOpen) return Refuse("This stage of the mission isn't open.");
  mission.set_adsmissiongroupid(stage->groupid());
  mission.set_todaywatchedcount(mission.todaywatchedcount() + 1);
  if (mission.todaywatchedcount() == stage->consumeitemcount()) Grant(turn, records::EAds, stage->rewarddic());
  return {};
}

}  // namespace

SERVER_COMMAND(ConsumeItem) {
  answer.set_consumemoduletype(request.consumemoduletype());
  answer.set_associatedconfigid(request.associatedconfigid());
  const auto kind = static_cast<Kind>(request.consumemoduletype());
  const std::optional<Offer> offer = FindOffer(turn, kind, request.associatedconfigid());
  // Without a price item a row isn't for sale in this way: a part, for example, may have no price in tickets.
  if (!offer || !offer->item || offer->item == static_cast<int>(records::ItemType::WatchAdsOnce))
    return Refuse("This isn't for sale.");
  if (Outcome counted = CountPurchase(turn, kind, request.associatedconfigid(), *offer); counted.Failed())
    return counted;
  if (Outcome paid = Spend(turn, offer->item, offer->amount); paid.Failed()) return paid;
  return Deliver(turn, kind, request.associatedconfigid(), *offer, records::EConsume);
}

/// A video was watched to its end: as a payment, or for a mission.
SERVER_COMMAND(AddAdsWatchCount) {
  answer.set_consumemoduletype(request.consumemoduletype());
  answer.set_associatedconfigid(request.associatedconfigid());
  const auto kind = static_cast<Kind>(request.consumemoduletype());
  const int id = request.associatedconfigid();
  const records::ConsumeModuleConfig* module = nullptr;
  for (const auto& row : turn.Table<records::ConsumeModuleConfig>().List())
    if (!module && row.consumemoduletype() == request.consumemoduletype()) module = &row;
  records::AdsData& ads = *turn.Player().mutable_adsdata();
  records::AdsInfo& today =
      *records::EntryOf(*ads.mutable_mapadsinfo()->mutable_infomap(), request.consumemoduletype()).mutable_value();
  if (!module || today.todaywatchedcount() >= module->maxadcountperday())
    return Refuse("There are no more videos for this today.");
  // Nothing proves a video; at least it takes its time.
  if (std::abs(turn.now - turn.Stored().latestvideo()) < kShortestVideo) return Refuse("This video was too short.");
  turn.Stored().set_latestvideo(turn.now);
  today.set_consumemoduletype(request.consumemoduletype());
  today.set_todaywatchedcount(today.todaywatchedcount() + 1);
  ads.set_totalwatchadscount(ads.totalwatchadscount() + 1);

  if (kind == Kind::RaceEndAd) return {};
  if (kind == Kind::AchievementItemAd) return DoubleAchievement(turn, id);
  const std::optional<Offer> offer = FindOffer(turn, kind, id);
  if (!offer || offer->item != static_cast<int>(records::ItemType::WatchAdsOnce))
    return Refuse("This isn't paid with videos.");
  if (kind == Kind::AdsMissionAd) return ContinueMission(turn, id);
  if (Outcome counted = CountPurchase(turn, kind, id, *offer); counted.Failed()) return counted;
  return Deliver(turn, kind, id, *offer, records::EAds);
}

}  // namespace server
