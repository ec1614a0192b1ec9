#include <benchmark/benchmark.h>

#include "engine/render/Display.hpp"
#include "engine/storage/Files.hpp"
#include "engine/ui/UiStage.hpp"
#include "engine/ui/controls/ScrollView.hpp"
#include "engine/ui/elements/Text.hpp"

namespace {

using namespace engine;  // NOLINT

/// A screen of 300 elements of which one text changes in every frame, as a race's timer does.
void FrameOfInterface(benchmark::State& state) {
  const std::unique_ptr<Display> display = state.range(0) ? Display::Headless(1920, 1080) : nullptr;
  UiStage stage(Screen(), PackagedFolder(), display.get());
  Object& shown = stage.Show(R"(
Element: {}
/Rows:
  columns: 4
  flow: Grid
  cellSize: [430, 64]
  gap: [10, 6]
  /Row $i:
    repeat: 60
    Image: {fill: cell, radius: box}
    /Place_Text: {text: "$i", style: value, left: 12}
    /Name_Text: {text: Player $i, style: text, left: 80}
    /Time_Text: {text: "1:23.45", style: value, right: 64}
    /Flag_Image: {fill: go, right: 12, size: 40}
)");
  Text& timer = *shown.Find("Rows/Row 0/Time_Text")->Get<Text>();
  int frame = 0;
  for (auto _ : state) {
    timer.text = std::to_string(++frame);
    stage.Frame();
    if (display)
      display->Show();
    else
      benchmark::DoNotOptimize(&stage.world.Get<Ui>().Paint());
  }
}
BENCHMARK(FrameOfInterface)->Name("interface/frame of 300 elements")->Arg(0);
BENCHMARK(FrameOfInterface)->Name("interface/the same, drawn in software")->Arg(1)->Unit(benchmark::kMillisecond);

/// A list of 100 rows that scrolls in every frame, as after a fling.
void Scroll(benchmark::State& state) {
  UiStage stage{Screen(), PackagedFolder()};
  ScrollView& list = *stage
                          .Show(R"(
Element: {}
ScrollView: {horizontal: false}
/Viewport:
  clip: true
  /Content: {left: 0, right: 0, top: 0, column: 12, /Row $i: {repeat: 100, use: ResultRow, width: 100%, name: Player $i}}
)")
                          .Get<ScrollView>();
  int frame = 0;
  for (auto _ : state) {
    list.SetPosition({0, static_cast<float>(++frame % 100) / 100});
    stage.Frame();
    benchmark::DoNotOptimize(&stage.world.Get<Ui>().Paint());
  }
}
BENCHMARK(Scroll)->Name("interface/frame of a list of 100 rows that scrolls");

}  // namespace
