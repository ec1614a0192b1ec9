/*
 * Pins down the header's bytes and the size limit, then sends a stream of frames through
 * FrameReader in chunks of various sizes and expects the same bodies, numbers and order.
 */
#include "protocol/Frames.hpp"

#include <gtest/gtest.h>

#include <vector>

namespace protocol {
namespace {

TEST(Frames, HeaderIsBigEndian) {
  EXPECT_EQ(WriteFrame(1, 0, ""), std::string("\0\0\0\0\1\0\0", 7));
  // The literal is split because "\x34ab" would be read as one long hex escape. The explicit
  // length keeps the zero bytes.
  EXPECT_EQ(WriteFrame(0x0899, 0x1234, "ab"), std::string("\0\2\0\x08\x99\x12\x34"
                                                          "ab",
                                                          9));
  EXPECT_EQ(WriteFrame(1, 0, std::string(kMaxBodySize, 'x')).size(), kMaxBodySize + kHeaderSize);
  EXPECT_EQ(WriteFrame(1, 0, std::string(kMaxBodySize + 1, 'x')), "");
}

TEST(Frames, AreReassembledFromChunksOfAnySize) {
  const std::vector<std::string> bodies = {"", "a", std::string(kMaxBodySize, 'b'), "", std::string(300, 'c')};
  std::string stream;
  for (size_t i = 0; i < bodies.size(); ++i) stream += WriteFrame(1000 + i, i, bodies[i]);
  // Sizes 1 and 2 split even the header; the last one delivers all five frames at once, hence the
  // inner while loop.
  for (const size_t chunkSize : {size_t{1}, size_t{2}, size_t{7}, size_t{1000}, stream.size()}) {
    FrameReader reader;
    std::vector<std::string> read;
    Frame frame;
    for (size_t at = 0; at < stream.size(); at += chunkSize) {
      reader.Add(std::string_view(stream).substr(at, chunkSize));
      while (reader.Next(frame)) {
        EXPECT_EQ(frame.command, 1000 + static_cast<int>(read.size()));
        EXPECT_EQ(frame.sequence, read.size());
        read.push_back(frame.body);
      }
    }
    EXPECT_EQ(read, bodies) << "in chunks of " << chunkSize;
    EXPECT_EQ(reader.BufferedBytes(), 0u);
  }
}

}  // namespace
}  // namespace protocol
