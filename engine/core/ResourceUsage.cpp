/*
 * Reads usage figures from Linux's /proc files and from glibc's allocator, and adjusts the heap
 * and the file limit.
 */
#include "engine/core/ResourceUsage.hpp"

#include <malloc.h>
#include <sys/resource.h>
#include <unistd.h>

#include <fstream>
#include <string>

namespace engine::ResourceUsage {

int64_t ResidentBytes() {
  int64_t virtualPages = 0;
  int64_t residentPages = 0;
  // The first two fields count pages, hence the page size below; if reading fails, the result is
  // 0.
  std::ifstream("/proc/self/statm") >> virtualPages >> residentPages;
  return residentPages * sysconf(_SC_PAGESIZE);
}

int64_t AllocatedBytes() {
  const auto heap = mallinfo2();
  return static_cast<int64_t>(heap.uordblks + heap.hblkhd);  // large blocks are mapped apart from the heap
}

double BusyCpuSeconds() {
  std::string label;
  int64_t userTicks = 0;
  int64_t niceTicks = 0;
  int64_t systemTicks = 0;
  // The first line, labelled "cpu", sums up all cores in clock ticks. Reading ends before the idle
  // time, its fourth number.
  std::ifstream("/proc/stat") >> label >> userTicks >> niceTicks >> systemTicks;
  return static_cast<double>(userTicks + niceTicks + systemTicks) / static_cast<double>(sysconf(_SC_CLK_TCK));
}

void ReturnFreeMemory() {
  malloc_trim(0);
}

int64_t RaiseFileLimit() {
  rlimit files{};
  getrlimit(RLIMIT_NOFILE, &files);
  // A process may raise its soft limit up to the hard one without privileges.
  files.rlim_cur = files.rlim_max;
  setrlimit(RLIMIT_NOFILE, &files);
  return static_cast<int64_t>(files.rlim_cur);
}

}  // namespace engine::ResourceUsage
