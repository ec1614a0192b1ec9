#pragma once
#include <functional>
#include <string>

#include "framework/Singleton.hpp"

namespace framework {

/// Asynchronous HTTP downloads. Callbacks run on the main thread.
class HttpManager : public ManagerSingleton<HttpManager> {
 public:
  void DownloadFileBytes(const std::string& url, std::function<void(const std::string& bytes)> callback,
                         std::function<void(const std::string& error)> errorCallback);

  static inline long limitSeconds = 60;  ///< timeout per request
};

}  // namespace framework
