/*
 * Runs single races on behalf of other tools and turns the outcome into a score for the car in
 * slot 0. RunEvent builds the setup from an event's configuration: ReferenceCar chooses the
 * player's car, the paddock supplies a field, Enter puts the player into it, and Run simulates the
 * race. The remaining methods list cars and tracks from the same tables.
 */
#include "workshop/RaceTrials.hpp"

#include <algorithm>
#include <map>

#include "framework/constants/PrefabPathConst.hpp"
#include "gameplay/race/flow/VehicleValues.hpp"
#include "vehicle_sim/common/QVS_Utility.hpp"

namespace workshop {

RaceTrials::Score RaceTrials::Run(const Setup& setup) {
  // Sets the time limit: 4200 m in all allow 300 s.
  constexpr float kSlowestPace = 14;  // m/s
  const float distance = setup.track->mapdistanceperlap() * static_cast<float>(setup.laps);
  RaceRun race(paddock.Resources(), paddock.Types(), paddock.Track(setup.track->prefabname()), setup.field,
               {.laps = setup.laps,
                .seed = setup.seed,
                .timeLimit = distance / kSlowestPace,
                .rank = setup.rank,
                .player = setup.style ? vehicle_sim::PlayerBot::FindStyle(setup.style) : nullptr});
  if (race.Count() == 0) throw std::runtime_error("a race on " + setup.track->prefabname() + " can't start");
  while (race.Results()[0].place == 0 && race.Step()) continue;
  // The loop above stops as soon as slot 0 has a place, even if others are still driving. A place
  // of 0 here means that the race ended first, and the score then gives the last place and no
  // finishing speed.
  const RaceRun::Result& result = race.Results()[0];
  const bool hasFinished = result.place != 0;
  return {.time = race.Seconds(),
          .averageSpeed = distance / race.Seconds() * vehicle_sim::QVS_Utility::ms_to_kph,
          .finishLineSpeed = hasFinished ? race.Driver(0).qvaiCore.rigidSpeed_kph : 0,
          .place = hasFinished ? result.place : static_cast<int>(race.Count()),
          .result = result};
}

RaceTrials::Score RaceTrials::RunEvent(const Event& event, const char* style, int partLevel, uint64_t seed,
                                       bool withOpponents) {
  const Car& car = ReferenceCar(event);
  const bool isBorrowed = event.specificvehicleid() != 0;
  // A car that the event prescribes is driven without upgrades, whatever partLevel says.
  const RaceRun::Entrant player = paddock.Entrant(car, tests::Paddock::AllParts(isBorrowed ? 0 : partLevel));
  const int opponents = withOpponents ? event.aicount() : 0;
  std::vector<RaceRun::Entrant> field = paddock.Field(1 + opponents, car.vehicleclass(), seed);
  Enter(player, field, event.chapterid());
  return Run({paddock.Tables().Of<Track>().GetConfigByID(event.levelmapid()), field, style, event.lapcount(), seed});
}

void RaceTrials::Enter(const RaceRun::Entrant& player, std::vector<RaceRun::Entrant>& field, int chapter) {
  // Slot 0 is the player's by convention, and Run scores that slot. The field must have at least
  // one entry.
  field[0] = player;
  // Opponents in the player's model carry the player's parts.
  for (RaceRun::Entrant& opponent : field)
    if (opponent.car == player.car) opponent = player;
  // Has to come after the loop, which may replace this opponent as a whole and would wipe the
  // share.
  if (field.size() > 1) field[1].matchedPartsShare = gameplay::MatchedPartsShare(chapter);
}

const RaceTrials::Car& RaceTrials::ReferenceCar(const Event& event) const {
  if (const Car* prescribed = paddock.Tables().Of<Car>().GetConfigByID(event.specificvehicleid())) return *prescribed;
  int vehicleClass = event.vehicleclass();
  if (vehicleClass == 0) {
    // An event open to all classes is meant for the class that most of its chapter is raced with.
    std::map<int, int> eventsByClass;
    for (const Event& other : Events())
      if (other.chapterid() == event.chapterid() && other.vehicleclass() != 0) ++eventsByClass[other.vehicleclass()];
    // Five events of class 2 against three of class 1 give class 2. In a tie the lower class wins,
    // as the map is sorted and the first maximum counts. The chapter needs at least one event with
    // a class of its own.
    vehicleClass = std::ranges::max_element(eventsByClass, {}, [](const auto& entry) { return entry.second; })->first;
  }
  const std::vector<const Car*> cars = CarsByClassAndPrice();
  // The list is sorted by class and then by price, so the first match is the cheapest car of the
  // class. There must be one.
  return **std::ranges::find(cars, vehicleClass, &Car::vehicleclass);
}

std::vector<const RaceTrials::Car*> RaceTrials::CarsByClassAndPrice() const {
  std::vector<const Car*> cars;
  // The pointers refer to the entries of the table, which must outlive the list.
  for (const Car& car : paddock.Tables().Of<Car>().List()) cars.push_back(&car);
  std::ranges::sort(cars, {}, [](const Car* car) { return std::pair(car->vehicleclass(), car->consumeitemamount()); });
  return cars;
}

// Matches any part of the prefab's name, and leaves out tracks whose level map is not among the
// resources.
std::vector<const RaceTrials::Track*> RaceTrials::Tracks(const std::string& filter) {
  std::vector<const Track*> tracks;
  for (const Track& track : paddock.Tables().Of<Track>().List())
    if (track.prefabname().find(filter) != std::string::npos &&
        paddock.Resources().Has<engine::Template>(framework::PrefabPathConst::OfLevelMap(track.prefabname())))
      tracks.push_back(&track);
  return tracks;
}

}  // namespace workshop
