#pragma once
#include <google/protobuf/message.h>

#include <string_view>

namespace records {

/// Parses bytes from the network or a file and merges duplicate map keys. On malformed input, returns false and leaves
/// the record unchanged. Unknown fields are kept.
bool Parse(std::string_view bytes, google::protobuf::Message& record);

}  // namespace records
