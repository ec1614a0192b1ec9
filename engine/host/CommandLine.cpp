#include "engine/host/CommandLine.hpp"

#include <algorithm>

namespace engine {

std::string CommandLine::Read(std::span<const std::string> words) const {
  for (size_t i = 0; i < words.size(); ++i) {
    const auto option = std::ranges::find(options_, words[i], &Option::name);
    if (option == options_.end()) return "there is no option '" + words[i] + "'; --help lists them";
    std::string value;
    if (!option->value.empty()) {
      if (++i == words.size()) return option->name + " needs " + option->value;
      value = words[i];
    }
    if (!option->take(value)) return option->name + " needs " + option->value + ", not '" + value + "'";
  }
  return {};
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
