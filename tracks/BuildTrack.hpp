#pragma once
#include <filesystem>
#include <map>
#include <string>

#include "tracks/Surroundings.hpp"

namespace tracks {

/// All that was made of a drawing.
struct BuiltTrack {
  std::map<std::string, std::string> files;  ///< by path below the content folder
  float length = 0;                          ///< m, one lap
  float seconds = 0;                         ///< that a quick car takes for a flying lap
  float width = 0;                           ///< m, of the road on average
  bool isClockwise = false;
  size_t triangles = 0;
};

/// Builds the track of content/tracks/NAME.yaml. What is wrong with the drawing goes to the report, and where.
BuiltTrack BuildTrack(const std::filesystem::path& content, const std::string& name, Report& report);
/// The same for a drawing and surroundings that the caller has.
BuiltTrack BuildTrack(const std::string& name, const TrackDrawing& drawing, const Surroundings& surroundings,
                      Report& report);

}  // namespace tracks
