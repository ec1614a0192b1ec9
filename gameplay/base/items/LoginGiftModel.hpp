#pragma once
#include "framework/registry/Feature.hpp"
#include "records/Tables.pb.h"

namespace gameplay {

/// Picks the login gift of the day.
class LoginGiftModel : public framework::ModelSingleton<LoginGiftModel> {
 public:
  void InitCurrentConfig();  ///< by the device's local weekday; the first row if none matches

  const records::LoginGiftConfig* CurrentConfig = nullptr;
};

}  // namespace gameplay
