/*
 * Checks the command table against the protobuf schema by reflection, so that a command added in
 * only one of the two places fails. The first test goes from the CommandID enum to the rows, the
 * second from the rows to their answer messages, and the third applies answers to a player.
 */
#include "protocol/Commands.hpp"

#include <gtest/gtest.h>

namespace protocol {
namespace {

using google::protobuf::Descriptor;

TEST(Commands, EveryNumberIsInTheTable) {
  const google::protobuf::EnumDescriptor& numbers = *CommandID_descriptor();
  for (int i = 0; i < numbers.value_count(); ++i) {
    const google::protobuf::EnumValueDescriptor& number = *numbers.value(i);
    const Command* command = FindCommand(number.number());
    // This enumerator isn't a command, so it must have no row.
    if (number.number() == EStartCommandID) {
      EXPECT_EQ(command, nullptr);
      continue;
    }
    if (!command) {
      ADD_FAILURE() << number.name().substr(1) << " has no row in protocol/Commands.cpp";
      continue;
    }
    // The side of the row that matched decides which prototype to compare. Where it is null, only
    // the row's existence is checked.
    const auto* type = command->request == number.number() ? command->requestType : command->answerType;
    if (type) {
      EXPECT_EQ("E" + type->GetDescriptor()->name(), number.name());
    }
  }
  EXPECT_EQ(FindCommand(2), nullptr);
  EXPECT_EQ(CommandName(2201), "ESyncVehicleData_Server2Client");
  EXPECT_EQ(CommandName(2), "2");
}

TEST(Commands, ResponsesFollowTheirRequestsAndStartWithTheResult) {
  for (const Command& command : Commands()) {
    if (!command.answerType) continue;
    const Descriptor& type = *command.answerType->GetDescriptor();
    if (command.request) {
      EXPECT_EQ(command.answer, command.request + 1) << "E" << type.name() << " must follow its request's number";
    }
    for (const auto& [number, name] : {std::pair(1, "CommandResult"), std::pair(2, "ErrorMessage")}) {
      const auto* field = type.FindFieldByNumber(number);
      EXPECT_TRUE(field && field->name() == name) << type.name() << " lacks " << name << " = " << number;
    }
    // Repeated Latest... fields don't count, because a row's record is copied as one single
    // message.
    bool hasSubRecord = false;
    for (int i = 0; i < type.field_count(); ++i)
      hasSubRecord |=
          type.field(i)->name().starts_with("Latest") && type.field(i)->message_type() && !type.field(i)->is_repeated();
    EXPECT_EQ(hasSubRecord, command.record != 0)
        << type.name() << ": a record Latest... and a PlayerData field in its row in protocol/Commands.cpp go together";
  }
}

TEST(Commands, ResponsesReplaceTheirRecord) {
  records::PlayerData player;
  player.mutable_checkindata()->set_totalcheckindays(4);
  player.mutable_basicdata()->set_cash(100);

  CheckIn_Server2Client checkIn;
  // This row has evenOnFailure, so the result left unset doesn't matter, and only the missing
  // record stops the copy.
  const Command& checkInRow = *FindCommand(ECheckIn_Server2Client);
  ReplaceRecord(checkInRow, checkIn, player);
  EXPECT_EQ(player.checkindata().totalcheckindays(), 4) << "an answer without a record changes nothing";
  // The error doesn't block this row. The answer leaves the total unset, so it drops from 4 to 0.
  checkIn.set_commandresult(records::Error);
  checkIn.mutable_latestcheckindata()->set_continuouscheckindays(1);
  ReplaceRecord(checkInRow, checkIn, player);
  EXPECT_EQ(player.checkindata().continuouscheckindays(), 1);
  EXPECT_EQ(player.checkindata().totalcheckindays(), 0) << "records are replaced, not merged";

  SyncProperty_Server2Client balances;
  // This row lacks evenOnFailure, so the cash of 1 is ignored and 100 stays.
  balances.set_commandresult(records::CashNoEnough);
  balances.mutable_latestbasicdata()->set_cash(1);
  ReplaceRecord(*FindCommand(ESyncProperty_Server2Client), balances, player);
  EXPECT_EQ(player.basicdata().cash(), 100);
}

}  // namespace
}  // namespace protocol
