#pragma once
#include <google/protobuf/message.h>

#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// JSON for protobuf messages (reflection and nlohmann/json), used in logs and for the few records stored as text.
/// Default-valued fields are written too. Passwords, check codes and tokens are masked, so any record may be logged.
namespace records {

/// `indent` is the number of spaces per level; -1 writes a single line.
std::string ToJson(const google::protobuf::Message& record, int indent = -1);

/// Matches members case-insensitively, skips unknown ones and leaves missing ones at their default. On invalid JSON or
/// a type mismatch, returns false and leaves the record unchanged.
bool FromJson(std::string_view text, google::protobuf::Message& record);

/// Parses an array of records; `add` returns the message to fill for each element.
bool FromJsonArray(std::string_view text, const std::function<google::protobuf::Message&()>& add);

template <class Record>
std::string ToJson(const std::vector<Record>& list) {
  std::string text = "[";
  for (const Record& record : list) {
    if (text.size() > 1) text += ',';
    text += ToJson(record);
  }
  return text += ']';
}

template <class Record>
bool FromJson(std::string_view text, std::vector<Record>& list) {
  std::vector<Record> read;
  if (!FromJsonArray(text, [&]() -> google::protobuf::Message& { return read.emplace_back(); })) return false;
  list = std::move(read);
  return true;
}

}  // namespace records
