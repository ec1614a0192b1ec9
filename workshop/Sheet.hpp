#pragma once
#include <string>
#include <vector>

#include "engine/render/Picture.hpp"

namespace workshop {

/// Writes a contact sheet: images of one size in a grid, as PNG.
void WriteSheet(const std::string& file, const std::vector<engine::Asset<engine::Picture>>& pictures, int columns);

}  // namespace workshop
