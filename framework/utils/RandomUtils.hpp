#pragma once

namespace framework {

/// For what only looks or sounds; races have a source of their own.
namespace RandomUtils {
int RandomInt(int min, int max);  ///< without the upper bound
int RandomInt0or1();
bool RandomBool();
float RandomFloat0To1();
float RandomFloat(float min, float max);
int FixedRandomInt(int min, int max, int randomSeed);  ///< the same for the same seed
}  // namespace RandomUtils

}  // namespace framework
