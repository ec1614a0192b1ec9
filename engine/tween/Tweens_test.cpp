#include "engine/tween/Tweens.hpp"

#include <gmock/gmock.h>

namespace engine {
namespace {

using testing::ElementsAre;
using testing::FloatNear;
using testing::Pointwise;

class Sheet : public Component {
 public:
  FIELDS(Sheet)
  FIELD(float, alpha, 1);
};

class TweensTest : public testing::Test {
 protected:
  TweensTest() {
    types.Add<Sheet>();
    world = std::make_unique<World>(types);
    tweens = &world->AddSystem<Tweens>(*world);
    world->onError = [this](const std::string& text) { errors.push_back(text); };
    object = &world->Create("Box");
    sheet = &object->Add<Sheet>();
  }
  void Pass(float seconds) {
    for (int i = 0; i < std::lround(seconds * 100); ++i) world->Frame(0.01f);
  }
  std::function<void()> Note(std::string what) {
    return [this, what] { calls.push_back(what); };
  }

  ComponentTypes types;
  std::unique_ptr<World> world;
  Tweens* tweens = nullptr;
  Object* object = nullptr;
  Sheet* sheet = nullptr;
  std::vector<std::string> calls;
  std::vector<std::string> errors;
};

TEST(Ease, KeepsItsEndsAndItsShape) {
  const struct {
    Ease ease;
    float quarter;
    float half;
  } cases[] = {{Ease::Linear, 0.25f, 0.5f},
               {Ease::InSine, 0.0761f, 0.2929f},
               {Ease::OutSine, 0.3827f, 0.7071f},
               {Ease::InCubic, 0.0156f, 0.125f},
               {Ease::OutCubic, 0.5781f, 0.875f},
               {Ease::InExponential, 0.0055f, 0.0313f},
               {Ease::OutExponential, 0.8232f, 0.9688f},
               {Ease::InBack, -0.0641f, -0.0877f},
               {Ease::OutBack, 0.8174f, 1.0877f},
               {Ease::InBounce, 0.0273f, 0.2344f},
               {Ease::OutBounce, 0.4727f, 0.7656f}};
  for (const auto& [ease, quarter, half] : cases) {
    SCOPED_TRACE(NamesOf(ease)[static_cast<size_t>(ease)]);
    EXPECT_EQ(Eased(ease, 0), 0);
    EXPECT_NEAR(Eased(ease, 0.25f), quarter, 1e-4f);
    EXPECT_NEAR(Eased(ease, 0.5f), half, 1e-4f);
    EXPECT_EQ(Eased(ease, 1), 1);
    for (float time = 0; time < 1; time += 0.001f)
      EXPECT_NEAR(Eased(ease, time), Eased(ease, time + 0.001f), 0.02f) << "jumps at " << time;
  }
}

TEST_F(TweensTest, SegmentsRunInOrderFromTheCurrentValue) {
  tweens->Play(Change<&Sheet::alpha>(*sheet, 0, 0.2f)
                   .With(Move(*object, {10, 0, 0}, 0.1f))
                   .Then(Note("gone"))
                   .Wait(0.1f)
                   .Then(Change<&Sheet::alpha>(*sheet, 0.5f, 0.1f).Delay(0.1f))
                   .Then(Note("back")));
  Pass(0.1f);
  EXPECT_NEAR(sheet->alpha, 0.5f, 1e-4f);
  EXPECT_EQ(object->LocalPosition(), Vec3(10, 0, 0));
  Pass(0.1f);
  EXPECT_EQ(sheet->alpha, 0);
  EXPECT_THAT(calls, ElementsAre("gone"));
  sheet->alpha = 1;  // read again by the last part
  Pass(0.25f);
  EXPECT_NEAR(sheet->alpha, 0.75f, 1e-4f);
  Pass(0.05f);
  EXPECT_EQ(sheet->alpha, 0.5f);
  EXPECT_THAT(calls, ElementsAre("gone", "back"));
}

TEST_F(TweensTest, OneLongFrameEndsEverythingInOrder) {
  tweens->Play(Change<&Sheet::alpha>(*sheet, 0, 1).Then(Note("a")).Then(Move(*object, {1, 0, 0}, 1)).Then(Note("b")));
  world->Frame(10);
  EXPECT_EQ(sheet->alpha, 0);
  EXPECT_EQ(object->LocalPosition(), Vec3(1, 0, 0));
  EXPECT_THAT(calls, ElementsAre("a", "b"));
}

TEST_F(TweensTest, RealTimeTweensRunDuringPause) {
  world->timeScale = 0;
  tweens->Play(Change<&Sheet::alpha>(*sheet, 0, 0.1f));
  tweens->Play(Move(*object, {1, 0, 0}, 0.1f).InGameTime());
  Pass(0.1f);
  EXPECT_EQ(sheet->alpha, 0);
  EXPECT_EQ(object->LocalPosition(), Vec3());
  world->timeScale = 0.5f;
  Pass(0.1f);
  EXPECT_NEAR(object->LocalPosition().x, 0.5f, 1e-4f);
}

TEST_F(TweensTest, EndsSilentlyWithItsTargetOrOwner) {
  Object& other = world->Create("Other");
  const Playing lone = tweens->Play(Change<&Sheet::alpha>(*sheet, 0, 0.1f).Then(Note("lone")));
  const Playing both = tweens->Play(Move(*object, {1, 0, 0}, 0.2f)
                                        .With(Move(other, {1, 0, 0}, 0.1f))
                                        .With(Scale(other, {}, 0.1f))
                                        .Then(Note("both")));
  const Playing owned = tweens->Call(0.1f, Note("owned"), *sheet);
  tweens->Call(0.1f, Note("free"));
  Pass(0.05f);
  world->Destroy(*object);
  EXPECT_TRUE(lone && both && owned);
  Pass(0.05f);
  EXPECT_FALSE(lone || owned);
  EXPECT_EQ(other.LocalPosition(), Vec3(1, 0, 0));
  Pass(0.1f);
  EXPECT_FALSE(both);
  EXPECT_THAT(calls, ElementsAre("free", "both"));
  EXPECT_TRUE(errors.empty());
}

TEST_F(TweensTest, StopsWithoutCompleting) {
  Playing itself;
  itself = tweens->Play(Tween().Then([&] { tweens->Stop(itself); }).Then(Note("never")));
  const Playing fade = tweens->Play(Change<&Sheet::alpha>(*sheet, 0, 0.1f).Then(Note("never")));
  const Playing move = tweens->Play(Move(*object, {1, 0, 0}, 0.1f));
  Pass(0.05f);
  tweens->StopAll(*sheet);
  EXPECT_FALSE(fade);
  EXPECT_TRUE(move);
  tweens->Stop(move);
  tweens->Stop(move);
  Pass(0.2f);
  EXPECT_NEAR(sheet->alpha, 0.5f, 1e-4f);
  EXPECT_NEAR(object->LocalPosition().x, 0.5f, 1e-4f);
  EXPECT_TRUE(calls.empty());
}

TEST_F(TweensTest, RepeatsFromTheFirstStart) {
  const Playing twice = tweens->Play(Move(*object, {1, 0, 0}, 0.1f).Then(Note("turn")).Loop(2));
  const Playing endless = tweens->Play(Change<&Sheet::alpha>(*sheet, 0, 0.1f).Loop());
  Pass(0.15f);
  EXPECT_NEAR(object->LocalPosition().x, 0.5f, 1e-4f);
  world->Frame(100);
  EXPECT_FALSE(twice);
  EXPECT_TRUE(endless);
  EXPECT_THAT(calls, ElementsAre("turn", "turn"));
}

TEST_F(TweensTest, TravelsAtEvenSpeedThroughItsPoints) {
  const Vec3 points[] = {{0, 0, 0}, {1, 0, 0}, {4, 0, 0}};
  tweens->Play(MoveAlong(*object, points, 0.4f));
  std::vector<float> places;
  for (int i = 0; i < 5; ++i, Pass(0.1f)) {
    world->Frame(0);
    places.push_back(object->Position().x);
  }
  EXPECT_THAT(places, Pointwise(FloatNear(1e-3f), {0.0f, 1.0f, 2.0f, 3.0f, 4.0f}));

  const Vec3 bend[] = {{0, 0, 0}, {2, 2, 0}, {4, 0, 0}};
  tweens->Play(MoveAlong(*object, bend, 0.2f));
  Pass(0.1f);
  EXPECT_LT(Distance(object->Position(), {2, 2, 0}), 0.05f);
}

TEST_F(TweensTest, CountsWholeNumbersAndReportsErrors) {
  int64_t shown = 0;
  tweens->Play(Count<int64_t>(0, 9'000'000'000'000'001, 0.1f, [&](int64_t value) { shown = value; }));
  tweens->Call(0, [] { throw std::runtime_error("no such prize"); });
  Pass(0.1f);
  EXPECT_EQ(shown, 9'000'000'000'000'001);
  EXPECT_THAT(errors, ElementsAre("tween: no such prize"));
}

}  // namespace
}  // namespace engine
