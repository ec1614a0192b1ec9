/*
 * Registers the login gift screen's module with the feature list.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/login_gift/LoginGift.hpp"

namespace gameplay {

void RegisterLoginGift(FeatureList& features) {
  features.Provide<LoginGiftModule>();
}

}  // namespace gameplay
