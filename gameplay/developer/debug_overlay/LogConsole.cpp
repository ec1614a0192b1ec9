/*
 * Collects log lines in a bounded buffer and copies them into a text element on the UI side. The
 * log observer calls History::Add on whichever thread logs, while Frame polls TextIfChanged, so UI
 * objects are touched in Frame and not by the logging threads. The buffer's mutex guards both the
 * lines and the change flag.
 */
#include "gameplay/developer/debug_overlay/LogConsole.hpp"

#include <deque>
#include <mutex>
#include <optional>

#include "engine/core/Log.hpp"
#include "engine/ui/controls/Button.hpp"

namespace gameplay {

namespace {

constexpr size_t kMaxLines = 100;
constexpr size_t kMaxLineBytes = 300;

/// Without LogUtils' colour tags, and cut at the end of a UTF-8 character.
std::string ConsoleLine(engine::LogLevel level, std::string_view text) {
  constexpr std::string_view kColourEnd = "</color>";
  constexpr const char* kPrefixes[] = {"", "WARNING ", "ERROR "};
  // Without a '>' find returns npos, and npos + 1 wraps to 0, so an unfinished tag stays in the
  // text.
  if (text.starts_with("<color=")) text.remove_prefix(text.find('>') + 1);
  std::string plain(text);
  // The position doesn't advance after an erase because the following text moves there, which also
  // catches adjacent tags.
  for (size_t tag = 0; (tag = plain.find(kColourEnd, tag)) != std::string::npos;) plain.erase(tag, kColourEnd.size());
  text = plain;
  // If a three-byte character starts at byte 299, text[300] is a continuation byte, so the cut
  // moves back to 299 and drops the whole character.
  size_t length = std::min(text.size(), kMaxLineBytes);
  const auto isContinuationByte = [](char byte) { return (byte & 0xC0) == 0x80; };
  while (length > 0 && length < text.size() && isContinuationByte(text[length])) --length;
  // The level's value indexes the prefixes and so must be 0 to 2. The prefix comes on top of the
  // byte limit.
  return std::string(kPrefixes[static_cast<int>(level)]).append(text.substr(0, length));
}

}  // namespace

class LogConsole::History {
 public:
  void Add(engine::LogLevel level, std::string_view text) {
    const std::lock_guard lock(mutex_);
    lines_.push_back(ConsoleLine(level, text));
    if (lines_.size() > kMaxLines) lines_.pop_front();
    hasChanged_ = true;
  }
  std::optional<std::string> TextIfChanged() {
    const std::lock_guard lock(mutex_);
    // Clearing the flag under the same lock as the copy means that a line added afterwards sets it
    // again and isn't missed.
    if (!std::exchange(hasChanged_, false)) return {};
    std::string text;
    for (const std::string& line : lines_) text += line + '\n';
    return text;
  }

 private:
  std::mutex mutex_;
  std::deque<std::string> lines_;
  bool hasChanged_ = false;
};

void LogConsole::Wake() {
  engine::Object& view = CreateView("Console");
  window_ = view.Find("Window");
  scrollView_ = window_->Find<engine::ScrollView>(engine::Search::Children, true);
  lines_ = window_->Find<engine::Text>(engine::Search::Children, true);
  engine::Button& handle = *view.Find("Handle_Button")->Get<engine::Button>();
  handle.onClick.Add([this] { window_->SetActive(!window_->IsActiveSelf()); }, *this);
  history_ = std::make_shared<History>();
  // The bound copy of the pointer keeps the history alive for as long as the observer exists.
  engine::SetLogObserver(std::bind_front(&History::Add, history_));
}

LogConsole::~LogConsole() {
  // A console that never woke has no history and leaves the current observer in place.
  if (history_) engine::SetLogObserver({});
}

void LogConsole::Frame() {
  // While the window is folded the change flag stays set, so the missed lines appear on the first
  // frame after it opens.
  if (!history_ || !window_->IsActive()) return;
  if (std::optional<std::string> text = history_->TextIfChanged()) {
    lines_->text = std::move(*text);
    scrollView_->SetPosition({0, 0});  // the newest line, at the bottom
  }
}

}  // namespace gameplay
