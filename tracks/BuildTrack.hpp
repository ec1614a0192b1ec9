#pragma once
#include <filesystem>
#include <map>
#include <string>

#include "tracks/Surroundings.hpp"

namespace tracks {

/// The generated files of one track, and its key figures.
struct BuiltTrack {
  std::map<std::string, std::string> files;  ///< contents by path, relative to the content folder
  float length = 0;                          ///< m, one lap
  float seconds = 0;                         ///< estimated flying lap time of a fast car
  float width = 0;                           ///< m, of the road on average
  bool isClockwise = false;
  size_t triangles = 0;
};

/// Builds content/tracks/NAME.yaml. Errors go to the report, with their position on the lap.
BuiltTrack BuildTrack(const std::filesystem::path& content, const std::string& name, Report& report);
/// The same from data in memory; all models are cubes of 1 m.
BuiltTrack BuildTrack(const std::string& name, const TrackDrawing& drawing, const Surroundings& surroundings,
                      Report& report);

}  // namespace tracks
