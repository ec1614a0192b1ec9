/*
 * Decodes into a temporary message and swaps it into the caller's record only after parsing and
 * merging.
 */
#include "records/Parse.hpp"

#include <google/protobuf/stubs/logging.h>

#include <memory>

#include "records/OrderedMap.hpp"

namespace records {

bool Parse(std::string_view bytes, google::protobuf::Message& record) {
  // Keeps protobuf from logging an error for malformed input.
  const google::protobuf::LogSilencer silencer;
  const std::unique_ptr<google::protobuf::Message> parsed(record.New());
  if (!parsed->ParseFromArray(bytes.data(), static_cast<int>(bytes.size()))) return false;
  MergeRepeatedKeys(*parsed);
  record.GetReflection()->Swap(&record, parsed.get());
  return true;
}

}  // namespace records
