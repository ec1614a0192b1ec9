/*
 * Fetches pictures by URL and puts them into images. A request looks in memory, then on disk, and
 * goes to the network last; a picture found at a later stage is kept in the earlier ones. Waiting
 * images are listed by URL in downloadingDic_, whose entry stays until the download ends. Init has
 * to set the folder before the disk cache is used.
 */
#include "platform/ImageDownloadManager.hpp"

#include "engine/net/Http.hpp"
#include "engine/storage/Files.hpp"
#include "framework/utils/HashUtils.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/TextureUtils.hpp"
#include "platform/WebAddress.hpp"

namespace platform {

using engine::Asset;
using engine::Image;
using engine::Sprite;

void ImageDownloadManager::Init() {
  localFolderPath_ = framework::AppConst::DataFolder / "img";
}

// Pictures in memory stay, so they still show without a download.
void ImageDownloadManager::DeleteDiskCache() {
  std::error_code ignored;
  std::filesystem::remove_all(localFolderPath_, ignored);
}

void ImageDownloadManager::SetImageFromUrl(const std::string& url, Image& image) {
  // 2 << 20 is 2,097,152 bytes, or 2 MiB.
  constexpr size_t kMaxPictureBytes = 2 << 20;
  // Must come first: otherwise an earlier download could finish later and overwrite the picture of
  // this newer request, even one served from the cache.
  DisposeImageDownload(image);
  if (url.empty()) return framework::LogUtils::Info("下载图片地址为空：", url);
  if (!IsWebAddress(url)) return framework::LogUtils::Warning("下载失败：", "not a web address");
  if (const Asset<Sprite> cached = FindCached(url)) {
    image.picture = cached;
    return;
  }

  // Asked before the next line, whose operator[] creates the entry. A second image for the same
  // URL joins the list and starts no download.
  const bool isDownloading = downloadingDic_.contains(url);
  downloadingDic_[url].emplace_back(image);
  if (isDownloading) return;
  const auto onAnswer = [this, url](const engine::HttpAnswer& answer) {
    if (!answer.error.empty()) framework::LogUtils::Warning("下载失败：", answer.error);
    const auto sprite =
        answer.error.empty() ? framework::TextureUtils::CreateSpriteFromTextureBytes(answer.body) : nullptr;
    if (answer.error.empty() && !sprite) framework::LogUtils::Warning("下载成功，但是Texture为空，filePath: ", url);
    // Runs after a failure too, with a null sprite, because it clears the entry; otherwise later
    // requests for this URL would wait in vain.
    OnDownloadEnd(url, sprite);
  };
  framework::GameWorld().Get<engine::Http>().Send({.url = url, .limitBytes = kMaxPictureBytes}, WhileAlive(onAnswer));
}

// The entry stays even if its list becomes empty, because the download still runs: a new request
// for that URL joins it.
void ImageDownloadManager::DisposeImageDownload(const Image& image) {
  for (auto& [url, waiting] : downloadingDic_)
    if (std::erase_if(waiting, [&](const engine::Ref<Image>& other) { return other.Get() == &image; }))
      framework::LogUtils::Info("成功移除下载中的image，之前的url：", url);
}

Asset<Sprite> ImageDownloadManager::FindCached(const std::string& url) {
  if (const auto cached = memorySpriteDic_.find(url); cached != memorySpriteDic_.end()) {
    framework::LogUtils::Info("使用内存中的Sprite, url：", url);
    return cached->second;
  }
  const std::optional<std::string> bytes = engine::ReadFile(CacheFileOf(url));
  if (!bytes) return nullptr;
  const Asset<Sprite> sprite = framework::TextureUtils::CreateSpriteFromTextureBytes(*bytes);
  // A file that can't be decoded is removed, and the null result makes the caller download the
  // picture again.
  if (!sprite) {
    std::error_code ignored;
    std::filesystem::remove(CacheFileOf(url), ignored);
    return nullptr;
  }
  framework::LogUtils::Info("加载完成，设置Image的Sprite, url：", url);
  CacheSpriteToMemory(url, sprite);
  return sprite;
}

void ImageDownloadManager::OnDownloadEnd(const std::string& url, const Asset<Sprite>& sprite) {
  // The node isn't empty, since SetImageFromUrl creates the entry before it sends. Taking it out
  // lets a failed URL be requested again.
  const auto waiting = downloadingDic_.extract(url);
  if (!sprite) return;
  framework::LogUtils::Info("下载成功，设置Image的Sprite, url：", url);
  for (const engine::Ref<Image>& image : waiting.mapped())
    if (image) image->picture = sprite;
  CacheSpriteToMemory(url, sprite);
  // The file holds PNG whatever format was downloaded. A failed write costs only the disk copy, as
  // the images and the memory cache are already served.
  if (!engine::WriteFile(CacheFileOf(url), sprite->GetPicture()->ToPng()))
    engine::LogWarning("a picture can't be cached in " + localFolderPath_.string());
}

void ImageDownloadManager::CacheSpriteToMemory(const std::string& url, const Asset<Sprite>& sprite) {
  memorySpriteDic_.emplace(url, sprite);
  framework::LogUtils::Info("内存追加Sprite，当前已缓存数量：", memorySpriteDic_.size());
}

std::filesystem::path ImageDownloadManager::CacheFileOf(const std::string& url) const {
  return localFolderPath_ / framework::HashUtils::MD5(url);
}

}  // namespace platform
