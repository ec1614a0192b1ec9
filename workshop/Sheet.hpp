#pragma once
#include <string>
#include <vector>

#include "engine/render/Picture.hpp"

namespace workshop {

/// Writes pictures of one size beside each other, as PNG.
void WriteSheet(const std::string& file, const std::vector<engine::Asset<engine::Picture>>& pictures, int columns);

}  // namespace workshop
