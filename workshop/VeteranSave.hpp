#pragma once
#include <cstdint>
#include <filesystem>

namespace workshop {

/// Fills an empty data folder with the saved game of a guest who has played that many races of a simulated career. He
/// is rich, and has a mail, a friend and a friend request. Throws on failure.
void WriteVeteranSave(const std::filesystem::path& data, int races, uint32_t seed);

}  // namespace workshop
