#pragma once
#include <cstdint>

/// Memory and processor figures from the operating system, for performance meters. 0 where it doesn't tell.
namespace engine::ResourceUsage {

int64_t ResidentBytes();   ///< of this process
int64_t AllocatedBytes();  ///< the allocator's bytes in use
double BusyCpuSeconds();   ///< of all processes and cores, since the system started

/// Gives the heap's free pages back to the operating system, which the allocator does only for those at its end.
void ReturnFreeMemory();

/// Lifts this process's limit of open files, which is low by default, as far as the system allows. Returns the limit.
int64_t RaiseFileLimit();

}  // namespace engine::ResourceUsage
