// Compiles the designers' tables for the packaged data: compile_tables SOURCES OUTPUT
#include "tables/CompileTables.hpp"

#include <cstdio>

#include "engine/core/Log.hpp"
#include "engine/storage/Files.hpp"

int main(int count, char** arguments) {
  if (count != 3) {
    std::fprintf(stderr, "Usage: compile_tables SOURCES OUTPUT\n");
    return 2;
  }
  engine::SetLogSink([](engine::LogLevel, std::string_view) {});  // the faults tell all that the log would, and where
  tables::Faults faults;
  const tables::CompiledTables compiled = tables::CompileTables(tables::FilesIn(arguments[1]), faults);
  for (const std::string& line : faults.lines) std::fprintf(stderr, "%s\n", line.c_str());
  if (!faults.lines.empty()) return 1;
  for (const auto& [file, bytes] : compiled.files)
    if (!engine::WriteFile(std::filesystem::path(arguments[2]) / file, bytes))
      return std::fprintf(stderr, "%s/%s can't be written\n", arguments[2], file.c_str()), 1;
  return 0;
}
