#pragma once
#include <filesystem>

namespace workshop {

/// Writes one contact sheet per environment, named after its scene: all its tracks from the driver's seat.
void DrawEnvironmentSheets(const std::filesystem::path& folder);

}  // namespace workshop
