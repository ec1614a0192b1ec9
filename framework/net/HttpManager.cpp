/*
 * Builds the game's HTTP requests and leads each answer to the right callback. Every request goes
 * through Start, which sets the time limit, hands the request to the engine's HTTP service and
 * later calls either callback or errorCallback. The graph requests first pass the address check in
 * RequestGraph, and the image downloads put a decoding step between the body and the caller's
 * callback.
 */
#include "framework/net/HttpManager.hpp"

#include "engine/net/Url.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/TextureUtils.hpp"

namespace framework {

// The label is kept as a bare pointer until the answer arrives, so it must be a literal or live as
// long. It appears only in the log; errorCallback gets the error without it.
void HttpManager::Start(engine::HttpRequest request, const char* errorLabel, TextCallback callback,
                        TextCallback errorCallback) {
  request.limitSeconds = limitSeconds;
  const auto done = [=](const engine::HttpAnswer& answer) {
    if (answer.error.empty()) {
      if (callback) callback(answer.body);
      return;
    }
    LogUtils::Warning(errorLabel, answer.error, "\n", answer.body);
    if (errorCallback) errorCallback(answer.error);
  };
  GameWorld().Get<engine::Http>().Send(std::move(request), WhileAlive(done));
}

bool HttpManager::IsSafeForTokens(const std::string& url) {
  const std::optional<engine::Url> parsed = engine::Url::Parse(url);
  return parsed && (parsed->isSecure || parsed->endpoint.IsLoopback());
}

void HttpManager::RequestGraph(const std::string& path, const std::string& accessToken, TextCallback callback,
                               std::function<void()> errorCallback) {
  constexpr const char* kFacebookField = "&fields=id,name,picture.type(large),gender,location,email";
  const auto onError = [errorCallback](const std::string&) {
    if (errorCallback) errorCallback();
  };
  // Checked before the token becomes part of an address. In this case errorCallback runs before
  // the method returns, not later as after a failed request.
  if (!IsSafeForTokens(GraphAPIUrl)) {
    LogUtils::Warning("Network Error");
    return onError("");
  }
  const auto onBody = [callback](const std::string& body) {
    LogUtils::Info("result:", body);
    if (callback) callback(body);
  };
  // Logs the address without the query, which keeps the access token out of the log.
  LogUtils::Info("url: ", GraphAPIUrl + path);
  // Escaping keeps a "&" or "+" in the token from changing the query. The path is inserted as it
  // is, so callers escape what needs it.
  const std::string url = GraphAPIUrl + path + "?access_token=" + engine::EscapeForUrl(accessToken) + kFacebookField;
  Start({.url = url}, "Network Error", onBody, onError);
}

void HttpManager::RequestSelfInfo(const std::string& userID, const std::string& accessToken, TextCallback callback,
                                  std::function<void()> errorCallback) {
  // The id becomes a path segment, and escaping stops a "/" or "?" in it from leading to another
  // resource. The slash in "me/friends" below is meant as one and stays.
  RequestGraph(engine::EscapeForUrl(userID), accessToken, std::move(callback), std::move(errorCallback));
}

void HttpManager::RequestFriendInfo(const std::string& accessToken, TextCallback callback,
                                    std::function<void()> errorCallback) {
  RequestGraph("me/friends", accessToken, std::move(callback), std::move(errorCallback));
}

void HttpManager::DownloadFileBytes(const std::string& url, TextCallback callback, TextCallback errorCallback) {
  LogUtils::Info("DownloadFileBytes, url: ", url);
  Start({.url = url}, "下载文件出错：", std::move(callback), std::move(errorCallback));
}

void HttpManager::DownloadImage(const std::string& url, TextureCallback callback, TextCallback errorCallback) {
  LogUtils::Info("DownloadImage, url: ", url);
  // A transfer can succeed and still bring no picture, which counts as an error here. Start gets
  // errorCallback as well, for failed transfers; since it runs decode only on success, the caller
  // hears of one outcome, never both.
  const auto decode = [callback, errorCallback](const std::string& body) {
    const engine::Asset<engine::Picture> picture = TextureUtils::CreateTexture2DFromBytes(body);
    if (picture && callback) callback(picture);
    if (!picture && errorCallback) errorCallback("the response is no PNG or JPEG image");
  };
  Start({.url = url}, "DownloadImage error: ", decode, errorCallback);
}

void HttpManager::DownloadImageRaw(const std::string& url, SpriteCallback callback, TextCallback errorCallback) {
  // Only the success path needs a wrapper; errors go to the caller's callback unchanged.
  const auto toSprite = [callback](engine::Asset<engine::Picture> picture) {
    if (callback) callback(SpriteHelper::Instance().TextureToSprite(std::move(picture)));
  };
  DownloadImage(url, toSprite, std::move(errorCallback));
}

std::string HttpManager::AppendParam(std::string url, const std::string& path, const Parameters& parameters) {
  if (!path.empty()) url += path + "?";
  const char* separator = "";
  for (const auto& [key, value] : parameters) url += std::exchange(separator, "&") + key + "=" + value;
  LogUtils::Info(" AppendParam() url: ", url);
  return url;
}

void HttpManager::SendGetRequest(const std::string& url, const Parameters& parameters, TextCallback callback,
                                 TextCallback errorCallback) {
  SendGetRequestWithPath(url, "", parameters, std::move(callback), std::move(errorCallback));
}

void HttpManager::SendGetRequestWithPath(const std::string& url, const std::string& path, const Parameters& parameters,
                                         TextCallback callback, TextCallback errorCallback) {
  Start({.url = AppendParam(url, path, parameters)}, "GET error: ", std::move(callback), std::move(errorCallback));
}

void HttpManager::SendPostRequest(const std::string& url, const Parameters& form, TextCallback callback,
                                  TextCallback errorCallback) {
  LogUtils::Info("url: ", url);
  std::string body;
  // Unlike AppendParam, this escapes keys and values, so a "&" within a value can't split it: a=1
  // and b="x&y" give "a=1&b=x%26y".
  for (const auto& [key, value] : form)
    body += (body.empty() ? "" : "&") + engine::EscapeForUrl(key) + "=" + engine::EscapeForUrl(value);
  Start({.url = url, .post = true, .body = body}, "POST error: ", std::move(callback), std::move(errorCallback));
}

void HttpManager::SendPostJsonRequestWithSign(const std::string& url, const std::string& json, const std::string& sign,
                                              TextCallback callback, TextCallback errorCallback) {
  LogUtils::Info("url: ", url, ", json: ", json, ", sign: ", sign);
  // The signature comes ready from the caller. The JSON text is sent exactly as passed in, since
  // reformatting it could make the two disagree.
  const std::vector<std::string> headers = {"Content-Type: application/json;charset=utf-8", "Sign: " + sign};
  Start({.url = url, .post = true, .body = json, .headers = headers}, "POST error: ", std::move(callback),
        std::move(errorCallback));
}

}  // namespace framework
