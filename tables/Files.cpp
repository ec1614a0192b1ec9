#include "tables/Files.hpp"

#include <google/protobuf/message.h>
#include <openssl/evp.h>

#include <sstream>

#include "engine/storage/Files.hpp"

namespace tables {

using google::protobuf::DescriptorPool;
using google::protobuf::Message;
using google::protobuf::MessageFactory;

std::string Md5(std::string_view bytes) {
  unsigned char digest[EVP_MAX_MD_SIZE];
  unsigned length = 0;
  EVP_Digest(bytes.data(), bytes.size(), digest, &length, EVP_md5(), nullptr);
  std::string text;
  for (unsigned i = 0; i < length; ++i) {
    text += "0123456789abcdef"[digest[i] >> 4];
    text += "0123456789abcdef"[digest[i] & 15];
  }
  return text;
}

std::string FileName(std::string_view table) {
  return Md5(table) + ".bytes";
}

static std::unordered_map<std::string, std::string> ReadDigests(std::istringstream lines) {
  std::unordered_map<std::string, std::string> digests;
  for (std::string digest, file; lines >> digest >> file;) digests[file] = digest;
  return digests;
}

template <class Row>
static bool Decode(const std::string& bytes, ConfigTable<Row>& table) {
  const auto* type = DescriptorPool::generated_pool()->FindMessageTypeByName(Row::descriptor()->full_name() + "List");
  const std::unique_ptr<Message> list(MessageFactory::generated_factory()->GetPrototype(type)->New());
  if (!list->ParseFromString(bytes)) return false;
  typename ConfigTable<Row>::Rows rows;
  for (int i = 0; i < list->GetReflection()->FieldSize(*list, type->field(0)); ++i)
    rows.Add(static_cast<Row&&>(*list->GetReflection()->MutableRepeatedMessage(list.get(), type->field(0), i)));
  table = ConfigTable<Row>(std::move(rows));
  return true;
}

std::optional<TableSet> LoadTables(const std::filesystem::path& folder, std::string& fault) {
  const std::optional<std::string> list = engine::ReadFile(folder / kDigestList);
  if (!list) {
    fault = "No tables in " + folder.string();
    return std::nullopt;
  }
  const auto digests = ReadDigests(std::istringstream(*list));
  std::optional<TableSet> tables(std::in_place);
  fault.clear();
  tables->ForEach([&]<class Row>(ConfigTable<Row>& table) {
    if (!fault.empty()) return;
    const std::string name = Row::descriptor()->name();
    const std::string file = FileName(name);
    const std::optional<std::string> bytes = engine::ReadFile(folder / file);
    const auto digest = digests.find(file);
    if (!bytes)
      fault = "Table " + name + " is missing: " + (folder / file).string();
    else if (digest == digests.end() || digest->second != Md5(*bytes) || !Decode(*bytes, table))
      fault = "Table " + name + " is damaged: " + (folder / file).string();
  });
  if (!fault.empty()) tables.reset();
  return tables;
}

}  // namespace tables
