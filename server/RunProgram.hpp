#pragma once
#include <optional>
#include <string>
#include <vector>

namespace server {

/// Runs a program with these words, without a shell, and gives what it prints. Nothing when it can't run, fails, or
/// takes longer than some seconds.
std::optional<std::string> RunProgram(const std::vector<std::string>& words, const std::string& input);

}  // namespace server
