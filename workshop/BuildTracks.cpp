#include <cstdio>

#include "engine/storage/Files.hpp"
#include "tracks/BuildTrack.hpp"
#include "workshop/Commands.hpp"

namespace workshop {

/// Builds tracks from their definitions into the content folder.
int BuildTracks(Words words) {
  std::vector<std::string> names;
  CommandLine line("./lab track");
  line.AddArguments("NAME", "track definitions in content/tracks", names);
  line.ParseOrExit(words);
  int failures = 0;
  for (const std::string& name : names) {
    engine::Report report;
    const tracks::BuiltTrack track = tracks::BuildTrack("content", name, report);
    for (const std::string& error : report.lines) std::fprintf(stderr, "%s\n", error.c_str());
    failures += !report.Ok();
    if (!report.Ok()) continue;
    size_t bytes = 0;
    for (const auto& [path, data] : track.files) {
      bytes += data.size();
      if (!engine::WriteFile("content/" + path, data)) ++failures;
    }
    std::printf("%s: %.0f m in %.0f s, %s, %.1f m wide, %zu triangles, %.1f MB\n", name.c_str(),
                static_cast<double>(track.length), static_cast<double>(track.seconds),
                track.isClockwise ? "clockwise" : "anticlockwise", static_cast<double>(track.width), track.triangles,
                static_cast<double>(bytes) / 1e6);
  }
  return failures ? 1 : 0;
}

}  // namespace workshop
