#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/net/Http.hpp"
#include "engine/ui/elements/Sprite.hpp"
#include "framework/Singleton.hpp"

namespace framework {

/// The game's HTTP requests. Callbacks run later, on the main thread; any of them may be empty.
class HttpManager : public ManagerSingleton<HttpManager> {
 public:
  using Parameters = std::vector<std::pair<std::string, std::string>>;
  using TextCallback = std::function<void(const std::string&)>;  ///< gets the body, or the error text
  using TextureCallback = std::function<void(engine::Asset<engine::Picture>)>;
  using SpriteCallback = std::function<void(engine::Asset<engine::Sprite>)>;

  // The social network's graph service. Without a usable GraphAPIUrl these fail at once.
  void RequestSelfInfo(const std::string& userID, const std::string& accessToken, TextCallback callback,
                       std::function<void()> errorCallback);
  void RequestFriendInfo(const std::string& accessToken, TextCallback callback, std::function<void()> errorCallback);
  /// Access tokens travel only over https, or on loopback.
  static bool IsSafeForTokens(const std::string& url);

  void DownloadFileBytes(const std::string& url, TextCallback callback, TextCallback errorCallback);

  std::string GraphAPIUrl;               ///< ends with the version path: "https://HOST/v15.0/"
  static inline long limitSeconds = 60;  ///< timeout of one request

  // The game doesn't use these yet.

  /// The picture has its own size.
  void DownloadImage(const std::string& url, TextureCallback callback, TextCallback errorCallback);
  void DownloadImageRaw(const std::string& url, SpriteCallback callback, TextCallback errorCallback);
  /// Parameters are appended unescaped; without a path, the URL must already end with "?" or "&".
  static std::string AppendParam(std::string url, const std::string& path, const Parameters& parameters);
  void SendGetRequest(const std::string& url, const Parameters& parameters, TextCallback callback,
                      TextCallback errorCallback);
  void SendGetRequestWithPath(const std::string& url, const std::string& path, const Parameters& parameters,
                              TextCallback callback, TextCallback errorCallback);
  void SendPostRequest(const std::string& url, const Parameters& form, TextCallback callback,
                       TextCallback errorCallback);
  void SendPostJsonRequestWithSign(const std::string& url, const std::string& json, const std::string& sign,
                                   TextCallback callback, TextCallback errorCallback);

 private:
  void RequestGraph(const std::string& path, const std::string& accessToken, TextCallback callback,
                    std::function<void()> errorCallback);
  void Start(engine::HttpRequest request, const char* errorLabel, TextCallback callback, TextCallback errorCallback);
};

}  // namespace framework
