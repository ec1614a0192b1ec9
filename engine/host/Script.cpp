#include "engine/host/Script.hpp"

#include <algorithm>
#include <iomanip>
#include <sstream>
#include <stdexcept>

#include "engine/cli/CommandLine.hpp"
#include "engine/core/Text.hpp"
#include "engine/storage/Files.hpp"

namespace engine {
namespace {

constexpr int kMaxIncludeDepth = 8;
constexpr float kTryTimeout = 1;  // s
/// A fast-forwarded run passes the default timeout within milliseconds, but a server answers in real time.
constexpr std::chrono::seconds kMinRealTimeout(2);

std::vector<std::string> SplitWords(const std::string& text) {
  std::vector<std::string> words;
  std::istringstream stream(text);
  while (stream >> std::ws && !stream.eof() && stream.peek() != '#') stream >> std::quoted(words.emplace_back());
  return words;
}

void AppendLines(const std::string& text, const std::filesystem::path& file, const std::string& includedFrom, int depth,
                 std::vector<Script::Line>& lines, Report& report) {
  std::istringstream stream(text);
  std::string content;
  for (int number = 1; std::getline(stream, content); ++number) {
    Script::Line line{includedFrom + file.string() + ':' + std::to_string(number), content, SplitWords(content)};
    if (line.words.empty()) continue;
    if (line.words[0] != "include" || line.words.size() != 2) {
      lines.push_back(std::move(line));
      continue;
    }
    const std::filesystem::path included = (file.parent_path() / line.words[1]).lexically_normal();
    const std::optional<std::string> fragment = ReadFile(included);
    if (!fragment)
      report.lines.push_back(line.location + ": there is no file " + included.string());
    else if (depth == kMaxIncludeDepth)
      report.lines.push_back(line.location + ": includes are nested too deeply");
    else
      AppendLines(*fragment, included, line.location + ": ", depth + 1, lines, report);
  }
}

}  // namespace

std::string Script::Context::Text(size_t first) const {
  std::string text;
  for (size_t i = first; i < args.size(); ++i) text += (i == first ? "" : " ") + args[i];
  return text;
}

float Script::Context::Number(size_t index) const {
  return Script::Number(args.at(index));
}

float Script::Number(const std::string& word) {
  if (const auto number = ParseNumber<float>(word, 0)) return *number;
  throw std::runtime_error("'" + word + "' isn't a number from 0 up");
}

std::vector<Script::Line> Script::Tokenize(const std::string& text, Report& report) {
  std::vector<Line> lines;
  AppendLines(text, report.file, "", 0, lines, report);
  return lines;
}

void Script::Load(const std::string& text, Report& report) {
  calls_.clear();
  for (const Line& line : Tokenize(text, report)) {
    try {
      calls_.push_back(Compile(line));
    } catch (const std::runtime_error& error) {
      report.lines.push_back(line.location + ": " + error.what());
    }
  }
}

Script::Call Script::Compile(Line line) const {
  Call call;
  call.source = line.location + ": " + line.text;
  std::vector<std::string>& words = line.words;
  if (words.size() > 1 && words[0] == "try") {
    call.isOptional = true;
    call.context.timeout = kTryTimeout;
    words.erase(words.begin());
  }
  if (words.size() > 2 && words[words.size() - 2] == "within") {
    call.context.timeout = Number(words.back());
    words.resize(words.size() - 2);
  }

  auto step = words.size() > 1 ? std::ranges::find(steps_, words[0] + ' ' + words[1], &Step::name) : steps_.end();
  if (step == steps_.end()) step = std::ranges::find(steps_, words[0], &Step::name);
  if (step == steps_.end()) throw std::runtime_error("there is no step '" + words[0] + "'; there are:\n" + Help());
  call.step = static_cast<size_t>(step - steps_.begin());
  call.context.args.assign(words.begin() + 1 + std::ranges::count(step->name, ' '), words.end());
  if (call.context.args.size() < step->minArgs) throw std::runtime_error(step->name + " needs " + step->usage);
  return call;
}

void Script::Advance(float deltaTime) {
  for (; !IsOver(); ++progress.next) {
    Call& call = calls_[progress.next];
    try {
      if (!Poll(call, deltaTime)) return;
    } catch (const std::exception& error) {
      throw std::runtime_error(call.source + ": " + error.what());
    }
  }
}

bool Script::Poll(Call& call, float deltaTime) {
  Context& context = call.context;
  const auto now = std::chrono::steady_clock::now();
  if (context.frame == 0) {
    std::ranges::replace(context.args, std::string("$copied"), progress.clipboard);
    call.start = now;
  } else {
    context.elapsed += static_cast<double>(deltaTime);
  }
  if (steps_[call.step].poll(context)) return true;
  ++context.frame;
  if (context.elapsed < context.timeout) return false;
  if (call.isOptional) return true;
  if (context.timeout >= kDefaultTimeout && now - call.start < kMinRealTimeout) return false;
  throw std::runtime_error("timed out; found: " + context.actual);
}

std::string Script::Help() const {
  constexpr size_t kUsageWidth = 40;
  std::string text;
  for (const Step& step : steps_) {
    std::string usage = step.name + ' ' + step.usage;
    usage.resize(std::max(usage.size() + 1, kUsageWidth), ' ');
    text += "  " + usage + step.description + '\n';
  }
  return text;
}

}  // namespace engine
