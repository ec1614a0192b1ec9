// The framework's services for screens and scenes: music, resources, camera rigs, scrolling, events and effects.
#include "engine/audio/Sound.hpp"
#include "engine/input/Input.hpp"
#include "engine/render/Animator.hpp"
#include "engine/render/SceneSprite.hpp"
#include "engine/ui/controls/Button.hpp"
#include "framework/ResourcesManager.hpp"
#include "framework/Settings.hpp"
#include "framework/bus/PanelManager.hpp"
#include "framework/cameras/CameraManager.hpp"
#include "framework/cameras/CameraTouch.hpp"
#include "framework/effects/ButtonEffects.hpp"
#include "framework/effects/ButtonSlideFillEffect.hpp"
#include "framework/effects/Decorations.hpp"
#include "framework/events/EventUtil.hpp"
#include "framework/scenes/LanguageManager.hpp"
#include "framework/scenes/ScreenManager.hpp"
#include "framework/screens/CommonConsumeManager.hpp"
#include "framework/screens/GUIUtils.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/screens/UITransitionManager.hpp"
#include "framework/sound/AudioManager.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/ScreenUtils.hpp"
#include "framework/utils/SortingLayerUtil.hpp"
#include "framework/utils/TransformUtils.hpp"
#include "tests/GameRun.hpp"

namespace {

using namespace framework;
using engine::Element;
using engine::InputEvent;
using engine::Object;

class Services : public tests::GameRun {
 protected:
  void Begin(int width = 1920, int height = 1080) {
    options.width = width;
    options.height = height;
    Start();
    Send("PopupWarningPanel_Close");
    Send("SplashBackgroundPanel_Close");
    Seconds(0.5f);
  }
  Object& Show(std::string_view text) {
    engine::Report report{"test", {}};
    const auto shown = host->GetWorld().Get<engine::Templates>().Parse(text, report);
    if (!shown) throw std::runtime_error(report.lines.front());
    Object& copy =
        host->GetWorld().Copy(shown->Root(), &UICanvasManager::Instance().GetPanelLayer(PanelLayer::ViewLayer));
    Frames(1);
    return copy;
  }
  void Point(InputEvent::Kind kind, engine::Vec2 at = {960, 540}) {
    host->GetWorld().Get<engine::Input>().FeedPointer(kind, at);
    Frames(1);
  }
};

TEST_F(Services, MusicFollowsTheVolumeSetting) {
  Begin();
  host->GetWorld().timeScale = 0;
  AudioManager& audio = AudioManager::Instance();
  const engine::AudioSource& music = audio.MusicSource();
  audio.SetMusicVolume(0.4f);
  audio.PlayMusic(AudioPathConst::Music_BassOdyssey, false);
  EXPECT_EQ(music.volume, 0);
  Seconds(10);
  audio.PlayMusic(AudioPathConst::Music_BassOdyssey, false);  // keeps playing
  EXPECT_NEAR(music.volume, 0.2f, 0.001f);
  Seconds(11);
  EXPECT_EQ(music.volume, 0.4f);

  audio.StopMusic(true);
  Seconds(0.5f);
  audio.PlayMusic(AudioPathConst::Music_NebulaDrift, false);
  audio.SetMusicVolume(0.7f);
  Seconds(2);
  EXPECT_TRUE(music.IsPlaying());
  EXPECT_EQ(music.clip->path, AudioPathConst::Music_NebulaDrift);
  EXPECT_EQ(music.volume, 0.7f);

  audio.StopMusic(true);
  audio.SetMusicVolume(0.5f);
  Seconds(1.1f);
  EXPECT_FALSE(music.IsPlaying());

  int ends = 0;
  for (const bool stopped : {false, true}) {
    audio.PlayMusic(AudioPathConst::GetBonus, true, [&] { ++ends; });
    if (stopped) audio.StopMusic(false);
    Seconds(music.clip->Length() + 0.1f);
    audio.StopMusic(false);
    EXPECT_EQ(ends, 1);
  }
}

TEST_F(Services, EqualSoundsAtOnceCountAsOne) {
  Begin();
  const engine::Mixer& mixer = host->GetWorld().Get<engine::Sound>().GetMixer();
  const size_t before = mixer.PlayingCount();
  for (const char* sound : {AudioPathConst::GetBonus, AudioPathConst::GetBonus, AudioPathConst::LevelUp})
    AudioManager::Instance().PlaySound(sound);
  EXPECT_EQ(mixer.PlayingCount(), before + 2);
  Seconds(0.1f);
  AudioManager::Instance().PlaySound(AudioPathConst::GetBonus);
  EXPECT_EQ(mixer.PlayingCount(), before + 3);
}

TEST_F(Services, SoundsFollowTheVolumeSetting) {
  options.record = folder / "heard.wav";
  Begin();
  engine::Mixer& mixer = host->GetWorld().Get<engine::Sound>().GetMixer();
  for (const float volume : {0.5f, 0.0f}) {
    AudioManager::Instance().SetAudioVolume(volume);
    Seconds(0.1f);
    mixer.TakeRecording();
    AudioManager::Instance().PlaySound(AudioPathConst::GetBonus);
    Seconds(0.5f);
    EXPECT_EQ(std::ranges::max(mixer.TakeRecording()) > 0.01f, volume > 0);
  }
}

TEST_F(Services, ResourcesOutlastAReleaseAndMissingOnesReadAsNone) {
  Begin();
  ResourcesManager& resources = ResourcesManager::Instance();
  const std::weak_ptr<engine::Sprite> sprite = resources.LoadSprite("UI/Icons/rocket");
  resources.UnloadRes();
  std::vector<engine::Asset<engine::Sprite>> answers;
  const auto take = [&](engine::Asset<engine::Sprite> loaded) { answers.push_back(loaded); };
  ASSERT_FALSE(sprite.expired());
  resources.LoadAsset<engine::Sprite>("UI/Icons/rocket", take);
  resources.LoadAsset<engine::Sprite>("nothing", take);
  resources.LoadAsset<engine::Sprite>("in a bundle", take, true);
  EXPECT_THAT(answers, testing::ElementsAre(sprite.lock(), nullptr));
}

TEST_F(Services, CamerasAndCanvasFollowTheWindow) {
  Begin(2400, 1080);
  const engine::Camera& camera = *CameraManager::Instance().MainCamera();
  EXPECT_FLOAT_EQ(camera.size, 5.4f);
  EXPECT_FLOAT_EQ(camera.fieldOfView, 60);
  host->GetWorld().Get<engine::Display>().Resize(2048, 1536);
  host->GetWorld().Get<engine::Screen>() = engine::Screen::Whole(2048, 1536);
  Frames(1);
  EXPECT_FLOAT_EQ(camera.size, 7.2f);
  EXPECT_FLOAT_EQ(camera.fieldOfView, 80);
  EXPECT_TRUE(ScreenUtils::IsSquareScreen());
  EXPECT_EQ(ScreenManager::Instance().SceneHeight(), 1536);
}

TEST_F(Services, ADragOverTheWholeScreenRotatesTheViewOnceAtMostAndATapNever) {
  Begin(2400, 1080);
  Object& rig = host->GetWorld().Create("rig");
  rig.Add<CameraHorizontalPivot>();
  const auto rotationOfDrag = [&](int frames) {
    float turned = 0;
    Point(InputEvent::PointerDown, {0, 500});
    for (int i = 1; i < 400; ++i) {
      const engine::Vec3 before = rig.Forward();
      const engine::Vec2 at{2400.0f * static_cast<float>(std::min(i, frames)) / static_cast<float>(frames), 500};
      Point(i == frames + 1 ? InputEvent::PointerUp : InputEvent::PointerMove, at);
      turned += Distance(before, rig.Forward()) / engine::kDegrees;
    }
    return turned;
  };
  EXPECT_EQ(rotationOfDrag(2), 0);
  const float turned = rotationOfDrag(30);
  EXPECT_GT(turned, 180);
  EXPECT_LT(turned, 360);
}

TEST_F(Services, APinchOnlyZoomsAndATiltKeepsItsLimits) {
  Begin();
  Object& rig = host->GetWorld().Create("rig");
  rig.Add<CameraHorizontalPivot>();
  rig.Add<CameraPinchZoom>();
  const engine::Camera& camera = rig.Add<engine::Camera>();
  engine::Input& input = host->GetWorld().Get<engine::Input>();
  for (int i = 0; i <= 31; ++i) {
    InputEvent::Kind kind = InputEvent::PointerMove;
    if (i == 0) kind = InputEvent::PointerDown;
    if (i == 31) kind = InputEvent::PointerUp;
    input.FeedPointer(kind, {900 - 20 * static_cast<float>(i), 500}, 1);
    input.FeedPointer(kind, {1000 + 20 * static_cast<float>(i), 500}, 2);
    Frames(1);
  }
  Frames(5);
  EXPECT_EQ(camera.fieldOfView, 15);
  EXPECT_EQ(rig.Forward().x, 0);

  Object& joint = host->GetWorld().Create("joint");
  joint.Add<CameraVerticalSphere>().maximumTilt = 30;
  for (const auto& [way, down] : {std::pair(-20.0f, 0.5f), {20.0f, 0.0f}}) {
    for (int i = 0; i <= 50; ++i)
      Point(i == 0    ? InputEvent::PointerDown
            : i == 50 ? InputEvent::PointerUp
                      : InputEvent::PointerMove,
            {900, 540 + way * static_cast<float>(i - 25)});
    EXPECT_NEAR(-joint.Forward().y, down, 0.001f);
  }
}

TEST_F(Services, NamesInAnyScriptAreReadable) {
  Begin();
  Object& name = *Show("Element: {}\n/Name_Text: {text: Zoë Жук 赛车 שלום, style: text}").Find("Name_Text");
  for (const auto& glyph : name.Get<engine::Text>()->GetLayout({900, 100}, 1).glyphs)
    EXPECT_NE(glyph.index, 0u) << "no font has the letter at byte " << glyph.byteOffset;
}

TEST_F(Services, TextsComeInThePlayersLanguageAndUnits) {
  struct Abroad : SettingsSource {
    LanguageType Language() const override { return LanguageType::Indonesian; }
    SpeedUnitType SpeedUnit() const override { return SpeedUnitType::MPH; }
  } settings;
  Begin();
  const records::LanguageCommonConfig& row = *LanguageCommonConfigModel::Instance().List().begin();
  EXPECT_EQ(LanguageManager::Instance().GetString(row.key()), row.english());
  SetSettingsSource(&settings);
  EXPECT_EQ(LanguageManager::Instance().GetString(row.key()), row.indonesian());
  EXPECT_EQ(SpeedUnitUtils::GetCurrentSpeedUnitDisplayFromKPH(100), "62.1mph");
  SetSettingsSource(nullptr);
  EXPECT_EQ(LanguageManager::Instance().GetString("no such key"), "");
}

class Shapes : public Services, public testing::WithParamInterface<int> {};
INSTANTIATE_TEST_SUITE_P(Height, Shapes, testing::Values(720, 1080, 1440));

TEST_P(Shapes, SnapTargetsAreOnScreen) {
  Begin(GetParam() * 16 / 9, GetParam());
  Object& view =
      Show("Element: {}\n/Row: {left: 0, size: [4000, 200], row: 0, /Cell $i: {repeat: 10, size: [400, 200]}}");
  Object& row = *view.Find("Row");
  for (const auto& cell : row.Children()) {
    const Element& target = *cell->Get<Element>();
    UIScrollViewUtils::HorizontalSnapTo(*view.Get<Element>(), *row.Get<Element>(), target, 400);
    Seconds(0.6f);
    EXPECT_NEAR(cell->Position().x / static_cast<float>(options.width), 0.5f, 0.5f - 199.0f / 1920) << cell->name;
  }
  EXPECT_TRUE(ScreenUtils::IsUIInsideOfScreen(*row.Find("Cell 6")->Get<Element>()));
  EXPECT_FALSE(ScreenUtils::IsUIInsideOfScreen(*row.Find("Cell 5")->Get<Element>()));
  EXPECT_EQ(TransformUtils::GetIndexProgress(100, 10, 0, 4, 4), 1);
  EXPECT_FLOAT_EQ(TransformUtils::GetIndexProgress(100, 10, 2, 8, 4), 0.45f);
}

TEST_F(Services, ButtonsShrinkByTheirSize) {
  Begin();
  for (const auto& [size, zoom] : {std::pair("[300, 100]", 0.85f), {"[500, 200]", 0.95f}}) {
    Object& button = *Show(std::string("Element: {}\n/Go: {use: Primary, size: ") + size + "}").Find("Go");
    AddButtonEffects(button);
    EXPECT_TRUE(button.Get<ButtonSound>());
    Point(InputEvent::PointerDown);
    Seconds(0.2f);
    EXPECT_EQ(button.Get<Element>()->zoom, zoom);
    Point(InputEvent::PointerUp);
    Seconds(0.2f);
    EXPECT_EQ(button.Get<Element>()->zoom, 1);
  }
}

TEST_F(Services, AHighlightSlidesThroughItsButtonAlsoWhenFocusComes) {
  Begin();
  Object& button =
      Show("Element: {}\nImage: {}\nButtonSlideFillEffect: {}\n/SelectedImage: {Image: {}}\n/Name_Text: {style: text}");
  const engine::Image& highLight = *button.Find("SelectedImage")->Get<engine::Image>();
  const engine::Text& text = *button.Find("Name_Text")->Get<engine::Text>();
  Point(InputEvent::PointerDown);
  Seconds(0.3f);
  EXPECT_EQ(std::tuple(highLight.fillAmount, highLight.fillOrigin, text.color.r), std::tuple(1, 0, 0));
  Point(InputEvent::PointerUp);
  button.Get<ButtonSlideFillEffect>()->ShowFocusingEffect(1.1f, true);
  Seconds(0.3f);
  EXPECT_EQ(std::tuple(highLight.fillAmount, highLight.fillOrigin, text.color.r), std::tuple(0, 1, 0));
  EXPECT_EQ(button.LocalScale().x, 1.1f);
}

TEST_F(Services, ClicksPassThroughAndOn) {
  Begin();
  Object& all = Show(
      "Element: {}\n/Far: {ClickListener: {}}\n/Low_Image: {ClickConnector: {listener: Far}}\n/High_Image: "
      "{}\n/Top_Image: {ClickPenetrater: {}}");
  std::string story;
  ClickListener::Get(*all.Find("Far")).onClick = [&](engine::UiEvent&) { story += "low "; };
  EventTriggerListener::Get(*all.Find("High_Image")).onClick = [&](engine::UiEvent&, Object& object) {
    story += object.name + " ";
  };
  for (const bool once : {true, false}) {
    ClickPenetrater::Get(*all.Find("Top_Image")).isPenetrateOnce = once;
    Point(InputEvent::PointerDown);
    Point(InputEvent::PointerUp);
  }
  EXPECT_EQ(story, "High_Image High_Image low ");
}

TEST_F(Services, SceneObjectsReceiveClicksThroughACameraRaycast) {
  Begin();
  PanelManager::Instance().CloseAllOpenedPanel();  // the launch screens would take the click
  Seconds(1);
  Object& box = host->GetWorld().Create("box");
  box.SetPosition({0, 0, 10});
  int clicks = 0;
  EventListener::GetForm3D(box).onClick = [&](engine::UiEvent&) { ++clicks; };
  EventUtil::AddCamera3DRaycaster(host->GetWorld().Create("eye").Add<engine::Camera>());
  Frames(2);
  for (const engine::Vec2 at : {engine::Vec2{960, 540}, {100, 540}}) {
    Point(InputEvent::PointerDown, at);
    Point(InputEvent::PointerUp, at);
  }
  EXPECT_EQ(clicks, 1);

  Object& banner = host->GetWorld().Create("banner");  // behind the box, and 40 m wide
  banner.SetPosition({0, 0, 15});
  engine::SceneSprite& sprite = banner.Add<engine::SceneSprite>();
  sprite.picture = std::make_shared<engine::Picture>(40, 1);
  sprite.pixelsPerUnit = 1;
  int bannerClicks = 0;
  EventListener::GetForm2D(sprite).onClick = [&](engine::UiEvent&) { ++bannerClicks; };
  Frames(2);
  for (const engine::Vec2 at : {engine::Vec2{960, 540}, {100, 540}, {100, 900}}) {
    Point(InputEvent::PointerDown, at);
    Point(InputEvent::PointerUp, at);
  }
  EXPECT_EQ(bannerClicks, 1);
}

TEST_F(Services, DecorationsKeepTheirTimes) {
  Begin();
  Object& all = Show(
      "Element: {}\n/A: {}\n/B: {}\n/Coin: {}\n/Glint: {Animator: {animations: [{trigger: IsHighLightOn, seconds: "
      "0.5}]}, StreamHighLight: {}}");
  CanvasGroupFloatingAnimation captions({all.Find("A"), all.Find("B")}, 1, 40);
  captions.StartFloating();
  UIFly::AddFlyDownScaleEffects(*all.Find("Coin"), {0, 0, 0}, {100, 0, 0});
  std::string story;
  UITransitionManager::Instance().ShowBlackTransition([&] { story += "black "; }, [&] { story += "clear "; });
  GUIUtils::OnGUIText("note");
  for (int i = 0; i < 4; ++i) {
    Seconds(1.1f);
    story += all.Find("A")->IsActive() ? "A" : "B";
    story += all.Find("Glint")->Get<engine::Animator>()->IsPlaying("IsHighLightOn") ? "* " : " ";
  }
  EXPECT_EQ(story, "black clear A* B B A* ");
  EXPECT_FALSE(all.Find("Coin"));
  for (const PanelLayer layer : {PanelLayer::GMLayer, PanelLayer::LoadingLayer})
    EXPECT_TRUE(UICanvasManager::Instance().GetPanelLayer(layer).Children().empty());
  EXPECT_THAT(errors, testing::IsEmpty());
}

TEST_F(Services, AnEntityIsInitializedBeforeItsOwnerSeesIt) {
  Begin();
  struct PayButton : EntityBase {
    void InitGameObjectInfo() override { prefabPath = "Prefabs/Common/UIMask/BlackMask"; }
    void Awake() override { Name = image ? "bound" : ""; }
    void Init(Object& under, records::ConsumeModuleType, int id, Callback, Callback, Callback) {
      TransformUtils::SetParent(*gameObject, &under);
      Name += std::to_string(id);
    }
    Bound<engine::Image> image{this, "."};
  };
  Object& parent = Show("Element: {}");
  CommonConsumeManager& manager = CommonConsumeManager::Instance();
  EXPECT_FALSE(manager.CreateCommonConsumeButton<PayButton>(nullptr, records::ConsumeModuleType::StoreItem, 7));
  const auto button = manager.CreateCommonConsumeButton<PayButton>(&parent, records::ConsumeModuleType::StoreItem, 7);
  EXPECT_EQ(button->Name, "bound7");
  button->Destroy();
  EXPECT_TRUE(parent.Children().empty());
}

TEST_F(Services, SortingLayersReachOnlyTheirKind) {
  Begin();
  Object& root = Show("SceneSprite: {}\n/Smoke: {Particles: {}}");
  SortingLayerUtil::SetAllSortingLayer(root, 1, 2);
  SortingLayerUtil::SetSpriteSortingLayer(root, 3, 4);
  EXPECT_EQ(root.Get<engine::Drawable>()->sortingLayer, 3);
  EXPECT_EQ(root.Find("Smoke")->Get<engine::Drawable>()->order, 2);
}

}  // namespace
