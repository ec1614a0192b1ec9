#pragma once
#include <optional>
#include <string>
#include <vector>

namespace engine {

/// Runs a child process without a shell (`command` is its argv), feeds it `input` and returns its standard output.
/// Blocks until it exits. Returns nullopt if it can't be started, exits with an error, or is killed after eight
/// seconds.
std::optional<std::string> RunProgram(const std::vector<std::string>& command, const std::string& input);

}  // namespace engine
