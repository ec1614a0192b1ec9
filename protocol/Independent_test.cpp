/*
 * Compares our protobuf and JSON output with that of a separate Python script. Each message type
 * of the two schema files is filled with test values and sent as a line of hex; the script answers
 * with its own JSON and its own re-encoded bytes, in the same order. The messages are kept until
 * then, since both are compared with what we produce from them.
 */
#include <gtest/gtest.h>

#include <cstdio>
#include <memory>
#include <sstream>

#include "engine/core/RunProgram.hpp"
#include "protocol/PBProtocol.pb.h"
#include "records/Json.hpp"

namespace protocol {
namespace {

using google::protobuf::Descriptor;
using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::MessageFactory;

/// Gives every field a distinct value, and repeated fields two.
void Fill(Message& message, int& next) {
  // Recurses into sub-messages, so a message type that contains itself would never end.
  const google::protobuf::Reflection& reflection = *message.GetReflection();
  for (int i = 0; i < message.GetDescriptor()->field_count(); ++i) {
    const FieldDescriptor& field = *message.GetDescriptor()->field(i);
    for (int n = 0; n < (field.is_repeated() ? 2 : 1); ++n) {
      ++next;
#define PUT(Type, value) \
  field.is_repeated() ? reflection.Add##Type(&message, &field, value) : reflection.Set##Type(&message, &field, value)
      // The values are chosen to show up encoding mistakes: negative for int32, beyond 32 bits for
      // int64, with the top bit set for uint64, and the second enumerator because the first is the
      // usual default. Strings already equal the mask, so masking can't make the two sides differ.
      // Only map keys need distinct texts, or two entries would merge into one.
      switch (field.cpp_type()) {
        case FieldDescriptor::CPPTYPE_INT32: PUT(Int32, -next); break;
        case FieldDescriptor::CPPTYPE_INT64: PUT(Int64, int64_t{1} << 40 | next); break;
        case FieldDescriptor::CPPTYPE_UINT64: PUT(UInt64, uint64_t{1} << 63 | next); break;
        case FieldDescriptor::CPPTYPE_FLOAT: PUT(Float, next + 0.5f); break;
        case FieldDescriptor::CPPTYPE_BOOL: PUT(Bool, true); break;
        case FieldDescriptor::CPPTYPE_ENUM: PUT(EnumValue, field.enum_type()->value(1)->number()); break;
        // Secrets are masked in our JSON.
        case FieldDescriptor::CPPTYPE_STRING: PUT(String, field.name() == "key" ? std::to_string(next) : "***"); break;
        case FieldDescriptor::CPPTYPE_MESSAGE:
          Fill(field.is_repeated() ? *reflection.AddMessage(&message, &field)
                                   : *reflection.MutableMessage(&message, &field),
               next);
          break;
        // A field type without a case fails the test instead of going unchecked.
        default: FAIL() << field.full_name();
      }
#undef PUT
    }
  }
}

std::string ToHex(const std::string& bytes) {
  std::string hex;
  for (const char byte : bytes) {
    char digits[3];
    // Where char is signed, 0x99 would without the cast widen to ffffff99 and be cut to "ff".
    std::snprintf(digits, sizeof digits, "%02x", static_cast<unsigned char>(byte));
    hex += digits;
  }
  return hex;
}

TEST(Messages, AreReadAndWrittenAlikeByAnIndependentProgram) {
  std::vector<std::unique_ptr<Message>> messages;
  std::string input;
  // Runs on across all messages, so numbers differ between them too.
  int next = 0;
  for (const auto* file : {records::PlayerData::descriptor()->file(), Login_Client2Server::descriptor()->file()}) {
    for (int i = 0; i < file->message_type_count(); ++i) {
      const Descriptor* type = file->message_type(i);
      Message& message = *messages.emplace_back(MessageFactory::generated_factory()->GetPrototype(type)->New());
      Fill(message, next);
      input += type->full_name() + ' ' + ToHex(message.SerializeAsString()) + '\n';
    }
  }
  const auto output =
      engine::RunProgram({"/usr/bin/python3", "protocol/independent.py"}, input, std::chrono::minutes(1));
  ASSERT_TRUE(output);

  std::istringstream lines(*output);
  for (const std::unique_ptr<Message>& message : messages) {
    std::string json;
    std::string bytes;
    // JSON escapes tabs inside strings, so the first tab ends the JSON and the rest of the line is
    // the hex.
    std::getline(lines, json, '\t');
    std::getline(lines, bytes);
    EXPECT_EQ(json, records::ToJson(*message)) << message->GetTypeName();
    EXPECT_EQ(bytes, ToHex(message->SerializeAsString())) << message->GetTypeName();
  }
}

}  // namespace
}  // namespace protocol
