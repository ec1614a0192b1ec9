#include "engine/host/Script.hpp"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <sstream>
#include <stdexcept>

#include "engine/storage/Files.hpp"

namespace engine {

std::string Script::Moment::Text() const {
  std::string text;
  for (const std::string& word : words) text += (text.empty() ? "" : " ") + word;
  return text;
}

float Script::Number(const std::string& word) {
  float number = 0;
  const char* last = word.data() + word.size();
  const auto [end, error] = std::from_chars(word.data(), last, number);
  if (error != std::errc() || end != last || !(number >= 0))
    throw std::runtime_error("'" + word + "' isn't a number from 0 up");
  return number;
}

void Script::Load(const std::string& text, Report& report) {
  if (file_.empty()) file_ = report.file;
  std::istringstream all(text);
  std::string content;
  for (int number = 1; std::getline(all, content); ++number) {
    Line line{number, content, 0, {}};
    std::vector<std::string>& words = line.moment.words;
    std::istringstream rest(line.text);
    for (std::string word; rest >> word && word[0] != '#';) words.push_back(word);
    if (words.empty()) continue;

    if (words[0] == "include" && words.size() == 2) {
      constexpr int kMaxIncludeDepth = 8;
      static thread_local int depth = 0;
      Report included{(std::filesystem::path(report.file).parent_path() / words[1]).string(), {}};
      const auto fragment = ReadFile(included.file);
      if (!fragment || depth == kMaxIncludeDepth) {
        report.Add(number, fragment ? "includes are nested too deeply" : "there is no file " + included.file);
        continue;
      }
      const size_t first = lines_.size();
      ++depth;
      Load(*fragment, included);
      --depth;
      for (const std::string& fault : included.lines) report.Add(number, fault);
      for (size_t i = first; i < lines_.size(); ++i) {
        lines_[i].text = words[1] + ':' + std::to_string(lines_[i].number) + ": " + lines_[i].text;
        lines_[i].number = number;
      }
      continue;
    }
    if (words.size() > 2 && words[words.size() - 2] == "within") {
      try {
        line.moment.limit = Number(words.back());
      } catch (const std::runtime_error& error) {
        report.Add(number, error.what());
      }
      words.resize(words.size() - 2);
    }
    const std::string two = words[0] + (words.size() > 1 ? ' ' + words[1] : "");
    auto step = std::ranges::find(steps_, two, &Step::name);
    if (step == steps_.end()) step = std::ranges::find(steps_, words[0], &Step::name);
    if (step == steps_.end()) {
      report.Add(number, "there is no step '" + words[0] + "'; there are:\n" + Help());
      continue;
    }
    words.erase(words.begin(), words.begin() + 1 + std::ranges::count(step->name, ' '));
    if (words.size() < step->words) report.Add(number, step->name + " needs " + step->usage);
    line.step = static_cast<size_t>(step - steps_.begin());
    lines_.push_back(std::move(line));
  }
}

void Script::Advance(float seconds) {
  while (!IsOver()) {
    Line& line = lines_[next_];
    Moment& moment = line.moment;
    if (moment.frame > 0) moment.seconds += static_cast<double>(seconds);
    const auto fail = [&](const std::string& why) {
      throw std::runtime_error(file_ + ':' + std::to_string(line.number) + ": " + line.text + ": " + why);
    };
    try {
      if (steps_[line.step].advance(moment)) {
        ++next_;
        continue;
      }
    } catch (const std::exception& error) {
      fail(error.what());
    }
    if (moment.seconds >= moment.limit) fail("not in time; instead: " + moment.instead);
    ++moment.frame;
    return;
  }
}

std::string Script::Help() const {
  std::string text;
  for (const Step& step : steps_) {
    std::string start = step.name + ' ' + step.usage;
    start.resize(std::max<size_t>(start.size() + 1, 36), ' ');
    text += "  " + start + step.what + '\n';
  }
  return text;
}

}  // namespace engine
