#include "framework/net/HttpManager.hpp"

#include "engine/net/Http.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

void HttpManager::DownloadFileBytes(const std::string& url, std::function<void(const std::string& bytes)> callback,
                                    std::function<void(const std::string& error)> errorCallback) {
  LogUtils::Info("DownloadFileBytes, url: ", url);
  const auto done = [callback, errorCallback](const engine::HttpAnswer& answer) {
    if (answer.error.empty()) {
      if (callback) callback(answer.body);
      return;
    }
    LogUtils::Warning("下载文件出错：", answer.error);
    if (errorCallback) errorCallback(answer.error);
  };
  engine::HttpRequest request;
  request.url = url;
  request.limitSeconds = limitSeconds;
  GameWorld().Get<engine::Http>().Send(std::move(request), done);
}

}  // namespace framework
