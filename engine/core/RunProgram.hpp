#pragma once
#include <chrono>
#include <optional>
#include <string>
#include <vector>

namespace engine {

/// Runs a child process without a shell (`command` is its argv), feeds it `input` and returns its standard output.
/// Blocks until it exits. Returns nullopt if it can't be started, exits with an error, or is killed at the
/// timeout. The default is below the ten seconds for which a client waits for a response.
std::optional<std::string> RunProgram(const std::vector<std::string>& command, const std::string& input,
                                      std::chrono::seconds timeout = std::chrono::seconds(8));

}  // namespace engine
