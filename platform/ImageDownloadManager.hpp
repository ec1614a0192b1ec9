#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/ui/elements/Image.hpp"
#include "framework/Singleton.hpp"

namespace platform {

/// Shows pictures from the web, such as players' heads, through a memory cache and a disk cache. Requests for one URL
/// share a download. An image keeps what it shows until its picture arrives, and always keeps its size.
class ImageDownloadManager : public framework::ManagerSingleton<ImageDownloadManager> {
 public:
  void Init() override;
  /// Takes only http and https addresses. An image's latest request wins.
  void SetImageFromUrl(const std::string& url, engine::Image& image);
  void DisposeImageDownload(const engine::Image& image);  ///< it no longer waits for any picture
  void DeleteDiskCache();

 private:
  engine::Asset<engine::Sprite> FindCached(const std::string& url);
  void OnDownloadEnd(const std::string& url, const engine::Asset<engine::Sprite>& sprite);
  void CacheSpriteToMemory(const std::string& url, const engine::Asset<engine::Sprite>& sprite);
  std::filesystem::path CacheFileOf(const std::string& url) const;

  std::map<std::string, std::vector<engine::Ref<engine::Image>>> downloadingDic_;
  std::map<std::string, engine::Asset<engine::Sprite>> memorySpriteDic_;
  std::filesystem::path localFolderPath_;
};

}  // namespace platform
