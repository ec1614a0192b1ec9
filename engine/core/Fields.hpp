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

/// Stored fields, declared once:
///
///   class Spinner : public engine::Component {
///    public:
///     FIELDS(Spinner)
///     FIELD(float, speed, 90);                // degrees a second
///     FIELD(engine::Ref<Door>, door);         // none until set
///
/// Each FIELD is a plain member with its default. Loading, saving, copying, comparing and tuning screens read the
/// same list.
namespace engine {

class FieldList;
class Object;
class Resources;
struct Loader;
struct CopyMap;

/// What can be done with the values of one type. One of these exists per type, not per field.
struct FieldType {
  const char* name;  ///< for messages: "a number"
  uint32_t size;
  bool plain;  ///< may be copied byte by byte
  bool (*read)(void* field, const Value& from, Loader& loader);
  void (*write)(const void* field, Value& to);
  void (*copy)(void* to, const void* from);
  bool (*equal)(const void* a, const void* b);
  void (*remap)(void* field, const CopyMap& copies);  ///< null for types that can't hold references
  const FieldList* (*fields)();                       ///< of a record; else null
};

struct Field {
  const char* name;
  uint32_t offset;
  const FieldType* type;

  void* In(void* object) const { return static_cast<char*>(object) + offset; }
  const void* In(const void* object) const { return static_cast<const char*>(object) + offset; }
};

/// How a type is read from and written to a file. Specialise it to make a type storable; records with FIELDS, lists
/// and enums with names have it already.
template <class T>
struct Codec;

template <class T>
concept Storable = requires(T& value, const Value& from, Value& to, Loader& loader) {
  { Codec<T>::Read(from, value, loader) } -> std::same_as<bool>;
  Codec<T>::Write(value, to);
};

template <class T>
const FieldType* TypeOf();

/// All stored fields of one type, in the order of declaration.
class FieldList {
 public:
  template <class C, class T>
  void Add(const char* name, T C::*member) {
    static_assert(Storable<T>, "this type can't be stored: give it FIELDS, or specialise engine::Codec for it");
    // On every compiler for desktops and phones but one, a member pointer is the member's distance from the start.
    static_assert(sizeof(member) == sizeof(std::ptrdiff_t));
    Add(name, static_cast<uint32_t>(std::bit_cast<std::ptrdiff_t>(member)), TypeOf<T>());
  }
  void Add(const char* name, uint32_t offset, const FieldType* type);
  void Finish();  ///< sorts names, joins neighbours that can be copied in one piece

  const Field* Find(std::string_view name) const;
  const Field* begin() const { return fields_.data(); }
  const Field* end() const { return fields_.data() + fields_.size(); }
  size_t Pieces() const { return plain_.size(); }

  /// Reads a map. Unknown names and wrong kinds go to the report with their line; the field keeps its default.
  void Read(void* object, const Value& from, Loader& loader) const;
  /// Reads one entry of a map; gives none when no field has its name.
  const Field* ReadOne(void* object, const Value& entry, Loader& loader) const;
  /// Writes what differs from `defaults`, or everything when that is null.
  void Write(const void* object, const void* defaults, Value& to) const;
  void Copy(void* to, const void* from) const;
  bool Equal(const void* a, const void* b) const;
  void Remap(void* object, const CopyMap& copies) const;
  bool HoldsReferences() const { return !remapped_.empty(); }

 private:
  struct Piece {
    uint32_t offset, size;
  };
  std::vector<Field> fields_;
  std::vector<uint16_t> byName_;
  std::vector<Piece> plain_;      ///< copied as bytes
  std::vector<uint16_t> others_;  ///< copied by their type
  std::vector<uint16_t> remapped_;
};

/// What reading needs besides the text. References are tied when the whole tree stands.
struct Loader {
  struct Reference {
    void* field;
    std::string path;  ///< from `root`
    int line;
    bool (*bind)(void* field, Object& target);
    Object* root;
    std::string file;
  };
  Report& report;
  Resources* resources = nullptr;    ///< for fields that name an asset
  const Value* constants = nullptr;  ///< names that may stand for a value: {paint: F5F3EE, gap: 16}
  Object* root = nullptr;
  std::vector<Reference> references = {};
  std::vector<std::string> parts = {};  ///< those being filled in, one inside the other

  /// The value behind the name of a constant, or none.
  const Value* Constant(const Value& name) const {
    return constants && name.kind == Value::kText ? constants->Find(name.text) : nullptr;
  }
};

/// Number of a FIELD in its class. Gaps are allowed (a record with fields of its own in between makes one), up to 16.
template <int N>
struct Nth {};
struct AnyNumber {
  template <int N>
  AnyNumber(Nth<N>) {}
};

template <class T, int N>
concept HasField = requires(FieldList& list) {
  { T::DeclareField(Nth<N>{}, list) } -> std::same_as<void>;
};

template <class T, int From = 0, int... I>
void DeclareFields(FieldList& list, std::integer_sequence<int, I...> block) {
  if constexpr (HasField<T, From + 15> || (HasField<T, From + I> || ...)) {
    (T::DeclareField(Nth<From + I>{}, list), ...);
    DeclareFields<T, From + 16>(list, block);
  }
}

/// The fields of its base class come first.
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
    FieldList made;
    DeclareWithBase<T>(made);
    made.Finish();
    return made;
  }();
  return list;
}

#define FIELDS(Type) FIELDS_FROM(Type, void)

/// For a class that also has the fields of its base: its first base class, with FIELDS of its own.
#define FIELDS_FROM(Type, Base)                                        \
  using Self = Type;                                                   \
  using FieldsBase = Base;                                             \
  [[maybe_unused]] static constexpr const char* kTypeName = #Type;     \
  [[maybe_unused]] static constexpr int kFirstField = __COUNTER__ + 1; \
  static int DeclareField(engine::AnyNumber, engine::FieldList&) {     \
    return 0;                                                          \
  }

// A template, so that a Ref to a class that is only announced needs its header where the fields are read, not here.
#define FIELD(type, name, ...)                                                   \
  type name{__VA_ARGS__};                                                        \
  template <class List>                                                          \
  static void DeclareField(engine::Nth<__COUNTER__ - kFirstField>, List& list) { \
    list.Add(#name, &Self::name);                                                \
  }                                                                              \
  static_assert(true)

// ---- the storable types ----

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
ENGINE_CODEC(std::string, "a text");
ENGINE_CODEC(Value, "a value of any kind");

/// Enums list their names in the order of the values, from 0:
///   constexpr auto NamesOf(Ease) { return std::to_array<const char*>({"Linear", "Sine"}); }
template <class E>
requires std::is_enum_v<E>
constexpr std::array<const char*, 0> NamesOf(E) = delete;

bool ReadName(const Value& from, const char* const* names, size_t count, int& to);

template <class E>
requires std::is_enum_v<E>
struct Codec<E> {
  static constexpr const char* kName = "one of its names";
  static bool Read(const Value& from, E& to, Loader&) {
    constexpr auto names = NamesOf(E{});
    int value = 0;
    if (!ReadName(from, names.data(), names.size(), value)) return false;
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
    to.assign(from.items.size(), T{});  // all at once: references remember where they lie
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

/// A fixed number of values; a file may give fewer, the rest keep their defaults.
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
