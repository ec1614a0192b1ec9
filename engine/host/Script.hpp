#pragma once
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "engine/core/Value.hpp"

namespace engine {

/// Plays the game as a person would, from a file with one step a line. A step that can't be done in time (10 seconds,
/// or as many as its line says) is an error that tells what was there instead.
///
///   wait object Canvas/SpinPanel within 5
///   press Canvas/SpinPanel/Start_Button
///   hold UpArrow LeftArrow 2.5
///   hold PadRightTrigger LeftStickLeft=0.4 2
///   capture spin.png                      # a comment
class Script {
 public:
  /// The state of a running step, which is polled before each frame.
  struct Moment {
    std::vector<std::string> words;  ///< the step's arguments
    std::string Text() const;        ///< all words as one text
    double seconds = 0;              ///< of the game's real time since it began
    int frame = 0;                   ///< since it began
    int stage = 0;                   ///< state of a step that spans several frames
    float limit = 10;                ///< timeout in seconds
    std::string instead = {};        ///< the actual state, for the timeout message
  };
  struct Step {
    std::string name;                      ///< one or two words: "wait object"
    std::string usage;                     ///< what follows the name: "PATH"
    std::string what;                      ///< one line
    size_t words;                          ///< minimum number of arguments
    std::function<bool(Moment&)> advance;  ///< true when done; throws when it can never be
  };
  /// A word as a number from 0 up; throws when it is none.
  static float Number(const std::string& word);

  void Add(Step step) { steps_.push_back(std::move(step)); }

  /// Reads all lines. Faults go to the report with their line.
  void Load(const std::string& text, Report& report);
  /// Goes on until a step needs the next frame; throws with the line that failed.
  void Advance(float seconds);
  bool IsOver() const { return next_ == lines_.size(); }
  /// The index of the running step. A restarted game resumes its script with these two.
  size_t Position() const { return next_; }
  void SetPosition(size_t position) { next_ = position; }
  std::string Help() const;

 private:
  struct Line {
    int number;
    std::string text;
    size_t step;
    Moment moment;
  };
  std::vector<Step> steps_;
  std::string file_;
  std::vector<Line> lines_;
  size_t next_ = 0;
};

}  // namespace engine
