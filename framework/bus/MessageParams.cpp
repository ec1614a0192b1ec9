/*
 * Reports a message argument whose stored type differs from the one its receiver asks for, with
 * both type names in readable form.
 */
#include "framework/bus/MessageParams.hpp"

#include <cxxabi.h>

#include <memory>

#include "engine/core/Log.hpp"

namespace framework {

static std::string TypeName(const std::type_info& type) {
  int status = 0;
  // The demangled name is allocated with malloc, so it needs free rather than delete; if
  // demangling fails, the raw name is used.
  const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, &status),
                                                    std::free);
  return status == 0 ? name.get() : type.name();
}

void MessageParams::LogWrongType(size_t index, const std::type_info& expected) const {
  engine::LogError("argument " + std::to_string(index) + " of a message has the type " +
                   TypeName(parameters_[index].type()) + ", but its receiver asks for " + TypeName(expected));
}

}  // namespace framework
