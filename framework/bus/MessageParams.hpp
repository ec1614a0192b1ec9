#pragma once
#include <any>
#include <functional>
#include <optional>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <vector>

namespace framework {

using Callback = std::function<void()>;
using BoolCallback = std::function<void(bool)>;

/// The type-erased arguments of a bus message. Values keep their exact type: an enum isn't an int, and int32 isn't
/// int64. All strings become std::string; callables become Callback or BoolCallback.
class MessageParams {
 public:
  MessageParams() = default;
  template <class... T>
  requires(sizeof...(T) > 0 && !(std::is_same_v<std::decay_t<T>, MessageParams> || ...))  //
      explicit MessageParams(T&&... values) {
    parameters_.reserve(sizeof...(T));
    (parameters_.push_back(Pack(std::forward<T>(values))), ...);
  }

  /// The value at this index if it is a T, otherwise a default T. A value of another type is an error of the sender.
  template <class T>
  T GetData(size_t index) const {
    if (index >= parameters_.size() || !parameters_[index].has_value()) return T{};
    const T* value = std::any_cast<T>(&parameters_[index]);
    if (!value) LogWrongType(index, typeid(T));
    return value ? *value : T{};
  }
  size_t Count() const { return parameters_.size(); }

 private:
  template <class T>
  static std::any Pack(T&& value) {
    using Decayed = std::decay_t<T>;
    if constexpr (std::is_convertible_v<Decayed, std::string_view> && !std::is_same_v<Decayed, std::nullptr_t>)
      return std::string(std::string_view(value));
    else if constexpr (std::is_same_v<Decayed, std::nullptr_t>)
      return {};
    else if constexpr (std::is_same_v<Decayed, std::optional<std::string>>)
      return value ? std::any(*value) : std::any();
    else if constexpr (std::is_class_v<Decayed> && std::is_constructible_v<Callback, Decayed>)
      return Callback(std::forward<T>(value));
    else if constexpr (std::is_class_v<Decayed> && std::is_constructible_v<BoolCallback, Decayed>)
      return BoolCallback(std::forward<T>(value));
    else
      return std::forward<T>(value);
  }
  void LogWrongType(size_t index, const std::type_info& expected) const;

  std::vector<std::any> parameters_;
};

}  // namespace framework
