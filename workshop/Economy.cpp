/*
 * Compiles the designers' tables from their sources, installs them for the game's code and runs
 * its generator of suggested rewards and upgrade costs on them, with a given seed.
 */
#include <cstdio>

#include "framework/AppReleaseMode.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/developer/economy_tool/ConfigResourceOutputManager.hpp"
#include "tables/CompileTables.hpp"
#include "workshop/Commands.hpp"

namespace workshop {

/// Writes suggested rewards and upgrade costs for the designers' tables.
int SuggestRewards(Words words) {
  std::string out = "economy";
  int seed = 1;
  bool verbose = false;
  CommandLine line("./lab economy");
  line.Add({"--out", "DIR", "for the text files; other files in it stay", CommandLine::Text(out)});
  line.Add({"--seed", "N", "the same seed gives the same files", CommandLine::Number(seed, 0)});
  line.AddFlag("--verbose", "logs how each amount came about", verbose);
  line.ParseOrExit(words);

  tables::Faults faults;
  tables::CompiledTables compiled = tables::CompileTables(tables::FilesIn("content/tables"), faults);
  // All faults are printed together, so they can be mended in one go, and nothing is generated
  // from tables that have any.
  for (const std::string& fault : faults.lines) std::fprintf(stderr, "%s\n", fault.c_str());
  if (!faults.lines.empty()) return 1;
  framework::SetConfigTables(std::move(compiled.tables));

  framework::AppReleaseMode::isDebugMode = true;
  framework::AppReleaseMode::isEditor = true;
  if (!verbose)
    engine::SetLogSink([](engine::LogLevel level, std::string_view text) {
      // Drops the informational lines and sends the rest to stderr. The copy is needed because a
      // string_view need not end in a null character, which %s relies on.
      if (level != engine::LogLevel::Info) std::fprintf(stderr, "%s\n", std::string(text).c_str());
    });
  return gameplay::ConfigResourceOutputManager::InitConfig(out, static_cast<uint64_t>(seed)) ? 0 : 1;
}

}  // namespace workshop
