/*
 * Works on objects through a table of their fields: base address plus offset gives the member, and
 * its FieldType does the typed part. Add fills the table, then Finish derives the indices and copy
 * ranges that Find, Copy and Remap rely on, so it must run once, after the last Add. Read and
 * Write reach the codecs at the end through FieldType's function pointers.
 */
#include "engine/core/Fields.hpp"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>

namespace engine {

void FieldList::Add(const char* name, uint32_t offset, const FieldType* type) {
  fields_.push_back({name, offset, type});
}

void FieldList::Finish() {
  for (const Field& field : fields_) {
    const auto i = static_cast<uint16_t>(&field - begin());
    byName_.push_back(i);
    if (field.type->remap) referenceFields_.push_back(i);
    // An int at offset 0 and a float at 4 become one range of 8 bytes, while padding or a
    // non-trivial field between two fields starts a new range.
    if (!field.type->trivial)
      nonTrivial_.push_back(i);
    else if (!trivialRanges_.empty() && trivialRanges_.back().offset + trivialRanges_.back().size == field.offset)
      trivialRanges_.back().size += field.type->size;
    else
      trivialRanges_.push_back({field.offset, field.type->size});
  }
  std::sort(byName_.begin(), byName_.end(),
            [&](uint16_t a, uint16_t b) { return std::strcmp(fields_[a].name, fields_[b].name) < 0; });
}

const Field* FieldList::Find(std::string_view name) const {
  // Both orders compare unsigned bytes, so the search agrees with the sort by strcmp.
  auto found = std::lower_bound(byName_.begin(), byName_.end(), name,
                                [&](uint16_t i, std::string_view wanted) { return fields_[i].name < wanted; });
  return found != byName_.end() && fields_[*found].name == name ? &fields_[*found] : nullptr;
}

// A refused value is reported here but still returns the field, so null means an unknown name
// only.
const Field* FieldList::ReadOne(void* object, const Value& entry, Loader& loader) const {
  const Field* field = Find(entry.key);
  if (field && !field->type->read(field->In(object), entry, loader))
    loader.report.Add(entry.line, "'" + entry.key + "' must be " + field->type->name +
                                      (entry.kind == Value::kText ? ", not '" + entry.text + "'" : ""));
  return field;
}

void FieldList::Read(void* object, const Value& from, Loader& loader) const {
  for (const Value& entry : from.items)
    if (!ReadOne(object, entry, loader)) loader.report.Add(entry.line, "there is no field '" + entry.key + "'");
}

void FieldList::Write(const void* object, const void* defaults, Value& to) const {
  for (const Field& field : fields_)
    if (!defaults || !field.type->equal(field.In(object), field.In(defaults)))
      field.type->write(field.In(object), to.Add(field.name));
}

void FieldList::Copy(void* to, const void* from) const {
  for (const ByteRange& range : trivialRanges_)
    std::memcpy(static_cast<char*>(to) + range.offset, static_cast<const char*>(from) + range.offset, range.size);
  for (uint16_t i : nonTrivial_) fields_[i].type->copy(fields_[i].In(to), fields_[i].In(from));
}

bool FieldList::Equal(const void* a, const void* b) const {
  return std::all_of(begin(), end(), [&](const Field& field) { return field.type->equal(field.In(a), field.In(b)); });
}

void FieldList::Remap(void* object, const CopyMap& copies) const {
  for (uint16_t i : referenceFields_) fields_[i].type->remap(fields_[i].In(object), copies);
}

// ---- codecs of the primitive types ----

namespace {

template <class T>
bool Parse(const Value& from, T& to) {
  const char* end = from.text.data() + from.text.size();
  // Parsed into a local, so that a failure leaves the field as it was.
  T parsed{};
  auto [parsedEnd, error] = std::from_chars(from.text.data(), end, parsed);  // locale-independent
  // The end check refuses 12a, and 1.5 for an int, where parsing stops early.
  if (from.kind != Value::kText || error != std::errc() || parsedEnd != end) return false;
  // A NaN differs even from itself, so Write could never recognise it as a default.
  if (std::isnan(static_cast<double>(parsed))) return false;
  to = parsed;
  return true;
}

template <class T>
void Print(T from, Value& to) {
  // Long enough for the longest double, which takes 24 characters; to_chars picks the shortest
  // text that reads back as the same number.
  char text[32];
  to.kind = Value::kText;
  to.text.assign(text, std::to_chars(text, text + sizeof text, from).ptr);
}

}  // namespace

// With the constant gap: 16, the text gap reads as 16. The lookup isn't repeated for a constant
// that names another.
#define NUMBER_CODEC(T)                                           \
  bool Codec<T>::Read(const Value& from, T& to, Loader& loader) { \
    const Value* constant = loader.Constant(from);                \
    return Parse(constant ? *constant : from, to);                \
  }                                                               \
  void Codec<T>::Write(const T& from, Value& to) {                \
    Print(from, to);                                              \
  }
NUMBER_CODEC(int)
NUMBER_CODEC(uint32_t)
NUMBER_CODEC(int64_t)
NUMBER_CODEC(float)
NUMBER_CODEC(double)

bool Codec<bool>::Read(const Value& from, bool& to, Loader&) {
  if (from.text != "true" && from.text != "false") return false;
  to = from.text == "true";
  return true;
}
void Codec<bool>::Write(const bool& from, Value& to) {
  to.kind = Value::kText;
  to.text = from ? "true" : "false";
}

bool Codec<std::string>::Read(const Value& from, std::string& to, Loader&) {
  if (from.kind == Value::kList || from.kind == Value::kMap) return false;
  to = from.text;
  return true;
}
void Codec<std::string>::Write(const std::string& from, Value& to) {
  to.kind = Value::kText;
  to.text = from;
}

bool Codec<Value>::Read(const Value& from, Value& to, Loader&) {
  to = from;
  return true;
}
void Codec<Value>::Write(const Value& from, Value& to) {
  // FieldList::Write has already named this entry, and the assignment would replace its key.
  std::string key = std::move(to.key);
  to = from;
  to.key = std::move(key);
}

// A name's position is the enum's value: of Linear and Sine, Sine gives 1. Without an exact match
// `to` stays unchanged.
bool ReadEnumName(const Value& from, const char* const* names, size_t count, int& to) {
  for (size_t i = 0; i < count; ++i)
    if (from.text == names[i]) {
      to = static_cast<int>(i);
      return true;
    }
  return false;
}

}  // namespace engine
