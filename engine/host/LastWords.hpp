#pragma once

namespace engine {

/// From here on a crash writes what it was, and the calls that led to it, to the standard error output. The program
/// then ends as it would have.
void LeaveLastWords();

}  // namespace engine
