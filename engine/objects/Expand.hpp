#pragma once
#include "engine/core/Value.hpp"

namespace engine {

/// The parameters that a part takes, with their defaults; an empty map when it takes none.
Value DefaultsOf(const Value& part);

/// The part with its parameters filled in, conditions decided and repeated children written out.
Value Expand(const Value& part, const Value& parameters, Report& report);

}  // namespace engine
