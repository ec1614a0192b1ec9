// Lifetimes of panels, entities and their callbacks. Most valuable under the address sanitizer.
#include <gmock/gmock.h>

#include "engine/audio/Sound.hpp"
#include "engine/render/Renderer.hpp"
#include "engine/storage/Files.hpp"
#include "engine/ui/Ui.hpp"
#include "engine/ui/controls/InputField.hpp"
#include "engine/ui/elements/Screen.hpp"
#include "framework/busy/BlockUIInput.hpp"
#include "framework/busy/NetworkLoading.hpp"
#include "framework/effects/ButtonEffects.hpp"
#include "framework/launch/Types.hpp"
#include "framework/popups/PopupWindow.hpp"
#include "framework/screens/CellList.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/screens/UIModuleManager.hpp"
#include "framework/sound/AudioManager.hpp"
#include "framework/testing/GameFixture.hpp"

namespace framework {
namespace {

using engine::Object;

std::string calls;  // the callbacks that ran, in order

// Throws the first reported line when the template doesn't parse, so a mistake in a test's YAML
// shows up as such and not as a null pointer later.
Object& FromYaml(std::string_view yaml, Object* parent) {
  engine::Report report{"test", {}};
  const auto parsed = GameWorld().Get<engine::Templates>().Parse(yaml, report);
  if (!parsed) throw std::runtime_error(report.lines.front());
  return GameWorld().Copy(parsed->Root(), parent);
}

// An entity that logs what happens to it. The instance count shows when its memory is really
// freed, which a handle can't tell, since that turns false earlier.
struct Cell : EntityBase {
  static inline int instances = 0;
  Cell() { ++instances; }
  ~Cell() override { --instances; }
  void CreateGameObject() override {
    gameObject = FromYaml("Element: {size: [200, 100]}\nButton: {}\nImage: {}", parent.Get());
  }
  void RegisterListener() override { Listen<&Cell::Hear>("Ping", this); }
  void OnDestroy() override { calls += "destroy "; }
  void Hear() { calls += "ping "; }
  void Init(const std::string& name) {
    Name = name;
    // Logs the name captured at binding next to the current one. A listener left over from an
    // earlier use of a recycled cell would show up as "0=500".
    OnClick(button, [this, name] { calls += name + "=" + Name + " "; });
  }
  Bound<engine::Button> button{this, "."};
};

struct ShopPanel : PanelBase {
  explicit ShopPanel(UIModuleBase& module)
      : PanelBase(module, {.animationType = PanelAnimationType::FadeOut, .needShowPanelSound = false}) {}
  void CreateGameObject() override {
    gameObject = FromYaml(R"(
Element: {}
/Buy_Button: {Image: {}, size: 200}
/Name_InputField: {Image: {}, top: 0, size: [300, 80], content: Name_InputField/Name_Text, /Name_Text: {}}
/List:
  LoopVerticalScrollRect: {}
  left: 0
  size: [200, 300]
  /Viewport: {/Content: {flow: Column, top: 0, fitHeight: Content}}
)",
                          &UICanvasManager::Instance().GetPanelLayer(PanelLayer::ViewLayer));
  }
  void Awake() override {
    OnClick(buy, [this] { Note("buy"); });
    // Added straight to the signal and not through Connect, so it doesn't end with the view. If
    // the field still reported an edit after the panel closed, "edited" would appear in the log.
    field->onEndEdit.Add([this](const std::string&) { Note("edited"); });  // unguarded on purpose
  }
  void Ask() {
    PopupMessageManager::Instance().ShowDialog("", "", WhileAlive([this](bool yes) { Note(yes ? "yes" : "no"); }));
  }
  engine::Task NoteLater() {
    // Shorter than kAnimationTime, so one wait of that length is enough for the task to finish.
    co_await engine::RealSeconds(0.1f);
    Note("task");
  }
  void Note(const std::string& what) { calls += what + separator; }

  std::string separator = " ";  // a member to read, so that the sanitizer sees a use after free
  Bound<engine::Button> buy{this, "Buy_Button"};
  Bound<engine::InputField> field{this, "Name_InputField"};
  Bound<engine::LoopVerticalScrollRect> list{this, "List"};
  CellList<Cell> cells;
};

// Makes the protected panel pointer public, so the tests can reach the panel directly.
struct ShopModule : PanelModule<ShopPanel> {
  using PanelModule::panel;
};

class Views : public GameFixture {
 protected:
  // Component types and loaders are registered before Begin, then come the systems, and last the
  // managers, which build their objects in that world. The canvas has to exist before the shop
  // opens, because ShopPanel puts itself on one of its layers.
  Views() : GameFixture(engine::PackagedFolder()) {
    AddTypes(types);
    engine::Ui::RegisterComponents(types);
    engine::Sound::AddTypes(types);
    engine::Renderer::RegisterLoaders(resources);
    engine::Ui::RegisterLoaders(resources);
    engine::Sound::RegisterLoaders(resources);
    Begin();
    world->Provide(screen);
    world->AddSystem<engine::Input>(*world);
    world->AddSystem<engine::Ui>(*world, nullptr);
    // Plays without an output device, yet sources still report whether they are playing.
    world->AddSystem<engine::Sound>(*world, engine::Mixer::Output::None);
    UICanvasManager::Instance().Init();
    AudioManager::Instance().Init();
    ProvideScreens();
    UIModuleManager::Instance().Init();
    shop.OpenPanel({});
    // Lets the opening animation end and then empties the log, so each test starts with an open
    // panel and no recorded calls.
    Frames(kAnimationTime);
    calls.clear();
  }
  void Select(const engine::Component& control) {
    UICanvasManager::Instance().EventSystem()->Select(&control.GetObject());
  }
  // Feeds press and release together and then advances the world, so the key counts as one
  // complete stroke.
  void PressKey(engine::Key key) {
    world->Get<engine::Input>().FeedKey(key, 1);
    world->Get<engine::Input>().FeedKey(key, 0);
    Frames(0.02f);
  }
  // Invokes the button's signal directly, without pointer input, so it works whatever covers the
  // button.
  void ConfirmDialog() {
    const Object& layer = UICanvasManager::Instance().GetPanelLayer(PanelLayer::DialogLayer);
    layer.Find("PopupDialogPanel/Window/Content/Bottom/Comfirm_Button")->Get<engine::Button>()->onClick();
  }

  static constexpr float kAnimationTime = 0.5f;
  engine::Screen screen;
  ShopModule shop;
};

// Checks the life of an entity in three stages: usable without a handle, dead to callers as soon
// as its object is destroyed, and freed at the end of that frame.
TEST_F(Views, AnEntityLivesExactlyAsLongAsItsObject) {
  Object& parent = shop.panel->gameObject->AddChild("Cells");
  MakeEntity<Cell>(parent)->Init("a");  // nobody keeps the handle
  Frames(0.02f);
  Object& object = *parent.Children().front();
  object.Get<engine::Button>()->onClick();
  Send("Ping");
  EXPECT_EQ(std::exchange(calls, ""), "a=a ping ");

  const EntityRef<Cell> cell = EntityOf<Cell>(object);
  const Callback answer = cell->WhileAlive([] { calls += "answer "; });
  // Due at once but still pending when the parent is destroyed, so it must be dropped.
  cell->DelayCall(0, [] { calls += "timer "; });
  world->Destroy(parent);
  EXPECT_FALSE(cell);
  Send("Ping");
  answer();
  // Destroying through a handle that is already dead must do nothing.
  cell.Destroy();
  EXPECT_EQ(Cell::instances, 1);  // one of its methods may still be running
  Frames(0.02f);
  answer();
  EXPECT_EQ(Cell::instances, 0);
  // Neither the message, the guarded callback nor the timer got through. OnDestroy isn't logged
  // either, though the cell went down with its parent.
  EXPECT_EQ(calls, "");
}

// The binding has no matching element, so MakeEntity throws after the template was instantiated.
// The object made by then must be removed from the parent again.
TEST_F(Views, AnEntityThatLacksAnElementLeavesNothingBehind) {
  struct Broken : Cell {
    Bound<engine::Button> missing{this, "Missing_Button"};
  };
  Object& parent = shop.panel->gameObject->AddChild("Cells");
  EXPECT_THROW(MakeEntity<Broken>(parent), std::runtime_error);
  EXPECT_TRUE(parent.Children().empty());
}

// Selecting the field puts it into editing, and closing the panel then takes it away in that
// state. The weak pointer shows that the panel is freed after its fade, and the empty log that the
// unguarded onEndEdit listener didn't run.
TEST_F(Views, APanelMayCloseDuringTyping) {
  Select(*shop.panel->field);
  const std::weak_ptr<ShopPanel> panel = shop.panel;
  shop.ClosePanel({});
  Frames(kAnimationTime);
  EXPECT_TRUE(panel.expired());
  EXPECT_EQ(calls, "");
}

TEST_F(Views, CallbacksEndWhenTheirPanelCloses) {
  shop.panel->Ask();
  shop.panel->Run(shop.panel->NoteLater());
  ConfirmDialog();
  Frames(kAnimationTime);
  // The first half proves that both callbacks work while the panel is open. The dialog answers at
  // once and the task 0.1 seconds later, hence the order.
  EXPECT_EQ(std::exchange(calls, ""), "yes task ");

  // ClosePanel empties the module's pointer, so the closing panel is reached through this
  // reference. It remains valid while the fade out runs.
  ShopPanel& panel = *shop.panel;
  panel.Ask();
  panel.Run(panel.NoteLater());
  shop.ClosePanel({});
  panel.buy->onClick();  // still on screen, fading out
  // Work started after closing must not run either, even though the object still exists.
  panel.DelayCall(0, [] { calls += "timer "; });
  Frames(kAnimationTime);
  // The dialog outlives the panel that asked, so its answer arrives after the panel is gone and
  // WhileAlive has to swallow it.
  ConfirmDialog();
  EXPECT_EQ(calls, "");
}

// The buy button stays selected throughout, so a key press would click it if the modal on top
// didn't hold it back.
TEST_F(Views, KeysDontReachAControlBehindAModal) {
  const struct {
    const char* modal;
    Callback open;
    const char* closeMessage;
  } cases[] = {
      {"dialog", [&] { shop.panel->Ask(); }, "PopupDialogPanel_Close"},
      {"invisible busy indicator",
       [] { NetworkLoadingManager::Instance().ShowLoadingWithDelay(protocol::ESpin_Client2Server); },
       "NetworkLoadingPanel_Hide"},
      {"input block", [] { BlockUIInputManager::Instance().DisableUIInput(); }, "BlockUIInputPanel_Hide"},
  };
  Select(*shop.panel->buy);
  for (const auto& [modal, open, closeMessage] : cases) {
    open();
    PressKey(engine::Key::Return);  // in the very next frame
    PressKey(engine::Key::PadA);
    EXPECT_EQ(calls, "") << modal;
    Send(closeMessage);
    Frames(kAnimationTime);
    PressKey(engine::Key::Return);
    // A single "buy " shows that keys work again once the modal closes, and that the strokes made
    // before weren't merely delayed.
    EXPECT_EQ(std::exchange(calls, ""), "buy ") << modal;
  }
}

// Clearing onClick and binding it anew is what happens to a reused cell, so the sound must not
// depend on a listener that either step removes.
TEST_F(Views, TheClickSoundSurvivesRebinding) {
  const engine::AudioSource& sounds = *world->Find("[AudioManager]")->FindAll<engine::AudioSource>({}).back();
  const EntityRef<Cell> cell = MakeEntity<Cell>(*shop.panel->gameObject);
  AddButtonEffects(*cell->gameObject);
  cell->button->onClick.Clear();
  cell->Init("a");
  // Makes sure that the later check sees the sound of this click and not one that was already
  // playing.
  ASSERT_FALSE(sounds.IsPlaying());
  cell->button->onClick();
  EXPECT_TRUE(sounds.IsPlaying());
}

TEST_F(Views, AListRecyclesItsCells) {
  engine::LoopScrollRect& list = *shop.panel->list;
  const auto fill = [](Cell& cell, int index) { cell.Init(std::to_string(index)); };
  // The second pass jumps to the middle of the list, so cells made for the first entries have to
  // serve entry 500 and its neighbours.
  for (const int first : {0, 500}) {
    shop.panel->cells.Show(list, 1000, fill, first);
    Frames(0.1f);
    list.Content()->GetObject().Children().front()->Get<engine::Button>()->onClick();
  }
  EXPECT_EQ(calls, "0=0 500=500 ");
  // Cells are 100 high and the list 300, so three fit, or four when the outer ones are cut off.
  // The limit of five leaves one spare, against 1000 entries.
  EXPECT_LE(Cell::instances, 5);
}

}  // namespace
}  // namespace framework
