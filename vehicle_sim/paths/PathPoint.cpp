/*
 * Stores the points of a path as flat rows of floats, with rotations as Euler angles. Put and Take
 * handle one vector of three numbers. A Write appends the values in the order in which its Read
 * picks them up by index, so the two must change together. A Read that meets a row of the wrong
 * length returns false before it touches the target.
 */
#include "vehicle_sim/paths/QVAICore_WaypointNavigator.hpp"
#include "vehicle_sim/paths/QVAI_WaypointSpeed.hpp"

namespace engine {

using vehicle_sim::PathPoint;
using vehicle_sim::QVAI_WaypointSpeed;
using vehicle_sim::QVAICore_WPNavigatorValue;

namespace {

using Row = std::vector<float>;

void Put(Row& row, const Vec3& v) {
  row.insert(row.end(), {v.x, v.y, v.z});
}
// Unchecked: callers verify the row's length first.
Vec3 Take(const Row& row, size_t first) {
  return {row[first], row[first + 1], row[first + 2]};
}

}  // namespace

bool Codec<QVAI_WaypointSpeed>::Read(const Value& from, QVAI_WaypointSpeed& to, Loader& loader) {
  Row row;
  if (!Codec<Row>::Read(from, row, loader) || row.size() < 8) return false;
  to.transform = {Take(row, 0), Quat::Euler(Take(row, 3))};
  to.heightStraightnessForSpeed = row[6];
  // The list comes last because its length varies: a row of 10 numbers holds three straightness
  // values.
  to.curveStraightnessForSpeedList.assign(row.begin() + 7, row.end());
  return true;
}

void Codec<QVAI_WaypointSpeed>::Write(const QVAI_WaypointSpeed& from, Value& to) {
  Row row;
  Put(row, from.transform.position);
  Put(row, from.transform.rotation.EulerAngles());
  row.push_back(from.heightStraightnessForSpeed);
  // At least one value is needed here, as Read rejects a row of 7.
  row.insert(row.end(), from.curveStraightnessForSpeedList.begin(), from.curveStraightnessForSpeedList.end());
  Codec<Row>::Write(row, to);
}

bool Codec<QVAICore_WPNavigatorValue>::Read(const Value& from, QVAICore_WPNavigatorValue& to, Loader& loader) {
  Row row;
  if (!Codec<Row>::Read(from, row, loader) || row.size() != 11) return false;
  to.originalPostion = Take(row, 0);
  to.originalRotation = Quat::Euler(Take(row, 3));
  to.waypointRelativeDirectionNavigator = Take(row, 6);
  to.curveStraightnessForNavigator = row[9];
  to.dotNavigator = row[10];
  // Not in the row: the arrow starts at the point's own pose.
  to.transform = {to.originalPostion, to.originalRotation};
  return true;
}

void Codec<QVAICore_WPNavigatorValue>::Write(const QVAICore_WPNavigatorValue& from, Value& to) {
  Row row;
  Put(row, from.originalPostion);
  Put(row, from.originalRotation.EulerAngles());
  Put(row, from.waypointRelativeDirectionNavigator);
  row.insert(row.end(), {from.curveStraightnessForNavigator, from.dotNavigator});
  Codec<Row>::Write(row, to);
}

}  // namespace engine
