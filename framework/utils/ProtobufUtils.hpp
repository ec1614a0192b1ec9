/*
 * Converts records to and from raw bytes, with Base64 text and files as thin layers over the same
 * bytes. The readers of both layers end in the byte parser, which logs a failure and returns an
 * empty record. A caller therefore can't tell bad data from a record that was empty to begin with.
 */
#pragma once
#include <filesystem>
#include <optional>
#include <stdexcept>
#include <string>

#include "engine/crypto/Crypto.hpp"
#include "engine/storage/Files.hpp"
#include "framework/utils/LogUtils.hpp"
#include "records/Parse.hpp"

/// Protobuf serialisation to bytes, Base64 and files. Invalid data gives an empty message; an I/O error throws.
namespace framework::ProtobufUtils {

template <class Record>
Record DeSerializeFromByteArray(const std::string& bytes) {
  Record record;
  if (records::Parse(bytes, record)) return record;
  LogUtils::Info("反序列化失败: " + record.GetTypeName());
  // A fresh record, because a failed parse may have filled some fields of the first one.
  return {};
}

// The game doesn't use these yet.
template <class Record>
std::string SerializeToByteArray(const Record& record) {
  return record.SerializeAsString();
}

template <class Record>
std::string SerializeToString(const Record& record) {
  return engine::Base64Encode(record.SerializeAsString());
}

template <class Record>
void SerializeToFile(const Record& record, const std::filesystem::path& file) {
  if (!engine::WriteFile(file, record.SerializeAsString())) throw std::runtime_error("Can't write " + file.string());
}

template <class Record>
Record DeSerializeFromString(const std::string& text) {
  const std::optional<std::string> bytes = engine::Base64Decode(text);
  if (!bytes) LogUtils::Info("反序列化失败: not Base64");
  // Text that isn't Base64 never reaches the parser, so its failure is logged once.
  return bytes ? DeSerializeFromByteArray<Record>(*bytes) : Record();
}

template <class Record>
Record DeSerializeFromFile(const std::filesystem::path& file) {
  const std::optional<std::string> bytes = engine::ReadFile(file);
  if (!bytes) throw std::runtime_error("Can't read " + file.string());
  return DeSerializeFromByteArray<Record>(*bytes);
}

}  // namespace framework::ProtobufUtils
