/*
 * Checks that early lines survive while nobody reads the pipe, and that a note counts the ones
 * left out.
 */
#include "engine/core/AsyncWriter.hpp"

#include <gtest/gtest.h>
#include <unistd.h>

#include <sstream>

namespace engine {
namespace {

TEST(AsyncWriter, KeepsLinesForALateReader) {
  constexpr int kLines = 100'000;  // more than it keeps
  const std::string padding(100, ' ');
  int pipeEnds[2];
  ASSERT_EQ(pipe(pipeEnds), 0);
  AsyncWriter writer(pipeEnds[1]);
  // At over 100 bytes each, the lines come to more than 10 MB, far above the 4,000,000 bytes at
  // which Write starts to drop them.
  for (int i = 0; i < kLines; ++i) writer.Write(std::to_string(i) + padding);

  std::string text;
  std::jthread reader([&] {
    char buffer[65536];
    while (!text.ends_with("end\n")) text.append(buffer, read(pipeEnds[0], buffer, sizeof buffer));
  });
  writer.Flush();
  // Once the queue is drained, this line is accepted, and the note goes in front of it.
  writer.Write("end");
  reader.join();
  std::istringstream lines(text);
  std::string line;
  int kept = 0;
  while (std::getline(lines, line) && line == std::to_string(kept) + padding) ++kept;
  EXPECT_GT(kept, 1000);
  EXPECT_EQ(line, "(" + std::to_string(kLines - kept) + " lines were left out here)");
}

}  // namespace
}  // namespace engine
