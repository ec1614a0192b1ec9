#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <filesystem>

#include "engine/storage/Files.hpp"
#include "workshop/Commands.hpp"

namespace workshop {
namespace {

/// Milliseconds of a fixed calibration workload. Results divided by it are comparable across machines and system load.
double Yardstick() {
  double best = 1e9;
  std::vector<uint32_t> numbers(200000);
  for (int run = 0; run < 5; ++run) {
    const auto start = std::chrono::steady_clock::now();
    uint32_t number = 1;
    for (uint32_t& next : numbers) {
      number = number * 1664525 + 1013904223;  // a linear congruential generator
      next = number;
    }
    std::sort(numbers.begin(), numbers.end());
    benchmark::DoNotOptimize(numbers.data());
    best = std::min(best, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
  }
  return best;
}

/// Why a run has failed; empty if it hasn't. Google Benchmark 1.8 renamed the fields.
std::string Failure(const auto& run) {
  if constexpr (requires { run.skipped; })
    return run.skipped ? run.skip_message : "";
  else
    return run.error_occurred ? run.error_message : "";
}

/// A Google Benchmark reporter that prints one JSON object per result.
class JsonLines : public benchmark::BenchmarkReporter {
 public:
  bool ReportContext(const Context&) override { return true; }
  void ReportRuns(const std::vector<Run>& runs) override {
    for (const Run& run : runs) {
      if (const std::string failure = Failure(run); !failure.empty()) {
        failed = true;
        std::fprintf(stderr, "%s: %s\n", run.benchmark_name().c_str(), failure.c_str());
        continue;
      }
      const double milliseconds = run.GetAdjustedRealTime() / benchmark::GetTimeUnitMultiplier(run.time_unit) * 1000;
      std::printf(R"({"figure": "%s", "milliseconds": %.4g, "yardsticks": %.4g)", run.run_name.function_name.c_str(),
                  milliseconds, milliseconds / Yardstick());
      for (const auto& [name, counter] : run.counters) std::printf(R"(, "%s": %.4g)", name.c_str(), counter.value);
      if (!run.report_label.empty()) std::printf(R"(, "state": "%s")", run.report_label.c_str());
      std::puts("}");
      std::fflush(stdout);
    }
  }
  bool failed = false;
};

}  // namespace

int Bench(Words words) {
  std::string group;
  CommandLine line("./lab bench");
  line.AddArgument("GROUP", "races, physics, drawing, start, ...; default: all", CommandLine::Text(group));
  line.ParseOrExit(words);
  // The scripts that benchmarks play lie in the source tree, three levels above build/release/packaged.
  std::filesystem::current_path(engine::PackagedFolder() / "../../..");
  JsonLines lines;
  if (benchmark::RunSpecifiedBenchmarks(&lines, group.empty() ? "." : "^" + group + "(/|$)") == 0) {
    std::fprintf(stderr, "There is no group '%s'.\n", group.c_str());
    return 1;
  }
  return lines.failed;
}

}  // namespace workshop
