#pragma once
#include <functional>
#include <span>
#include <string>
#include <vector>

#include "engine/core/Text.hpp"

namespace engine {

/// The command-line parser of all our programs. A thin wrapper that keeps CLI11, which compiles slowly, in one file.
///
///   CommandLine line("./lab lap");
///   line.AddArgument("TRACK", "the track to draw", track);
///   line.Add({"--cars", "N", "cars on the road", CommandLine::Number(cars, 0, 24)});
///   line.ParseOrExit(args);
class CommandLine {
 public:
  using Args = std::span<const std::string>;
  /// Validates and stores a value; false when it is invalid.
  using Reader = std::function<bool(const std::string& value)>;

  struct Option {
    std::string name;       ///< "--size"; empty for a positional argument
    std::string valueName;  ///< "WIDTHxHEIGHT"; empty for a flag
    std::string description;
    Reader read;
  };

  explicit CommandLine(std::string program = {}) : program_(std::move(program)) {}

  void Add(Option option) { options_.push_back(std::move(option)); }
  void AddFlag(std::string name, std::string description, bool& target);
  /// An optional positional argument. They are filled in the order in which they were added.
  void AddArgument(std::string valueName, std::string description, Reader read);
  /// All remaining positional arguments.
  void AddArguments(std::string valueName, std::string description, std::vector<std::string>& target);

  /// Calls the readers from left to right, so a later value overrides an earlier one. Returns the first error, if any.
  std::string Parse(Args args) const;
  /// Ends the process after printing the help for --help, or the error.
  void ParseOrExit(Args args) const;
  std::string Help() const;

  // Readers for the usual types.
  template <class T>
  static Reader Number(T& target, std::type_identity_t<T> min,
                       std::type_identity_t<T> max = std::numeric_limits<T>::max()) {
    return [&target, min, max](const std::string& value) {
      const std::optional<T> number = ParseNumber(value, min, max);
      if (number) target = *number;
      return number.has_value();
    };
  }
  /// A string or a path that isn't empty.
  template <class T>
  static Reader Text(T& target) {
    return [&target](const std::string& value) {
      target = value;
      return !value.empty();
    };
  }
  static Reader Numbers(std::vector<float>& target);  ///< comma-separated
  static Reader Resolution(int& width, int& height);  ///< "1280x720"

 private:
  std::string ReadArguments(const std::vector<std::string>& values) const;

  std::string program_;
  std::vector<Option> options_;
  std::vector<Option> arguments_;
  bool lastArgumentRepeats_ = false;
};

}  // namespace engine
