#pragma once
#include "framework/registry/Feature.hpp"

namespace gameplay {

/// The model of the placeholder screen for restoring video rewards. It has no state.
class RestoreAdsRewardModel : public framework::ModelSingleton<RestoreAdsRewardModel> {};

}  // namespace gameplay
