#include "engine/crypto/Crypto.hpp"

#include <gtest/gtest.h>

namespace engine {
namespace {

// Test vectors from RFC 1321, RFC 4231 and RFC 7914. Stored passwords and file names depend on these outputs.
TEST(Crypto, MatchesTheStandardTestVectors) {
  EXPECT_EQ(Md5("abc"), "900150983cd24fb0d6963f7d28e17f72");
  EXPECT_EQ(ToHex(HmacSha256("what do ya want for nothing?", "Jefe")),
            "5bdcc146bf60754e6a042426089575c75a003f089d2739839dec58b964ec3843");
  EXPECT_EQ(ToHex(Scrypt("pleaseletmein", "SodiumChloride", 16384)),
            "7023bdcb3afd7348461c06cd81fd38ebfda8fbba904f8e3ea9b543f6545da1f2");
  EXPECT_FALSE(ConstantTimeEquals("abc", "abcd"));
}

}  // namespace
}  // namespace engine
