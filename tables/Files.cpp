#include "tables/Files.hpp"

#include <google/protobuf/message.h>

#include <sstream>

#include "engine/crypto/Crypto.hpp"
#include "engine/storage/Files.hpp"

namespace tables {

using google::protobuf::Message;
using google::protobuf::MessageFactory;
using google::protobuf::Reflection;

std::string FileName(std::string_view table) {
  return engine::Md5(table).append(kFileExtension);
}

std::string DigestLine(std::string_view digest, std::string_view file) {
  return std::string(digest).append("  ").append(file).append("\n");
}

FileReader FilesIn(std::filesystem::path folder) {
  return [folder = std::move(folder)](const std::string& file) { return engine::ReadFile(folder / file); };
}

static std::unordered_map<std::string, std::string> ReadDigests(std::istringstream lines) {
  std::unordered_map<std::string, std::string> digests;
  for (std::string digest, file; lines >> digest >> file;) digests[file] = digest;
  return digests;
}

template <class Row>
static bool Decode(const std::string& bytes, ConfigTable<Row>& table) {
  const auto* type = Row::descriptor()->file()->FindMessageTypeByName(Row::descriptor()->name() + "List");
  const std::unique_ptr<Message> list(MessageFactory::generated_factory()->GetPrototype(type)->New());
  if (!list->ParseFromString(bytes)) return false;
  const Reflection& reflection = *list->GetReflection();
  typename ConfigTable<Row>::Rows rows;
  for (int i = 0; i < reflection.FieldSize(*list, type->field(0)); ++i)
    rows.Add(static_cast<Row&&>(*reflection.MutableRepeatedMessage(list.get(), type->field(0), i)));
  table = ConfigTable<Row>(std::move(rows));
  return true;
}

std::optional<TableSet> LoadTables(const FileReader& files, std::string& errorMessage) {
  const std::optional<std::string> list = files(std::string(kDigestList));
  errorMessage = list ? "" : "The list of tables is missing";
  const auto digests = ReadDigests(std::istringstream(list.value_or("")));
  std::optional<TableSet> tables(std::in_place);
  tables->ForEach([&]<class Row>(ConfigTable<Row>& table) {
    if (!errorMessage.empty()) return;
    const std::string name = Row::descriptor()->name();
    const std::string file = FileName(name);
    const std::optional<std::string> bytes = files(file);
    const auto digest = digests.find(file);
    if (!bytes)
      errorMessage = "Table " + name + " is missing (" + file + ")";
    else if (digest == digests.end() || digest->second != engine::Md5(*bytes) || !Decode(*bytes, table))
      errorMessage = "Table " + name + " is damaged (" + file + ")";
  });
  if (!errorMessage.empty()) tables.reset();
  return tables;
}

}  // namespace tables
