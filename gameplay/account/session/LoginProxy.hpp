#pragma once
#include "gameplay/base/connection/ServerProxy.hpp"

namespace gameplay {

/// The messages of login, enter-game and kick-out. LoginManager decides what follows from them.
class LoginProxy : public ServerProxy<LoginProxy> {
 public:
  void AddListener() override;
  void SendAccountLogin(const std::string& account, const std::string& passwordMD5, records::LoginType loginType);
  void SendEnterGame(uint64_t userID);

  static records::PlatformData GetDeviceData();    ///< the device's facts only, as a registration sends them
  static records::PlatformData GetPlatformData();  ///< also the app's, and for a social login the token
};

}  // namespace gameplay
