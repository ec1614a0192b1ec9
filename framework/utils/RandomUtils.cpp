/*
 * Draws random numbers from the generator held by the game world, which callers share, so a new
 * seed restarts the sequence for them all.
 */
#include "framework/utils/RandomUtils.hpp"

#include "framework/GameWorld.hpp"

namespace framework {

void RandomUtils::SetSeed(int seed) {
  GameWorld().random = engine::Random(static_cast<uint64_t>(seed));
}
int RandomUtils::RandomInt(int min, int max) {
  // Returns without drawing, so an empty range leaves the shared sequence where it was.
  if (max <= min) return min;
  return GameWorld().random.Range(min, max);
}
int RandomUtils::RandomInt0or1() {
  return RandomInt(0, 2);
}
bool RandomUtils::RandomBool() {
  return RandomInt0or1() == 1;
}
float RandomUtils::RandomFloat0To1() {
  return GameWorld().random.Unit();
}
float RandomUtils::RandomFloat(float min, float max) {
  return GameWorld().random.Range(min, max);
}
int RandomUtils::FixedRandomInt(int min, int max, int randomSeed) {
  // A generator made for this call alone: the shared sequence doesn't move.
  return engine::Random(static_cast<uint64_t>(randomSeed)).Range(min, max);
}

}  // namespace framework
