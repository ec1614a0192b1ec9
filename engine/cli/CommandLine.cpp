/*
 * Parses command lines with CLI11 and turns failures into one-line messages. Options are
 * registered with CLI11 and read while it parses; whatever it doesn't recognise is left over and
 * goes to ReadArguments, which assigns positional values by their order. Readers write straight
 * into the caller's variables through references, so those must outlive the CommandLine's last
 * parse. An error doesn't undo values that were stored before it.
 */
#include "engine/cli/CommandLine.hpp"

#include <CLI/CLI.hpp>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <sstream>

namespace engine {

void CommandLine::AddFlag(std::string name, std::string description, bool& target) {
  const auto set = [&target](const std::string&) {
    target = true;
    return true;
  };
  Add({std::move(name), "", std::move(description), set});
}

void CommandLine::AddArgument(std::string valueName, std::string description, Reader read) {
  arguments_.push_back({"", std::move(valueName), std::move(description), std::move(read)});
}

void CommandLine::AddArguments(std::string valueName, std::string description, std::vector<std::string>& target) {
  // Appends without clearing, so values already in the target stay.
  AddArgument(valueName + "...", std::move(description), [&target](const std::string& value) {
    target.push_back(value);
    return true;
  });
  // Surplus values go to the argument at the end of the list, so this one has to be added last.
  lastArgumentRepeats_ = true;
}

std::string CommandLine::Parse(Args args) const {
  CLI::App parser;
  // Removes CLI11's own --help, which ParseOrExit handles instead.
  parser.set_help_flag();
  parser.allow_extras();
  std::string error;
  for (const Option& option : options_) {
    const auto read = [&error, &option](const std::string& value) {
      // Once there is an error, later readers aren't called, so the first message is kept.
      if (error.empty() && !option.read(value))
        error = option.name + " needs " + option.valueName + ", not '" + value + "'";
    };
    // With trigger_on_parse the callback runs at each occurrence instead of once at the end, so
    // "--laps 3 --laps -4" leaves -4.
    if (option.valueName.empty())
      parser.add_flag_callback(option.name, [read] { read(""); })->trigger_on_parse();
    else
      parser.add_option_function<std::string>(option.name, read)->trigger_on_parse();
  }
  try {
    parser.parse(std::vector<std::string>(args.rbegin(), args.rend()));  // CLI11 takes them in reverse
  } catch (const CLI::ParseError& failure) {
    // If the last word is an option that takes a value, that value is missing: "--size" alone
    // gives "--size needs WIDTHxHEIGHT".
    const auto last = std::ranges::find(options_, args.back(), &Option::name);
    if (last != options_.end() && !last->valueName.empty()) return last->name + " needs " + last->valueName;
    return failure.what();
  }
  return error.empty() ? ReadArguments(parser.remaining()) : error;
}

std::string CommandLine::ReadArguments(const std::vector<std::string>& values) const {
  for (size_t i = 0; i < values.size(); ++i) {
    const std::string& value = values[i];
    // A positional value can't start with a dash, so a negative number works just as the value of
    // an option.
    if (value.starts_with('-')) return "there is no option '" + value + "'; --help lists them";
    if (i >= arguments_.size() && !lastArgumentRepeats_) return "unexpected argument '" + value + "'";
    // With two arguments of which the last repeats, the fifth value has index 4 and goes to
    // argument 1.
    const Option& argument = arguments_[std::min(i, arguments_.size() - 1)];
    if (!argument.read(value)) return "'" + value + "' is no valid " + argument.valueName;
  }
  return "";
}

void CommandLine::ParseOrExit(Args args) const {
  // Checked before parsing, so --help wins anywhere on the line, even beside invalid options.
  if (std::ranges::find(args, "--help") != args.end()) {
    std::fputs(Help().c_str(), stdout);
    std::exit(0);
  }
  const std::string error = Parse(args);
  if (error.empty()) return;
  std::fprintf(stderr, "%s\n", error.c_str());
  std::exit(1);
}

std::string CommandLine::Help() const {
  std::string text = "Usage: " + program_;
  std::vector<std::pair<std::string, std::string>> rows;
  for (const Option& argument : arguments_) {
    text += " [" + argument.valueName + "]";
    rows.emplace_back(argument.valueName, argument.description);
  }
  text += options_.empty() ? "\n" : " [OPTIONS]\n";
  for (const Option& option : options_) rows.emplace_back(option.name + ' ' + option.valueName, option.description);

  size_t width = 0;
  for (const auto& [usage, description] : rows) width = std::max(width, usage.size());
  for (const auto& [usage, description] : rows)
    text += "  " + usage + std::string(width + 2 - usage.size(), ' ') + description + '\n';
  return text;
}

CommandLine::Reader CommandLine::Numbers(std::vector<float>& target) {
  return [&target](const std::string& value) {
    target.clear();
    // The added comma makes a trailing one count: "1," becomes "1,," and yields an empty second
    // item, which is refused. Without it, getline would drop that item.
    std::istringstream list(value + ',');
    for (std::string item; std::getline(list, item, ',');) {
      const std::optional<float> number = ParseNumber<float>(item);
      if (!number) return false;
      target.push_back(*number);
    }
    return true;
  };
}

CommandLine::Reader CommandLine::Resolution(int& width, int& height) {
  return [&width, &height](const std::string& value) {
    constexpr int kMaxSide = 8192;  // pixels; the largest render target that all graphics drivers support
    const size_t x = value.find('x');
    // Splits at the first x, so "1280x720x" leaves "720x" as the height, which is refused. The
    // width has been stored by then.
    return x != std::string::npos && Number(width, 1, kMaxSide)(value.substr(0, x)) &&
           Number(height, 1, kMaxSide)(value.substr(x + 1));
  };
}

}  // namespace engine
