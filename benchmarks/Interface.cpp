#include <benchmark/benchmark.h>

#include "engine/render/Display.hpp"
#include "engine/storage/Files.hpp"
#include "engine/ui/Text.hpp"
#include "engine/ui/UiStage.hpp"

namespace {

using namespace engine;  // NOLINT: a measurement's own file

/// A screen of 300 elements of which one text changes in every frame, as a race's timer does.
void Frame(benchmark::State& state) {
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
BENCHMARK(Frame)->Name("interface/frame of 300 elements")->Arg(0);
BENCHMARK(Frame)->Name("interface/the same, drawn in software")->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace
