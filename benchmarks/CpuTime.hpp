#pragma once
#include <ctime>

/// The process's CPU time in seconds, which other load doesn't affect.
inline double CpuTime() {
  return static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
}
