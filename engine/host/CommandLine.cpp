#include "engine/host/CommandLine.hpp"

#include <CLI/CLI.hpp>
#include <algorithm>

namespace engine {

std::string CommandLine::Read(std::span<const std::string> words) const {
  CLI::App parser;
  parser.set_help_flag();
  parser.allow_extras();
  std::string fault;
  for (const Option& option : options_) {
    const auto take = [&fault, &option](const std::string& value) {
      if (fault.empty() && !option.take(value))
        fault = option.name + " needs " + option.value + ", not '" + value + "'";
    };
    if (option.value.empty())
      parser.add_flag_callback(option.name, [take] { take(""); })->trigger_on_parse();
    else
      parser.add_option_function<std::string>(option.name, take)->trigger_on_parse();
  }
  try {
    parser.parse(std::vector<std::string>(words.rbegin(), words.rend()));  // CLI11 takes them in reverse
  } catch (const CLI::ParseError& error) {
    const auto last = std::ranges::find(options_, words.back(), &Option::name);
    if (last != options_.end() && !last->value.empty()) return last->name + " needs " + last->value;
    return error.what();
  }
  const std::vector<std::string> unknown = parser.remaining();
  if (!unknown.empty()) return "there is no option '" + unknown.front() + "'; --help lists them";
  return fault;
}

std::string CommandLine::Help() const {
  size_t width = 0;
  for (const Option& option : options_) width = std::max(width, option.name.size() + option.value.size() + 1);
  std::string text;
  for (const Option& option : options_) {
    std::string start = option.name + ' ' + option.value;
    start.resize(width + 2, ' ');
    text += "  " + start + option.what + '\n';
  }
  return text;
}

}  // namespace engine
