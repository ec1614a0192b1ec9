#pragma once
#include <google/protobuf/message.h>

#include <functional>
#include <string>
#include <string_view>
#include <vector>

/// The readable form of records and messages, for logs and for the few records that are stored as text. It has one
/// member for each field, whatever its value. Passwords, check codes and tokens are masked: any record may be logged.
namespace records {

/// `indent` is the number of blanks a level; -1 writes a single line.
std::string ToJson(const google::protobuf::Message& record, int indent = -1);

/// Members are found by name in any letter case; unknown ones are skipped, missing ones leave the default. False, and
/// the record as it was, when the text isn't JSON or a member doesn't fit its field.
bool FromJson(std::string_view text, google::protobuf::Message& record);

/// An array of records; `add` makes room for the next one.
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
