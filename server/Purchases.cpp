/*
 * Sells goods in two ways: ConsumeItem takes an item or currency, and AddAdsWatchCount takes the
 * report of a watched video. Both turn the kind and row ID of a request into an Offer, check that
 * it has the right sort of price, count it against its daily limit and deliver the goods.
 * Achievements and ads missions branch off the video path because they keep progress of their own.
 * Checks may fail after counts or balances were changed, so the handlers rely on a rejected
 * command leaving no trace in the player's data.
 */
#include "server/Commands.hpp"
#include "server/Daily.hpp"
#include "server/Economy.hpp"
#include "tables/Rules.hpp"
#include "tables/Times.hpp"

// Purchases, paid with currency, items or rewarded videos.
namespace server {
namespace {

using records::AdsMissionConfig;
using Kind = records::ConsumeModuleType;

// This is the least time between two accepted reports, as the length of a video isn't known here.
constexpr int kMinVideoSeconds = 5;

/// Price and goods of a purchase, independent of the table that defines it.
struct Offer {
  int item = 0;  ///< the item to pay with
  int64_t amount = 0;
  // Points into the table row, so an offer mustn't outlive the tables. Null marks a car or a part,
  // which Deliver handles by kind.
  const Rewards* rewards = nullptr;
  int perDay = 0;  ///< 0: no limit
};

// Works for any table whose rows have these four columns.
template <class Row>
std::optional<Offer> FindPackage(const CommandContext& context, int id) {
  const Row* row = context.Find<Row>(id);
  if (!row) return {};
  return Offer{row->consumeitemid(), row->consumeitemcount(), &row->rewarddic(), row->maxconsumeperday()};
}

// Returns nothing for an unknown row and for kinds without an offer, including numbers outside the
// enum, since the client chooses the number.
std::optional<Offer> FindOffer(const CommandContext& context, Kind kind, int id) {
  switch (kind) {
    case Kind::OutOfProperty: return FindPackage<records::OutOfPropertyConfig>(context, id);
    case Kind::StoreItem: return FindPackage<records::StoreConfig>(context, id);
    case Kind::LoginGift: return FindPackage<records::LoginGiftConfig>(context, id);
    case Kind::AdsMissionAd: {
      std::optional<Offer> offer = FindPackage<AdsMissionConfig>(context, id);
      if (offer) offer->perDay = 0;  // the mission's stages are the limit
      return offer;
    }
    case Kind::VehicleUpgrade:
      if (const auto* part = context.Find<records::VehicleUpgradeConfig>(id))
        return Offer{part->consumeitemid(), part->consumeitemcount()};
      return {};
    // The same part at its other price. If the row has no ticket item, the offer's item is 0 and
    // ConsumeItem refuses it.
    case Kind::VehicleUpgradeWithTicket:
      if (const auto* part = context.Find<records::VehicleUpgradeConfig>(id))
        return Offer{part->consumetuningticketid(), part->consumetuningticketcount()};
      return {};
    case Kind::VehiclePurchase:
      if (const auto* car = context.Find<records::VehicleConfig>(id))
        return Offer{car->consumeitemid(), car->consumeitemamount()};
      return {};
    default: return {};
  }
}

Outcome CountPurchase(CommandContext& context, Kind kind, int id, const Offer& offer) {
  if (!offer.perDay) return {};
  auto& counts = *context.Player().mutable_adsdata()->mutable_mapadsinfo()->mutable_infomap();
  records::AdsInfo& today = *records::EntryOf(counts, tables::OfferKey(kind, id)).mutable_value();
  // The check comes before the increase: with a limit of 2, counts of 0 and 1 pass and 2 is
  // refused.
  if (today.todaywatchedcount() >= offer.perDay) return Reject(tables::kOfferIsUsedUp);
  today.set_consumemoduletype(static_cast<int>(kind));
  today.set_todaywatchedcount(today.todaywatchedcount() + 1);
  return {};
}

/// Grants the goods after payment.
Outcome Deliver(CommandContext& context, Kind kind, int id, const Offer& offer, records::AddPropertyReason reason) {
  if (offer.rewards) {
    Grant(context, reason, *offer.rewards);
    return {};
  }
  auto& cars = *context.Player().mutable_playervehicledata()->mutable_ownedvehicleinfomap()->mutable_infomap();
  if (kind == Kind::VehiclePurchase) {
    // This must come before EntryOf, which creates a missing entry and would make every car look
    // owned.
    if (records::Find(cars, id)) return Reject("You own this car.");
    records::EntryOf(cars, id).mutable_value()->set_vehicleid(id);
    return {};
  }
  // Only the two kinds of part purchase get here, and FindOffer has already found this row for
  // them, so it can't be null.
  const auto* part = context.Find<records::VehicleUpgradeConfig>(id);
  if (!records::Find(cars, part->vehicleid())) return Reject("You don't own the car for this part.");
  if (part->isstock() || AmountOf(context.Player(), id) > 0) return Reject("You own this part.");
  AddItem(context, id, 1);
  return {};
}

/// Claiming an achievement tier through a video doubles its reward.
Outcome ClaimDoubledAchievement(CommandContext& context, int id) {
  const auto* tier = context.Find<records::AchievementConfig>(id);
  // Comparing pointers is enough, as both lead to rows of the same table. A later tier or one
  // already claimed isn't the one in progress.
  if (!tier || TierInProgress(context, tier->achievementtype()) != tier) return Reject("This reward can't be claimed.");
  return ClaimTier(context, *tier, records::EAds, 2);
}

/// Counts one video for an ads mission. A stage pays out when today's count reaches exactly its target.
Outcome AdvanceAdsMission(CommandContext& context, int id) {
  const AdsMissionConfig* stage = context.Find<AdsMissionConfig>(id);
  if (!stage) return Reject("There is no such mission.");
  auto& missions = *context.Player().mutable_adsdata()->mutable_mapadsmissioninfo()->mutable_infomap();
  records::AdsMissionInfo& mission = *records::EntryOf(missions, stage->groupid()).mutable_value();
  const AdsMissionConfig* current = nullptr;
  // Finds the group's first stage with a target above today's count, or its last stage once all
  // are reached. With targets of 2 and 3, counts 0 and 1 give the first stage, and 2 or more the
  // second. This needs the rows of a group listed by rising target.
  for (const AdsMissionConfig& row : context.Table<AdsMissionConfig>().List()) {
    if (row.groupid() != stage->groupid()) continue;
    current = &row;
    if (row.consumeitemcount() > mission.todaywatchedcount()) break;
  }
  // The start is inclusive and the end exclusive. An unreadable end time becomes 0, which closes
  // the stage.
  const bool isOpen = tables::ParseTime(stage->starttime()).value_or(0) <= context.now &&
                      context.now < tables::ParseTime(stage->endtime()).value_or(0);
  if (current != stage || !isOpen) return Reject("This stage of the mission isn't open.");
  mission.set_adsmissiongroupid(stage->groupid());
  mission.set_todaywatchedcount(mission.todaywatchedcount() + 1);
  // The last stage stays current beyond its target, so `>=` would pay again for every further
  // video.
  if (mission.todaywatchedcount() == stage->consumeitemcount()) Grant(context, records::EAds, stage->rewarddic());
  return {};
}

}  // namespace

SERVER_COMMAND(ConsumeItem) {
  response.set_consumemoduletype(request.consumemoduletype());
  response.set_associatedconfigid(request.associatedconfigid());
  const auto kind = static_cast<Kind>(request.consumemoduletype());
  const std::optional<Offer> offer = FindOffer(context, kind, request.associatedconfigid());
  // A row without a price item can't be bought this way; a part may have no ticket price, for example.
  if (!offer || !offer->item || offer->item == static_cast<int>(records::ItemType::WatchAdsOnce))
    return Reject("This isn't for sale.");
  // Counting first means that a used-up offer is refused before anything is spent.
  if (Outcome counted = CountPurchase(context, kind, request.associatedconfigid(), *offer); counted.Failed())
    return counted;
  if (Outcome paid = Spend(context, offer->item, offer->amount); paid.Failed()) return paid;
  // Only FindPackage sets a daily limit, and it sets rewards too, so Deliver can't reject the
  // purchase after this push.
  if (offer->perDay) {  // the answer doesn't carry the counts
    protocol::AddAdsWatchCount_Server2Client push;
    *push.mutable_latestadsdata() = context.Player().adsdata();
    context.Push(context.user, protocol::EAddAdsWatchCount_Server2Client, push);
  }
  return Deliver(context, kind, request.associatedconfigid(), *offer, records::EConsume);
}

/// The client reports a completed rewarded video, either as payment or as progress in an ads mission.
SERVER_COMMAND(AddAdsWatchCount) {
  response.set_consumemoduletype(request.consumemoduletype());
  response.set_associatedconfigid(request.associatedconfigid());
  const auto kind = static_cast<Kind>(request.consumemoduletype());
  const int id = request.associatedconfigid();
  const records::ConsumeModuleConfig* module = tables::FindPayButton(*context.tables, kind);
  records::AdsData& ads = *context.Player().mutable_adsdata();
  // This entry counts all videos of one kind under the kind's own number. CountPurchase keeps its
  // counts per offer in the same map, under OfferKey.
  records::AdsInfo& today =
      *records::EntryOf(*ads.mutable_mapadsinfo()->mutable_infomap(), request.consumemoduletype()).mutable_value();
  if (!module || today.todaywatchedcount() >= module->maxadcountperday())
    return Reject("There are no more videos for this today.");
  // The server can't verify a video, so it only limits their rate.
  if (std::abs(context.now - context.Stored().latestvideo()) < kMinVideoSeconds)
    return Reject("This video was too short.");
  // The absolute difference above also covers a clock that was set back. After a video at 1000,
  // 1004 is refused and 1005 accepted, but so is 900, where a signed difference would block videos
  // until the clock had caught up.
  context.Stored().set_latestvideo(context.now);
  today.set_consumemoduletype(request.consumemoduletype());
  today.set_todaywatchedcount(today.todaywatchedcount() + 1);
  ads.set_totalwatchadscount(ads.totalwatchadscount() + 1);

  // The video is only counted here. FindOffer knows neither this kind nor the next, so both must
  // be handled before it.
  if (kind == Kind::RaceEndAd) return {};
  if (kind == Kind::AchievementItemAd) return ClaimDoubledAchievement(context, id);
  const std::optional<Offer> offer = FindOffer(context, kind, id);
  if (!offer || offer->item != static_cast<int>(records::ItemType::WatchAdsOnce))
    return Reject("This isn't paid with videos.");
  if (kind == Kind::AdsMissionAd) return AdvanceAdsMission(context, id);
  // A second limit, for this one offer, on top of the limit for its kind above.
  if (Outcome counted = CountPurchase(context, kind, id, *offer); counted.Failed()) return counted;
  return Deliver(context, kind, id, *offer, records::EAds);
}

}  // namespace server
