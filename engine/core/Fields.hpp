#pragma once
#include <array>
#include <bit>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/core/Value.hpp"

/// Reflection and serialization. A class declares each serialized field once:
///
///   class Spinner : public engine::Component {
///    public:
///     FIELDS(Spinner)
///     FIELD(float, speed, 90);                // degrees per second
///     FIELD(engine::Ref<Door>, door);         // null until set
///
/// Each FIELD is an ordinary member with a default value. Loading, saving, copying, comparing and tuning screens all
/// use the same field list.
namespace engine {

class FieldList;
class Object;
class Resources;
struct Loader;
struct CopyMap;

/// Type-erased operations on a field type. There is one instance per type, not per field.
struct FieldType {
  const char* name;  ///< for error messages: "a number"
  uint32_t size;
  bool trivial;  ///< may be copied with memcpy
  bool (*read)(void* field, const Value& from, Loader& loader);
  void (*write)(const void* field, Value& to);
  void (*copy)(void* to, const void* from);
  bool (*equal)(const void* a, const void* b);
  void (*remap)(void* field, const CopyMap& copies);  ///< null for types that can't hold references
  const FieldList* (*fields)();                       ///< null unless the type has FIELDS
};

struct Field {
  const char* name;
  uint32_t offset;
  const FieldType* type;

  void* In(void* object) const { return static_cast<char*>(object) + offset; }
  const void* In(const void* object) const { return static_cast<const char*>(object) + offset; }
};

/// Serializer of a type. Specialise it to make a type storable; types with FIELDS, vectors, arrays and enums with
/// NamesOf are covered already.
template <class T>
struct Codec;

template <class T>
concept Storable = requires(T& value, const Value& from, Value& to, Loader& loader) {
  { Codec<T>::Read(from, value, loader) } -> std::same_as<bool>;
  Codec<T>::Write(value, to);
};

template <class T>
const FieldType* TypeOf();

/// The serialized fields of one type, in declaration order.
class FieldList {
 public:
  template <class C, class T>
  void Add(const char* name, T C::*member) {
    static_assert(Storable<T>, "this type can't be stored: give it FIELDS, or specialise engine::Codec for it");
    // In the Itanium C++ ABI (GCC, Clang), a pointer to a data member is the member's byte offset.
    static_assert(sizeof(member) == sizeof(std::ptrdiff_t));
    Add(name, static_cast<uint32_t>(std::bit_cast<std::ptrdiff_t>(member)), TypeOf<T>());
  }
  void Add(const char* name, uint32_t offset, const FieldType* type);
  void Finish();  ///< builds the name index and merges adjacent trivial fields into memcpy ranges

  const Field* Find(std::string_view name) const;
  const Field* begin() const { return fields_.data(); }
  const Field* end() const { return fields_.data() + fields_.size(); }

  /// Reads a map. Unknown keys and type mismatches are reported with their line, and the field keeps its default.
  void Read(void* object, const Value& from, Loader& loader) const;
  /// Reads one map entry. Returns null if no field has that name.
  const Field* ReadOne(void* object, const Value& entry, Loader& loader) const;
  /// Writes the fields that differ from `defaults`, or all fields if that is null.
  void Write(const void* object, const void* defaults, Value& to) const;
  void Copy(void* to, const void* from) const;
  bool Equal(const void* a, const void* b) const;
  void Remap(void* object, const CopyMap& copies) const;
  bool HoldsReferences() const { return !referenceFields_.empty(); }

 private:
  struct ByteRange {
    uint32_t offset;
    uint32_t size;
  };
  std::vector<Field> fields_;
  std::vector<uint16_t> byName_;
  std::vector<ByteRange> trivialRanges_;  ///< copied with memcpy
  std::vector<uint16_t> nonTrivial_;      ///< copied by assignment
  std::vector<uint16_t> referenceFields_;
};

/// Deserialization context. Object references are collected here and resolved once the whole tree is built.
struct Loader {
  struct Reference {
    void* field;
    std::string path;  ///< relative to `root`
    int line;
    bool (*bind)(void* field, Object& target);
    Object* root;
    std::string file;
  };
  Report& report;
  Resources* resources = nullptr;    ///< for fields that name an asset
  const Value* constants = nullptr;  ///< named constants: {paint: F5F3EE, gap: 16}
  Object* root = nullptr;
  std::vector<Reference> references = {};
  std::vector<std::string> parts = {};  ///< stack of template parts being expanded, to detect cycles
  std::string file = {};                ///< of the template itself; `report` names the part being expanded
  bool lacksInherited = false;          ///< whether a missing component that children inherit has been reported

  /// The value of a named constant, or null.
  const Value* Constant(const Value& name) const {
    return constants && name.kind == Value::kText ? constants->Find(name.text) : nullptr;
  }
};

/// Tag type for a FIELD's index in its class, taken from __COUNTER__. A nested type with its own fields leaves a
/// gap in the indices; gaps of up to 16 are allowed.
template <int N>
struct FieldIndex {};
struct AnyFieldIndex {
  template <int N>
  AnyFieldIndex(FieldIndex<N>) {}
};

template <class T, int N>
concept HasField = requires(FieldList& list) {
  { T::DeclareField(FieldIndex<N>{}, list) } -> std::same_as<void>;
};

template <class T, int From = 0, int... I>
void DeclareFields(FieldList& list, std::integer_sequence<int, I...> block) {
  if constexpr (HasField<T, From + 15> || (HasField<T, From + I> || ...)) {
    (T::DeclareField(FieldIndex<From + I>{}, list), ...);
    DeclareFields<T, From + 16>(list, block);
  }
}

/// Base class fields come first.
template <class T>
void DeclareWithBase(FieldList& list) {
  if constexpr (!std::is_void_v<typename T::FieldsBase>) DeclareWithBase<typename T::FieldsBase>(list);
  if constexpr (requires { T::DeclareAll(list); })
    T::DeclareAll(list);
  else
    DeclareFields<T>(list, std::make_integer_sequence<int, 16>());
}

template <class T>
const FieldList& FieldsOf() {
  static const FieldList list = [] {
    FieldList fields;
    DeclareWithBase<T>(fields);
    fields.Finish();
    return fields;
  }();
  return list;
}

#define FIELDS(Type) FIELDS_FROM(Type, void)

/// Like FIELDS, but inherits the fields of `Base`, which must be the first base class.
#define FIELDS_FROM(Type, Base)                                        \
  using Self = Type;                                                   \
  using FieldsBase = Base;                                             \
  [[maybe_unused]] static constexpr const char* kTypeName = #Type;     \
  [[maybe_unused]] static constexpr int kFirstField = __COUNTER__ + 1; \
  static int DeclareField(engine::AnyFieldIndex, engine::FieldList&) { \
    return 0;                                                          \
  }

// DeclareField is a template so that a Ref<T> field needs only a forward declaration of T in the header.
#define FIELD(type, name, ...)                                                          \
  type name{__VA_ARGS__};                                                               \
  template <class List>                                                                 \
  static void DeclareField(engine::FieldIndex<__COUNTER__ - kFirstField>, List& list) { \
    list.Add(#name, &Self::name);                                                       \
  }                                                                                     \
  static_assert(true)

// ---- codecs ----

#define ENGINE_CODEC(T, name)                            \
  template <>                                            \
  struct Codec<T> {                                      \
    static constexpr const char* kName = name;           \
    static bool Read(const Value& from, T& to, Loader&); \
    static void Write(const T& from, Value& to);         \
  }
ENGINE_CODEC(bool, "true or false");
ENGINE_CODEC(int, "a whole number");
ENGINE_CODEC(uint32_t, "a whole number from 0 up");
ENGINE_CODEC(int64_t, "a whole number");
ENGINE_CODEC(float, "a number");
ENGINE_CODEC(double, "a number");
ENGINE_CODEC(std::string, "a string");
ENGINE_CODEC(Value, "a value of any kind");

/// Enums list their names in the order of the values, from 0:
///   constexpr auto NamesOf(Ease) { return std::to_array<const char*>({"Linear", "Sine"}); }
template <class E>
requires std::is_enum_v<E>
constexpr std::array<const char*, 0> NamesOf(E) = delete;

bool ReadEnumName(const Value& from, const char* const* names, size_t count, int& to);

template <class E>
requires std::is_enum_v<E>
struct Codec<E> {
  static constexpr const char* kName = "one of its names";
  static bool Read(const Value& from, E& to, Loader&) {
    constexpr auto names = NamesOf(E{});
    int value = 0;
    if (!ReadEnumName(from, names.data(), names.size(), value)) return false;
    to = static_cast<E>(value);
    return true;
  }
  static void Write(const E& from, Value& to) {
    constexpr auto names = NamesOf(E{});
    to.kind = Value::kText;
    to.text = names[static_cast<size_t>(from)];
  }
};

template <class T>
concept Record = requires {
  T::kFirstField;
};

template <Record T>
struct Codec<T> {
  static constexpr const char* kName = "a map of fields";
  static bool Read(const Value& from, T& to, Loader& loader) {
    if (from.kind != Value::kMap) return false;
    FieldsOf<T>().Read(&to, from, loader);
    return true;
  }
  static void Write(const T& from, Value& to) {
    static const T defaults{};
    to.kind = Value::kMap;
    FieldsOf<T>().Write(&from, &defaults, to);
  }
  static void Remap(T& value, const CopyMap& copies) { FieldsOf<T>().Remap(&value, copies); }
  static bool Equal(const T& a, const T& b) { return FieldsOf<T>().Equal(&a, &b); }
};

template <class T>
struct Codec<std::vector<T>> {
  static constexpr const char* kName = "a list";
  static bool Read(const Value& from, std::vector<T>& to, Loader& loader) {
    if (from.kind != Value::kList) return false;
    to.assign(from.items.size(), T{});  // size it first: pending references keep pointers to the elements
    for (size_t i = 0; i < to.size(); ++i)
      if (!Codec<T>::Read(from.items[i], to[i], loader)) return false;
    return true;
  }
  static void Write(const std::vector<T>& from, Value& to) {
    to.kind = Value::kList;
    for (const T& item : from) Codec<T>::Write(item, to.items.emplace_back());
  }
  static void Remap(std::vector<T>& list, const CopyMap& copies) requires requires(T& item) {
    Codec<T>::Remap(item, copies);
  }
  {
    for (T& item : list) Codec<T>::Remap(item, copies);
  }
  static bool Equal(const std::vector<T>& a, const std::vector<T>& b) {
    if (a.size() != b.size()) return false;
    for (size_t i = 0; i < a.size(); ++i)
      if (!TypeOf<T>()->equal(&a[i], &b[i])) return false;
    return true;
  }
};

/// A file may give fewer than N elements; the rest keep their defaults.
template <class T, size_t N>
struct Codec<std::array<T, N>> {
  static constexpr const char* kName = "a list that isn't longer than its field";
  static bool Read(const Value& from, std::array<T, N>& to, Loader& loader) {
    if (from.kind != Value::kList || from.items.size() > N) return false;
    for (size_t i = 0; i < from.items.size(); ++i)
      if (!Codec<T>::Read(from.items[i], to[i], loader)) return false;
    return true;
  }
  static void Write(const std::array<T, N>& from, Value& to) {
    to.kind = Value::kList;
    for (const T& item : from) Codec<T>::Write(item, to.items.emplace_back());
  }
  static void Remap(std::array<T, N>& list, const CopyMap& copies) requires requires(T& item) {
    Codec<T>::Remap(item, copies);
  }
  {
    for (T& item : list) Codec<T>::Remap(item, copies);
  }
  static bool Equal(const std::array<T, N>& a, const std::array<T, N>& b) {
    for (size_t i = 0; i < N; ++i)
      if (!TypeOf<T>()->equal(&a[i], &b[i])) return false;
    return true;
  }
};

template <class T>
const FieldType* TypeOf() {
  using C = Codec<T>;
  static constexpr FieldType type = {
      C::kName,
      sizeof(T),
      std::is_trivially_copyable_v<T>,
      [](void* field, const Value& from, Loader& loader) { return C::Read(from, *static_cast<T*>(field), loader); },
      [](const void* field, Value& to) { C::Write(*static_cast<const T*>(field), to); },
      [](void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); },
      [](const void* a, const void* b) -> bool {
        const T& left = *static_cast<const T*>(a);
        const T& right = *static_cast<const T*>(b);
        if constexpr (requires { C::Equal(left, right); })
          return C::Equal(left, right);
        else
          return left == right;
      },
      [] {
        void (*remap)(void*, const CopyMap&) = nullptr;
        if constexpr (requires(T & value, const CopyMap& copies) { C::Remap(value, copies); })
          remap = [](void* field, const CopyMap& copies) { C::Remap(*static_cast<T*>(field), copies); };
        return remap;
      }(),
      [] {
        const FieldList* (*fields)() = nullptr;
        if constexpr (Record<T>) fields = [] { return &FieldsOf<T>(); };
        return fields;
      }(),
  };
  return &type;
}

}  // namespace engine
