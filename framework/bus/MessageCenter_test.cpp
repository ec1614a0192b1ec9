/*
 * Tests message delivery, singleton creation, typed message arguments and the closing of opened
 * panels. Most cases register small listeners that append their letter to one shared string, so
 * that a single comparison checks both who was called and in which order. Others count hook or
 * constructor calls, or collect log lines and sent IDs.
 */
#include "framework/bus/MessageCenter.hpp"

#include <future>
#include <thread>

#include "framework/bus/PanelManager.hpp"
#include "framework/registry/Feature.hpp"
#include "framework/testing/GameFixture.hpp"

namespace framework {
namespace {

/// Unregisters in its last hooks.
struct Leaver : engine::Component {
  FIELDS(Leaver)
  static inline int hooksFinished = 0;
  void Hear() {}
  void Enable() override { Listen<&Leaver::Hear>("x", this); }
  void Disable() override { Leave(); }
  void Destroy() override { Leave(); }
  // Runs once from Disable and once from Destroy, so a full teardown counts two hooks.
  void Leave() {
    Unlisten<&Leaver::Hear>("x", this);
    ++hooksFinished;
  }
};

class Bus : public GameFixture {
 protected:
  Bus() {
    types.Add<Leaver>();
    Begin();
  }

  // The optional callback runs inside the send, which lets a test change the registrations midway.
  struct Listener : MessageTarget {
    Listener(Bus& owner, char letter) : bus(owner), name(letter) {}
    void Hear() {
      bus.heard += name;
      if (then) then();
    }
    Bus& bus;
    char name;
    std::function<void()> then;
  };
  MessageCenter& center = MessageCenter::Instance();
  std::string heard;
  Listener a{*this, 'a'};
  Listener b{*this, 'b'};
  Listener c{*this, 'c'};
};

TEST_F(Bus, TheHighestPriorityComesFirstThenTheLatest) {
  const struct {
    int priorities[3];
    const char* order;
  } cases[] = {{{0, 0, 0}, "cba"}, {{5, 0, 5}, "cab"}};
  // In the second case a and c share priority 5 and c is later, so c precedes a, and b with 0
  // comes last.
  for (const auto& one : cases) {
    Listener* all[] = {&a, &b, &c};
    for (int i = 0; i < 3; ++i) center.Register("x", Handler<&Listener::Hear>(all[i]), one.priorities[i]);
    // If this weren't ignored, b would be called first or twice.
    center.Register("x", Handler<&Listener::Hear>(&b), 99);  // a duplicate is ignored
    Send("x");
    EXPECT_EQ(std::exchange(heard, ""), one.order);
    // The next case needs an empty list, as a listener still registered would keep its old
    // priority.
    for (Listener* listener : all) Unlisten<&Listener::Hear>("x", listener);
  }
}

TEST_F(Bus, ListenersMayComeAndGoDuringASend) {
  auto gone = std::make_unique<Listener>(*this, 'g');
  Listen<&Listener::Hear>("x", &a);
  Listen<&Listener::Hear>("x", gone.get());
  Listen<&Listener::Hear>("x", &b);
  Listen<&Listener::Hear>("x", &c);
  // The first send would go c, b, g, a. While c runs, b is removed and g destroyed, which leaves
  // only a; the new listener has to wait.
  c.then = [&] {
    Unlisten<&Listener::Hear>("x", &b);
    Unlisten<&Listener::Hear>("x", &c);
    gone.reset();
    Listener* late = new Listener(*this, 'l');
    Listen<&Listener::Hear>("x", late);
    // The listener must outlive this lambda to hear the second send, so it is deleted along with
    // the singletons.
    AtSingletonsEnd([late] { delete late; });
  };
  Send("x");
  EXPECT_EQ(heard, "ca");
  Send("x");
  // The second send adds "la": the newcomer registered last and therefore comes before a.
  EXPECT_EQ(heard, "cala");
}

TEST_F(Bus, ConcurrentCallersGetOneSingleton) {
  static std::atomic<int> made;
  struct Slow : Singleton<Slow> {
    Slow() {
      ++made;
      // The delay keeps the constructor busy long enough for the two threads to be likely to
      // overlap.
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
  };
  std::future<Slow*> other = std::async(std::launch::async, [] { return &Slow::Instance(); });
  Slow* own = &Slow::Instance();
  EXPECT_EQ(own, other.get());
  // Resetting the static counter lets the test run again in the same process.
  EXPECT_EQ(made.exchange(0), 1);
}

TEST_F(Bus, AComponentMayUnregisterWhileItIsDestroyed) {
  Listen<&Listener::Hear>("x", &a);
  engine::Object& object = world->Create("leaver");
  object.Add<Leaver>();
  world->Destroy(object);
  Frames(0.02f);
  // Both hooks must finish, although the component unregisters while it is being torn down.
  EXPECT_EQ(std::exchange(Leaver::hooksFinished, 0), 2);
  Send("x");
  EXPECT_EQ(heard, "a");
}

template <template <class> class Base>
class PrivateListener : public Base<PrivateListener<Base>> {
 public:
  bool isListening = false;

 private:
  // Singleton calls this through its own base type, where the method is public, so the private
  // override is still reached.
  void AddListener() override { isListening = true; }
};

TEST_F(Bus, APrivateAddListenerRunsToo) {
  EXPECT_TRUE(PrivateListener<ModelSingleton>::Instance().isListening);
  EXPECT_TRUE(PrivateListener<ProxySingleton>::Instance().isListening);
  EXPECT_TRUE(PrivateListener<ManagerSingleton>::Instance().isListening);
}

enum class Colour { Red = 3 };

TEST_F(Bus, ValuesKeepTheirExactTypeAndAnotherOneIsAnError) {
  std::vector<std::string> errors;
  engine::SetLogObserver([&](engine::LogLevel, std::string_view line) { errors.emplace_back(line); });
  const MessageParams values(
      "text", std::string("more"), Colour::Red, int64_t{7}, [] {}, nullptr);
  EXPECT_EQ(values.GetData<std::string>(0), "text");
  EXPECT_EQ(values.GetData<std::string>(1), "more");
  EXPECT_EQ(values.GetData<Colour>(2), Colour::Red);
  EXPECT_EQ(values.GetData<int64_t>(3), 7);
  EXPECT_TRUE(values.GetData<Callback>(4));
  // Neither a null callback nor a missing argument counts as a type error, hence no log lines so
  // far.
  EXPECT_FALSE(values.GetData<Callback>(5));  // null
  EXPECT_FALSE(values.GetData<Callback>(6));  // not given
  EXPECT_THAT(errors, testing::IsEmpty());

  // Red is 3, so the result 0 shows that a mismatch gives a default value instead of a conversion.
  // The same goes for the 7 stored as a signed integer.
  EXPECT_EQ(values.GetData<int>(2), 0);
  EXPECT_EQ(values.GetData<uint64_t>(3), 0u);
  EXPECT_THAT(errors, testing::ElementsAre(testing::HasSubstr("Colour"), testing::HasSubstr("unsigned long")));
  // The observer refers to the local list of errors and must be gone before that list is.
  engine::SetLogObserver({});
}

// The mail panel is opened twice but closed once. The ID without a listener, the loading panel and
// the refresh message lead to no close message.
TEST_F(Bus, ASceneChangeClosesEveryPanelThatWasOpened) {
  PanelManager::Instance().Init();
  for (const char* id :
       {"MailPanel_Open", "StorePanel_OpenWithCloseCallback", "LoadingPanel_Open", "StorePanel_Refresh"})
    Listen<&Listener::Hear>(id, &a);
  Send("MailPanel_Open");
  Send("NobodyPanel_Open");
  Send("StorePanel_OpenWithCloseCallback");
  Send("MailPanel_Open");
  Send("LoadingPanel_Open");
  Send("StorePanel_Refresh");
  // Drops the opening messages, so that only those sent by the closing are compared.
  sent.clear();
  PanelManager::Instance().CloseAllOpenedPanel();
  EXPECT_EQ(sent, (std::vector<std::string>{"MailPanel_Close", "StorePanel_Close"}));
}

}  // namespace
}  // namespace framework
