/*
 * Checks the wire format with byte strings written in hex. Each row of a table is parsed into a
 * new record and serialized again, so one comparison covers both reading and writing. A second
 * test makes sure that a failed parse doesn't touch earlier values.
 */
#include "records/Parse.hpp"

#include <gtest/gtest.h>

#include <memory>

#include "records/PBData.pb.h"

namespace records {
namespace {

using google::protobuf::Message;

// Steps by 3 if a space follows the pair of digits, otherwise by 2: "08 05" is read at 0 and 3,
// "0805" at 0 and 2.
std::string FromHex(std::string_view hex) {
  std::string bytes;
  for (size_t i = 0; i + 1 < hex.size(); i += 2 + (i + 2 < hex.size() && hex[i + 2] == ' '))
    bytes += static_cast<char>(std::stoi(std::string(hex.substr(i, 2)), nullptr, 16));
  return bytes;
}

std::string ToHex(std::string_view bytes) {
  std::string hex;
  for (const char byte : bytes) {
    // Room for a space, two digits and the terminating zero.
    char digits[4];
    // Without the cast, a negative char would be sign-extended and print as eight digits, such as
    // ffffffff.
    std::snprintf(digits, sizeof digits, "%s%02x", hex.empty() ? "" : " ", static_cast<unsigned char>(byte));
    hex += digits;
  }
  return hex;
}

// One row: `read` is parsed as `type`, and the result, serialized again, must equal `written`.
// Both are hex in the form that ToHex produces.
struct Case {
  const char* rule;
  // a default instance, used only to create new records
  const Message& type;
  const char* read;
  const char* written;  ///< "fails" for damaged bytes
};

// Client and server may be different versions or implementations, so every reader relies on these rules.
TEST(Records, FollowTheProtobufWireFormat) {
  const Message& friendInfo = FriendInfo::default_instance();
  const Message& request = FriendRequestInfo::default_instance();
  const Message& list = UsedCheckInGroupID::default_instance();
  const Message& map = ItemInfoMap::default_instance();
  // Where both texts are equal, the bytes must survive unchanged. Where they differ, the writer
  // brings them into its own form, such as ascending fields, packed lists or merged duplicates.
  const Case kCases[] = {
      {"no bytes are a new record", friendInfo, "", ""},
      {"defaults aren't written", friendInfo, "08 00 1a 00 40 00", ""},
      {"an empty record stays present", request, "32 00", "32 00"},
      {"text is UTF-8", friendInfo, "1a 04 f0 9f 8f 81", "1a 04 f0 9f 8f 81"},
      {"fields are written in ascending order", friendInfo, "40 01 08 05", "08 05 40 01"},
      {"unknown fields come last", friendInfo, "98 06 07 08 05", "08 05 98 06 07"},
      {"another kind of value is an unknown field", friendInfo, "18 09 08 05", "08 05 18 09"},
      {"the last of several values counts", friendInfo, "08 05 08 06", "08 06"},
      {"records that come in pieces are merged", request, "32 04 08 05 40 01 32 02 08 06", "32 04 08 06 40 01"},
      {"unknown values of enumerations are kept", friendInfo, "40 2a", "40 2a"},
      {"negative numbers take ten bytes", friendInfo, "20 ff ff ff ff ff ff ff ff ff 01",
       "20 ff ff ff ff ff ff ff ff ff 01"},
      {"IDs have 64 bits", friendInfo, "08 81 80 80 80 80 80 80 80 80 01", "08 81 80 80 80 80 80 80 80 80 01"},
      {"floats take four bytes", VehicleInfo::default_instance(), "c5 0c 00 00 00 3f", "c5 0c 00 00 00 3f"},
      {"lists of numbers are packed", list, "08 01 08 02", "0a 02 01 02"},
      {"lists of numbers may come in any form", list, "0a 01 01 08 02 0a 02 03 04", "0a 04 01 02 03 04"},
      {"maps write key and value even when they are 0", map, "0a 04 08 00 12 00", "0a 04 08 00 12 00"},
      {"a later entry takes the place of the first with its key", map,
       "0a 06 08 05 12 02 10 01 0a 04 08 06 12 00 0a 06 08 05 12 02 10 02",
       "0a 06 08 05 12 02 10 02 0a 04 08 06 12 00"},
      {"a field is cut off", friendInfo, "08", "fails"},
      {"a length runs past the end", friendInfo, "1a 05 41", "fails"},
      {"a varint is too long", friendInfo, "08 ff ff ff ff ff ff ff ff ff ff ff 01", "fails"},
      {"text isn't UTF-8", friendInfo, "1a 01 ff", "fails"},
  };
  for (const Case& testCase : kCases) {
    const std::unique_ptr<Message> record(testCase.type.New());
    // The temporary string lives until the end of this statement, so the view that Parse gets
    // stays valid.
    const bool good = Parse(FromHex(testCase.read), *record);
    // Hex text can't equal "fails", so an unexpected success shows up just like an unexpected
    // failure. The conditional yields a std::string, which compares by content and not by pointer.
    EXPECT_EQ(good ? ToHex(record->SerializeAsString()) : "fails", testCase.written) << testCase.rule;
  }
}

TEST(Records, MalformedBytesLeaveTheRecordUnchanged) {
  FriendInfo friendInfo;
  friendInfo.set_userid(7);
  // The first field is sound and the damage comes in the second, so a parser that wrote straight
  // into the record would already have changed it.
  EXPECT_FALSE(Parse(FromHex("08 05 1a 05 41"), friendInfo));
  EXPECT_EQ(friendInfo.userid(), 7u);
}

}  // namespace
}  // namespace records
