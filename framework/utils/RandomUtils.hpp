#pragma once

namespace framework {

/// Random numbers for everything outside the race simulation, which has its own deterministic generator.
namespace RandomUtils {
int RandomInt(int min, int max);  ///< max is exclusive; min when max <= min

// The game doesn't use these yet.
void SetSeed(int seed);  ///< the same seed repeats the same sequence
int RandomInt0or1();
bool RandomBool();
float RandomFloat0To1();
float RandomFloat(float min, float max);
int FixedRandomInt(int min, int max, int randomSeed);  ///< the same for the same seed
}  // namespace RandomUtils

}  // namespace framework
