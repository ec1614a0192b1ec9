#pragma once
#include "framework/registry/Feature.hpp"
#include "records/PBData.pb.h"

namespace gameplay {

/// What the server said about itself at the last login.
class LoginModel : public framework::ModelSingleton<LoginModel> {
 public:
  void SetServerInfo(const records::ServerInfo& info) { ServerInfo = info; }

  records::ServerInfo ServerInfo;
};

}  // namespace gameplay
