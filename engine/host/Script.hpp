#pragma once
#include <any>
#include <chrono>
#include <filesystem>
#include <functional>
#include <limits>
#include <string>
#include <vector>

#include "engine/core/Value.hpp"

namespace engine {

/// The interpreter of scripted flows (end-to-end tests): one step per line, polled before each frame until it is done.
/// A step that times out (after 10 s of game time, or `within SECONDS`) fails the run and reports the actual state.
///
///   include Launch.steps                  # inserts a fragment, relative to this file
///   wait object SpinPanel within 5
///   try press SpinPanel/Skip_Button       # `try` ignores the timeout, and shortens it to 1 s
///   text equals "Rows/Row 1/Name" $copied # quotes keep spaces; $copied is the text of the last `copy`
///   hold PadRightTrigger LeftStickLeft=0.4 2
class Script {
 public:
  static constexpr float kNoTimeout = std::numeric_limits<float>::infinity();
  static constexpr float kDefaultTimeout = 10;  ///< s

  /// The state of a running step.
  struct Context {
    std::vector<std::string> args;
    double elapsed = 0;  ///< s of unscaled game time since the step began
    int frame = 0;       ///< since the step began
    float timeout = kDefaultTimeout;
    std::string actual = {};  ///< what the step found instead, for the timeout message
    std::any state = {};      ///< free for a step that spans several frames

    std::string Text(size_t first = 0) const;  ///< the arguments from `first` on, joined by spaces
    float Number(size_t index) const;          ///< throws unless the argument is a non-negative number
  };
  struct Step {
    std::string name;   ///< one or two words: "wait object"
    std::string usage;  ///< its arguments: "PATH"
    std::string description;
    size_t minArgs;
    std::function<bool(Context&)> poll;  ///< true when done; throws when it can never be
  };
  /// A source line, split into words.
  struct Line {
    std::string location;  ///< "Spin.flow.txt:3", preceded by the locations of the includes that led there
    std::string text;
    std::vector<std::string> words;
  };

  /// Splits a script into lines without comments, and expands its includes. `report.file` names the script.
  static std::vector<Line> Tokenize(const std::string& text, Report& report);
  /// Throws unless the word is a non-negative number.
  static float Number(const std::string& word);

  void Add(Step step) { steps_.push_back(std::move(step)); }
  /// Replaces the loaded script. Syntax errors go to the report.
  void Load(const std::string& text, Report& report);
  /// Runs steps until one needs another frame; throws with the line that failed.
  void Advance(float deltaTime);
  bool IsOver() const { return progress.next >= calls_.size(); }
  std::string Help() const;

  /// All that a restarted game needs to resume its script.
  struct Progress {
    size_t next = 0;  ///< index of the running step
    std::string clipboard;
  } progress;

 private:
  struct Call {
    std::string source;  ///< location and text, for error messages
    size_t step = 0;
    std::chrono::steady_clock::time_point start = {};
    bool isOptional = false;
    Context context;
  };
  Call Compile(Line line) const;
  bool Poll(Call& call, float deltaTime);

  std::vector<Step> steps_;
  std::vector<Call> calls_;
};

}  // namespace engine
