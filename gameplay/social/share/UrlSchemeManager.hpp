#pragma once
#include <string>

#include "framework/Singleton.hpp"
#include "framework/utils/LogUtils.hpp"

namespace gameplay {

/// Reserved for deep links. The game handles none, so every query gives an empty result.
class UrlSchemeManager : public framework::ManagerSingleton<UrlSchemeManager> {
 public:
  static constexpr const char* UrlScheme = "skelvaro://tessavin.example/";

  void Init() override { framework::LogUtils::Info(); }

  // The game doesn't use these yet.
  std::string GetFullPath() const { return {}; }
  std::string SerializeToEncryptedJson() const { return {}; }
  std::string GetShareLink() const { return {}; }

  template <class T>
  T GetDecryptedObject(const std::string& /*encryptedJson*/) const {
    return {};
  }
};

}  // namespace gameplay
