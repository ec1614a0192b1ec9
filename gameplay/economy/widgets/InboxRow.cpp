#include "gameplay/economy/widgets/InboxRow.hpp"

#include <algorithm>

#include "engine/ui/text/Utf8.hpp"

namespace gameplay {

namespace {

/// Sets a label to one line of the text, cut with "..." where it would overflow.
void ShowPreviewLine(engine::Text& label, const std::string& text) {
  constexpr size_t kMaxBytes = 200;  // more than ever fits
  const float width = label.GetElement().Size().x;
  std::vector<size_t> boundaries;
  for (size_t offset = 0; offset < std::min(text.size(), kMaxBytes); engine::DecodeUtf8(text, offset))
    boundaries.push_back(offset);
  const auto fits = [&](size_t length) {
    label.text = text.substr(0, length) + (length < text.size() ? "..." : "");
    std::ranges::replace(label.text, '\n', ' ');
    return label.Measure(width, 1).x <= width;
  };
  label.marks = false;
  if (text.size() <= kMaxBytes && fits(text.size())) return;
  const auto firstTooLong = std::ranges::partition_point(boundaries, fits);
  fits(firstTooLong == boundaries.begin() ? 0 : *std::prev(firstTooLong));
}

}  // namespace

void InboxRow::Show(const Content& content, Callback onClick) {
  gameObject->name = content.objectName;
  ShowPreviewLine(*titleText, content.title);
  ShowPreviewLine(*detailText, content.detail);
  head->SetActive(!content.isMail);
  envelope->SetActive(content.isMail);
  unreadMark->SetActive(content.isUnread);
  selectedMark->SetActive(content.isSelected);
  // The handler may refill this row, so it must not read the row's state.
  OnClick(button, std::move(onClick));
}

}  // namespace gameplay
