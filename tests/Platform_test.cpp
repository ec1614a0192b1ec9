// The device facade, web requests and picture downloads, in the running game.
#include "platform/Platform.hpp"

#include "engine/render/Picture.hpp"
#include "engine/storage/Files.hpp"
#include "framework/net/HttpManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/testing/TestHttpServer.hpp"
#include "framework/utils/HashUtils.hpp"
#include "platform/ImageDownloadManager.hpp"
#include "platform/PlatformBridgeManager.hpp"
#include "platform/WebAddress.hpp"
#include "tests/GameRun.hpp"

namespace {

using platform::ImageDownloadManager;
using platform::PlatformBridgeManager;
using testing::ElementsAre;
using testing::HasSubstr;

class Platform : public tests::GameRun {
 protected:
  Platform() { Start(); }
  void AwaitDownloads() {
    UntilTrue([&] {
      host->GetWorld().Get<engine::MainQueue>().Run();
      return host->GetWorld().Get<engine::Http>().Waiting() == 0;
    });
  }
  engine::Image& NewImage() { return host->GetWorld().Create("Head").Add<engine::Image>(); }
  static float WidthShownBy(const engine::Image& image) { return image.picture ? image.picture->Size().x : 0; }

  framework::TestHttpServer web;
};

TEST_F(Platform, OnlyWebAddressesOpen) {
  std::vector<std::string> opened;
  platform::onTrace = [&](std::string_view, std::string_view url) { opened.emplace_back(url); };
  for (const char* url :
       {"file:///etc/passwd", "Pages/../help.html", "--help", "https://a.example/ b", "https://a.example/?q=$(id)"}) {
    PlatformBridgeManager::Instance().OpenWebView(url);
    PlatformBridgeManager::Instance().OpenBrowser(url);
  }
  PlatformBridgeManager::Instance().OpenConfiguredLink("NoSuchLink");
  PlatformBridgeManager::Instance().GoToStorePage();
  EXPECT_THAT(opened,
              ElementsAre("https://a.example/?q=$(id)", "https://a.example/?q=$(id)", "Pages/help.html#update"));
  platform::onTrace = {};
}

TEST_F(Platform, LinksLeadToPagesThatExist) {
  std::string opened;
  platform::onTrace = [&](std::string_view, std::string_view url) { opened = url; };
  for (const records::AppCommonConfig& row : framework::AppCommonConfigModel::Instance().List()) {
    if (!row.value().starts_with("Pages/")) continue;
    opened.clear();
    PlatformBridgeManager::Instance().OpenConfiguredLink(row.key());
    EXPECT_EQ(opened, row.value());
    const std::string file = row.value().substr(0, row.value().find('#'));
    EXPECT_TRUE(std::filesystem::exists(engine::PackagedFolder() / file)) << file;
  }
  platform::onTrace = {};
}

TEST_F(Platform, TheLocaleGivesCountryAndLanguage) {
  setenv("LC_ALL", "de_AT.UTF-8", 1);
  EXPECT_EQ(PlatformBridgeManager::Instance().GetCountryName(), "at");
  EXPECT_EQ(PlatformBridgeManager::Instance().GetSystemLanguageName(), "de");
  setenv("LC_ALL", "C.UTF-8", 1);
  EXPECT_EQ(PlatformBridgeManager::Instance().GetSystemLanguageName(), "");
  unsetenv("LC_ALL");
}

TEST_F(Platform, TheGalleryStaysInItsFolder) {
  std::vector<bool> saved;
  platform::AndroidBridgeManager::Instance().nativeGalleryListener.saveImageToGalleryCallback =
      [&](bool success, const std::string&) { saved.push_back(success); };
  for (const auto& [album, file] :
       {std::pair{"..", "key"}, {"Cars", "../../key"}, {"/tmp", "a.png"}, {"Cars", "a.png"}})
    PlatformBridgeManager::Instance().SaveBytesToGallery("bytes", album, file);
  EXPECT_THAT(saved, ElementsAre(false, false, false, true));
  EXPECT_EQ(engine::ReadFile(folder / "Gallery/Cars/a.png"), "bytes");
}

TEST_F(Platform, TheLatestSystemDialogGetsTheFirstAnswer) {
  std::string answers;
  for (const char* name : {"first", "second"})
    PlatformBridgeManager::Instance().ShowSystemDialog("Title", name, "No", "Yes",
                                                       [&, name](bool yes) { answers += name + std::to_string(yes); });
  ASSERT_TRUE(Play("text equals PopupDialogPanel/Cancel_Text No\ndismiss PopupDialogPanel/Comfirm_Button"));
  platform::AndroidBridgeManager::Instance().dialogListener.OnDialogPositiveClick();
  EXPECT_EQ(answers, "second1");
}

TEST_F(Platform, WebRequestsCarryTheirParameters) {
  web.RespondWithBody("/login", "welcome");
  std::vector<std::string> results;
  const auto onBody = [&](const std::string& body) { results.push_back(body); };
  const auto onError = [&](const std::string&) { results.push_back("error"); };
  framework::HttpManager& http = framework::HttpManager::Instance();
  http.SendGetRequestWithPath(web.Url("/"), "login", {{"b", "1"}, {"a", "2"}}, onBody, onError);
  AwaitDownloads();
  http.SendPostRequest(web.Url("/login"), {{"name", "a&b"}}, onBody, onError);
  AwaitDownloads();
  http.SendPostJsonRequestWithSign(web.Url("/missing"), "{}", "abc", onBody, onError);
  AwaitDownloads();
  EXPECT_THAT(results, ElementsAre("welcome", "welcome", "error"));
  EXPECT_THAT(web.Requests(), ElementsAre(HasSubstr("GET /login?b=1&a=2 "), testing::EndsWith("name=a%26b"),
                                          HasSubstr("Sign: abc\r\n")));
  EXPECT_FALSE(http.IsSafeForTokens("http://127.0.0.1@graph.example/"));
  EXPECT_FALSE(http.IsSafeForTokens("http://127.0.0.1.example/"));
}

TEST_F(Platform, PicturesShareADownloadAndTheLatestRequestWins) {
  web.RespondWithBody("/small", engine::Picture(2, 2).ToPng());
  web.RespondWithBody("/large", engine::Picture(8, 8).ToPng());
  ImageDownloadManager& pictures = ImageDownloadManager::Instance();
  engine::Image& changed = NewImage();
  engine::Image& destroyed = NewImage();
  engine::Image& patient = NewImage();
  pictures.SetImageFromUrl(web.Url("/large"), NewImage());
  AwaitDownloads();
  for (engine::Image* image : {&destroyed, &changed, &patient}) pictures.SetImageFromUrl(web.Url("/small"), *image);
  pictures.SetImageFromUrl(web.Url("/large"), changed);
  host->GetWorld().Destroy(destroyed.GetObject());
  AwaitDownloads();
  EXPECT_EQ(WidthShownBy(changed), 8);
  EXPECT_EQ(WidthShownBy(patient), 2);
  EXPECT_EQ(web.Requests().size(), 2u);
}

TEST_F(Platform, BadPicturesAndDamagedCacheFilesDoNoHarm) {
  const std::string png = engine::Picture(2, 2).ToPng();
  const auto cacheFile = [&](const std::string& path) {
    return folder / "img" / framework::HashUtils::MD5(web.Url(path));
  };
  engine::WriteFile(folder / "local.png", png);
  engine::WriteFile(cacheFile("/cached"), png);
  engine::WriteFile(cacheFile("/damaged"), "rubbish");
  web.RespondWithBody("/damaged", png);
  web.RespondWithBody("/text", "no picture");
  web.RespondWithBody("/huge", png + std::string(2 << 20, '\0'));
  const std::pair<std::string, float> cases[] = {
      {folder / "local.png", 0}, {"file://" + (folder / "local.png").string(), 0},
      {web.Url("/text"), 0},     {web.Url("/huge"), 0},
      {web.Url("/missing"), 0},  {web.Url("/cached"), 2},
      {web.Url("/damaged"), 2}};
  for (const auto& [url, width] : cases) {
    engine::Image& image = NewImage();
    ImageDownloadManager::Instance().SetImageFromUrl(url, image);
    AwaitDownloads();
    EXPECT_EQ(WidthShownBy(image), width) << url;
  }
  EXPECT_EQ(engine::ReadFile(cacheFile("/damaged")), png);
  EXPECT_FALSE(std::filesystem::exists(cacheFile("/text")));
}

}  // namespace
