#pragma once
#include "engine/core/Value.hpp"

namespace engine {

/// The parameters that a template part declares under `takes`, with their defaults; an empty map if there are none.
Value DefaultsOf(const Value& part);

/// Macro-expands a template part: substitutes $parameters, evaluates `if` and `unless`, and unrolls `repeat`.
Value Expand(const Value& part, const Value& parameters, Report& report);

}  // namespace engine
