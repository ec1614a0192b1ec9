#include "records/Parse.hpp"

#include <google/protobuf/stubs/logging.h>

#include <memory>

#include "records/OrderedMap.hpp"

namespace records {

bool Parse(std::string_view bytes, google::protobuf::Message& record) {
  const google::protobuf::LogSilencer callersReport;
  const std::unique_ptr<google::protobuf::Message> read(record.New());
  if (!read->ParseFromArray(bytes.data(), static_cast<int>(bytes.size()))) return false;
  MergeRepeatedKeys(*read);
  record.GetReflection()->Swap(&record, read.get());
  return true;
}

}  // namespace records
