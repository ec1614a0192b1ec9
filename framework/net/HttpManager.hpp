#pragma once
#include <functional>
#include <string>

#include "framework/Singleton.hpp"

namespace framework {

/// The game's requests to web servers. Answers come on the main thread.
class HttpManager : public ManagerSingleton<HttpManager> {
 public:
  void DownloadFileBytes(const std::string& url, std::function<void(const std::string& bytes)> callback,
                         std::function<void(const std::string& error)> errorCallback);

  static inline long limitSeconds = 60;  ///< for one request
};

}  // namespace framework
