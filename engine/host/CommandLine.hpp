#pragma once
#include <functional>
#include <span>
#include <string>
#include <vector>

namespace engine {

/// A command-line parser; a thin wrapper that keeps CLI11 in one source file: "--headless --size 1280x720".
class CommandLine {
 public:
  struct Option {
    std::string name;   ///< "--size"
    std::string value;  ///< what must follow it, for the list: "WIDTHxHEIGHT"; empty for an option that stands alone
    std::string what;   ///< one line
    std::function<bool(const std::string& value)> take;  ///< false when the value makes no sense
  };
  void Add(Option option) { options_.push_back(std::move(option)); }

  /// What is wrong with the words, in one line; empty when all is well.
  std::string Read(std::span<const std::string> words) const;
  std::string Help() const;

 private:
  std::vector<Option> options_;
};

}  // namespace engine
