#pragma once
#include <google/protobuf/message.h>

#include <string_view>

namespace records {

/// Reads a record or message from bytes of the network or a file. False, and the record as it was, when they are
/// damaged. Unknown fields are kept.
bool Parse(std::string_view bytes, google::protobuf::Message& record);

}  // namespace records
