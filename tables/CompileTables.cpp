/*
 * Turns the CSV text of each table into a serialised protobuf list and records its MD5 digest in
 * the list of files. ReadRows cuts the text into rows and cells, and FillCell and SetField store
 * them through reflection, so the columns come from the message types and need no code per table.
 * Parse faults are collected over all tables before giving up. If there are none, the finished
 * bytes are loaded again with LoadTables, and CheckTables validates that result.
 */
#include "tables/CompileTables.hpp"

#include <memory>
#include <span>

#include "engine/core/Text.hpp"
#include "engine/crypto/Crypto.hpp"
#include "records/Enumerations.hpp"
#include "tables/CheckTables.hpp"

namespace tables {

using google::protobuf::Descriptor;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::MessageFactory;
using google::protobuf::Reflection;

static bool IsUtf8(std::string_view text) {
  int continuationBytes = 0;
  for (const char character : text) {
    const auto byte = static_cast<unsigned char>(character);
    // Fails both when a continuation byte is due but absent and when one comes without a lead
    // byte. In Latin-1 text, "M\xFCller" is caught here: 0xFC announces three continuation bytes,
    // but 'l' follows. A count above zero at the end means that the text stops inside a character.
    if ((continuationBytes > 0) != ((byte & 0xC0) == 0x80)) return false;
    if (continuationBytes > 0)
      --continuationBytes;
    else if (byte >= 0xF0)
      continuationBytes = 3;
    else if (byte >= 0xE0)
      continuationBytes = 2;
    else if (byte >= 0xC0)
      continuationBytes = 1;
  }
  return continuationBytes == 0;
}

/// Splits a CSV line. A quoted cell may contain commas and doubled quotes.
static std::vector<std::string> SplitCells(std::string_view line) {
  std::vector<std::string> cells(1);
  bool quoted = false;
  for (size_t i = 0; i < line.size(); ++i) {
    // Inside quotes, a doubled quote adds one quote to the cell, and the extra i++ skips its twin.
    // Thus "a ""b"", c" becomes a "b", c, while a lone quote only toggles the state and isn't
    // kept.
    if (line[i] == '"' && quoted && line.substr(i + 1, 1) == "\"")
      cells.back() += line[i++];
    else if (line[i] == '"')
      quoted = !quoted;
    else if (line[i] == ',' && !quoted)
      cells.emplace_back();
    else
      cells.back() += line[i];
  }
  return cells;
}

static std::vector<std::string_view> Split(std::string_view text, char separator) {
  std::vector<std::string_view> words;
  while (!text.empty()) {
    const std::string_view word = text.substr(0, text.find(separator));
    if (!word.empty()) words.push_back(word);
    // The last word has no separator after it, so its size plus 1 would exceed the text; min keeps
    // remove_prefix within its bounds. Empty words are dropped, and the returned views point into
    // the caller's text, which must outlive them.
    text.remove_prefix(std::min(word.size() + 1, text.size()));
  }
  return words;
}

// The column's name selects the enumeration. Names are tried first, then plain numbers, so
// ItemType accepts both RandomBox and 109. A number without an enumerator passes here and is left
// to CheckColumns.
static std::optional<int32_t> ParseEnumerator(std::string_view text, std::string_view enumeration) {
  for (const records::NamedValue& value : records::FindEnumeration(enumeration))
    if (value.name == text) return value.value;
  return engine::ParseNumber<int32_t>(text);
}

static std::optional<bool> ParseBool(std::string_view text) {
  const std::string word = engine::ToLower(std::string(text));
  if (word == "true" || word == "yes" || word == "1") return true;
  if (word == "false" || word == "no" || word == "0") return false;
  return {};
}

/// Sets a field, or appends to a repeated one. Returns the expected format on a parse error, else an empty string.
static std::string_view SetField(Message& row, const FieldDescriptor* field, std::string_view text) {
  const Reflection& reflection = *row.GetReflection();
  const bool repeated = field->is_repeated();
  switch (field->cpp_type()) {
    case FieldDescriptor::CPPTYPE_INT32: {
      const std::optional<int32_t> number = ParseEnumerator(text, field->name());
      if (!number)
        return records::FindEnumeration(field->name()).empty() ? "a whole number"
                                                               : "a name from the column's enumeration";
      if (repeated) {
        reflection.AddInt32(&row, field, *number);
      } else {
        reflection.SetInt32(&row, field, *number);
      }
      return {};
    }
    case FieldDescriptor::CPPTYPE_INT64: {
      const std::optional<int64_t> number = engine::ParseNumber<int64_t>(text);
      if (!number) return "a whole number";
      reflection.SetInt64(&row, field, *number);
      return {};
    }
    case FieldDescriptor::CPPTYPE_UINT64: {
      const std::optional<uint64_t> number = engine::ParseNumber<uint64_t>(text);
      if (!number) return "a whole number from 0";
      // This only appends, so a uint64 column has to be a repeated field. The int64, float and
      // bool branches only set, so theirs must be singular.
      reflection.AddUInt64(&row, field, *number);
      return {};
    }
    case FieldDescriptor::CPPTYPE_FLOAT: {
      const std::optional<float> number = engine::ParseNumber<float>(text);
      if (!number) return "a number like 1.5";
      reflection.SetFloat(&row, field, *number);
      return {};
    }
    case FieldDescriptor::CPPTYPE_BOOL: {
      const std::optional<bool> value = ParseBool(text);
      if (!value) return "true or false";
      reflection.SetBool(&row, field, *value);
      return {};
    }
    case FieldDescriptor::CPPTYPE_MESSAGE: {
      const size_t colon = text.find(':');
      Message& entry = *reflection.AddMessage(&row, field);
      // The colon is tested first, so the substr calls never see npos. Key and value go through
      // SetField again as the entry's first two fields, which applies the usual number rules to
      // both.
      if (colon == text.npos || !SetField(entry, field->message_type()->field(0), text.substr(0, colon)).empty() ||
          !SetField(entry, field->message_type()->field(1), text.substr(colon + 1)).empty())
        return "a list like 101:500 105:1";
      return {};
    }
    default: reflection.SetString(&row, field, std::string(text)); return {};
  }
}

static std::string_view FillCell(Message& row, const FieldDescriptor* column, std::string_view cell) {
  if (column->is_repeated()) {
    for (const std::string_view word : Split(cell, ' '))
      if (const std::string_view expected = SetField(row, column, word); !expected.empty()) return expected;
    return {};
  }
  // Empty text has to stay empty, whereas the other types can't parse an empty cell. They all
  // accept "0", which ParseBool reads as false.
  const bool text = column->cpp_type() == FieldDescriptor::CPPTYPE_STRING;
  // Zeros are serialised too, because other protobuf readers may require every field.
  return SetField(row, column, cell.empty() && !text ? "0" : cell);
}

static std::string_view TrimLineEnd(std::string_view line) {
  // If the line holds nothing but commas and a carriage return, find_last_not_of gives npos, and
  // adding 1 wraps to 0, so the result is empty. ReadRows uses that to skip blank rows.
  return line.substr(0, line.find_last_not_of("\r,") + 1);
}

/// Reads the rows of a table into its list message.
static void ReadRows(std::string_view text, Message& list, Faults& faults) {
  const FieldDescriptor* rows = list.GetDescriptor()->field(0);
  const Descriptor* type = rows->message_type();
  if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);  // byte order mark
  const std::vector<std::string_view> lines = Split(text, '\n');
  if (lines.empty()) return;

  std::vector<const FieldDescriptor*> columns;
  for (const std::string& name : SplitCells(TrimLineEnd(lines[0]))) {
    const FieldDescriptor* column = type->FindFieldByName(name);
    if (!column) return faults.Add(type->name(), "there is no column '" + name + "'");
    if (std::count(columns.begin(), columns.end(), column)) faults.Add(type->name(), "two columns '" + name + "'");
    // A repeated column is pushed too, so that positions here keep matching the positions of the
    // cells.
    columns.push_back(column);
  }
  for (const std::string_view line : std::span(lines).subspan(1)) {
    if (TrimLineEnd(line).empty()) continue;
    // Doubled quotes count as two, so a line with all quotes closed has an even number. Lines are
    // cut at each newline beforehand, so a cell can't span two of them.
    if (std::count(line.begin(), line.end(), '"') % 2) {
      faults.Add(type->name(), "a quote isn't closed on its line: " + std::string(line));
      continue;
    }
    const std::vector<std::string> cells = SplitCells(line.substr(0, line.find('\r')));
    Message& row = *list.GetReflection()->AddMessage(&list, rows);
    // Extra cells are counted on the trimmed line, missing ones on the full line, because trailing
    // commas may be padding or real empty cells. With five columns, "8,,109,,,," has 3 cells
    // trimmed and 7 in full, so it is neither too long nor too short.
    if (SplitCells(TrimLineEnd(line)).size() > columns.size())
      faults.Add(type->name(), "more cells than columns in: " + std::string(line));
    if (cells.size() < columns.size()) faults.Add(type->name(), "fewer cells than columns in: " + std::string(line));
    // Goes through the fields of the type, not the header, so that omitted columns are filled with
    // zeros as well.
    for (int i = 0; i < type->field_count(); ++i) {
      const FieldDescriptor* column = type->field(i);
      const auto index = static_cast<size_t>(std::find(columns.begin(), columns.end(), column) - columns.begin());
      // An omitted column gets the index columns.size(), which a padded line could still have a
      // cell for. The smaller of both sizes rules that out and also covers lines that are too
      // short.
      const std::string cell = index < std::min(cells.size(), columns.size()) ? cells[index] : "";
      const std::string_view expected = FillCell(row, column, cell);
      if (!expected.empty()) faults.Add(row, column->number(), "'" + cell + "' should be " + std::string(expected));
    }
  }
}

CompiledTables CompileTables(const FileReader& sources, Faults& faults) {
  CompiledTables compiled;
  // Later insertions don't invalidate references into a std::map, so this one stays usable while
  // files are added.
  std::string& digests = compiled.files[std::string(kDigestList)];
  compiled.tables.ForEach([&]<class Row>(const ConfigTable<Row>&) {
    const std::string name = Row::descriptor()->name();
    const std::optional<std::string> text = sources(name + ".csv");
    if (!text) return faults.Add(name, "the file " + name + ".csv is missing");
    if (!IsUtf8(*text)) return faults.Add(name, "the file isn't saved as UTF-8");
    const Descriptor* type = Row::descriptor()->file()->FindMessageTypeByName(name + "List");
    const std::unique_ptr<Message> list(MessageFactory::generated_factory()->GetPrototype(type)->New());
    ReadRows(*text, *list, faults);
    const std::string bytes = list->SerializeAsString();
    digests += DigestLine(engine::Md5(bytes), FileName(name));
    compiled.files[FileName(name)] = bytes;
  });
  // Faults that the caller passed in count as well: with any present, the tables stay unloaded and
  // unchecked.
  if (!faults.lines.empty()) return compiled;

  const auto files = [&](const std::string& file) { return std::optional(compiled.files[file]); };
  std::string fault;
  // The bytes just written have to load; otherwise value() throws.
  compiled.tables = LoadTables(files, fault).value();
  CheckTables(compiled.tables, faults);
  return compiled;
}

}  // namespace tables
