/*
 * Speaks the protocol over one blocking socket and replays what the server sends into a copy of
 * the player's record. Ask sends a request and pulls frames through Receive, which applies each to
 * the record, until the matching answer arrives; the others are kept as pushes. Errors in
 * connecting, sending or reading set a closed flag instead of throwing, while an unknown or
 * damaged frame throws. Login must come before EnterGame, which sends the user ID that Login
 * received.
 */
#include "server/testing/TestClient.hpp"

#include <poll.h>

#include "engine/crypto/Crypto.hpp"
#include "protocol/AccountNames.hpp"
#include "records/OrderedMap.hpp"
#include "records/Parse.hpp"

namespace server {

using google::protobuf::Message;

std::string PasswordDigest(const std::string& password) {
  return engine::Md5(password);
}

TestClient::TestClient(int port, std::string deviceID, int host)
    : address_(asio::ip::address_v4::loopback().to_uint() + host) {
  platform.set_deviceid(std::move(deviceID));
  platform.set_platformname("Android");
  platform.set_bundleversion("1.0.0");
  Connect(port);
}

void TestClient::Connect(int port) {
  asio::error_code error;
  // All state of the old connection goes: half a frame left in the reader would garble the first
  // frame of the new one, and sequence numbers start over, so the first request gets 1.
  socket_ = asio::ip::tcp::socket(io_);
  reader_ = {};
  sequence_ = 0;
  socket_.open(asio::ip::tcp::v4(), error);
  // Binding picks the source address that the server sees, which lets one machine pass for many
  // clients. Port 0 leaves the choice of a local port to the system.
  if (!error) socket_.bind({address_, 0}, error);
  if (!error) socket_.connect({asio::ip::address_v4::loopback(), static_cast<uint16_t>(port)}, error);
  isClosed_ = static_cast<bool>(error);
  // Sends small requests at once instead of holding them back to fill packets. The result is
  // ignored, since the closed flag was settled above.
  socket_.set_option(asio::ip::tcp::no_delay(true), error);
}

void TestClient::CountFrame() {
  // With 2, sending a request leaves 1 and the next frame received closes the connection. Zero and
  // negative values don't count down.
  if (framesUntilDisconnect > 0 && --framesUntilDisconnect == 0) Close();
}

void TestClient::Send(std::string_view bytes) {
  if (isClosed_) return;
  asio::error_code error;
  asio::write(socket_, asio::buffer(bytes), error);
  if (error) isClosed_ = true;
}

// Finds the command number by message type, so callers needn't name it. Passing a message that is
// no request is a mistake in the test, hence the logic error.
static const protocol::Command& CommandFor(const Message& request) {
  for (const protocol::Command& command : protocol::Commands())
    if (command.requestType && command.requestType->GetDescriptor() == request.GetDescriptor()) return command;
  throw std::logic_error(request.GetTypeName() + " is no request");
}

void TestClient::Send(const Message& request) {
  // The increment comes first, so that afterwards the member still holds the number of the latest
  // request, which Ask compares with the answer's.
  Send(protocol::WriteFrame(CommandFor(request).request, ++sequence_, request.SerializeAsString()));
  CountFrame();
}

bool TestClient::Receive(int milliseconds) {
  // The reader is asked before the socket, because one read can bring several frames, and waiting
  // for more data would stall while a complete one is at hand. The time limit applies to each
  // wait, not to the whole call.
  while (!reader_.Next(frame)) {
    if (isClosed_) return false;
    pollfd event{socket_.native_handle(), POLLIN, 0};
    if (poll(&event, 1, milliseconds) <= 0) return false;
    char buffer[65536];
    asio::error_code error;
    const size_t count = socket_.read_some(asio::buffer(buffer), error);
    isClosed_ = static_cast<bool>(error);
    reader_.Add({buffer, count});
  }
  Apply(frame);
  // Counted after applying, so the frame that triggers the disconnect still reaches the record and
  // the caller gets true for it.
  CountFrame();
  return true;
}

bool TestClient::WaitFor(int command) {
  while (Receive())
    if (frame.command == command) return true;
  return false;
}

/// The cloud-save response carries one entry instead of a whole sub-record.
static void ApplyCloudSave(const protocol::CloudSave_Server2Client& saved, records::CloudSaveInfoMap& values) {
  if (saved.commandresult() != records::Success) return;
  const std::string& key = saved.key();
  // Each value type has a map of its own. A key saved first as Int and then as String therefore
  // ends up in both maps here.
  if (saved.valuetype() == records::Bool) records::EntryOf(*values.mutable_mapbool(), key).set_value(saved.valuebool());
  if (saved.valuetype() == records::Int) records::EntryOf(*values.mutable_mapint(), key).set_value(saved.valueint());
  if (saved.valuetype() == records::Long) records::EntryOf(*values.mutable_maplong(), key).set_value(saved.valuelong());
  if (saved.valuetype() == records::Float)
    records::EntryOf(*values.mutable_mapfloat(), key).set_value(saved.valuefloat());
  if (saved.valuetype() == records::String)
    records::EntryOf(*values.mutable_mapstring(), key).set_value(saved.valuestring());
}

void TestClient::Apply(const protocol::Frame& received) {
  const protocol::Command* command = protocol::FindCommand(received.command);
  if (!command) throw std::runtime_error("the server sent an unknown command");
  if (!command->answerType) return;
  const std::unique_ptr<Message> message(command->answerType->New());
  if (!records::Parse(received.body, *message)) throw std::runtime_error("the server sent a damaged message");
  // The general rule of the command table comes first; the cases below add what arrives as a whole
  // record, a single friend's state or a single entry.
  protocol::ReplaceRecord(*command, *message, player);
  if (const auto* whole = dynamic_cast<const protocol::FetchPlayerData_Server2Client*>(message.get()))
    player = whole->playerdata();
  // The map is a list of key and value pairs, so it takes a search. A state of someone who isn't
  // in the list changes nothing.
  if (const auto* state = dynamic_cast<const protocol::SyncGameState_Server2Client*>(message.get()))
    for (auto& friendInfo : *player.mutable_friendsdata()->mutable_friendmap()->mutable_infomap())
      if (friendInfo.key() == state->userid()) friendInfo.mutable_value()->set_gamestate(state->gamestate());
  if (const auto* saved = dynamic_cast<const protocol::CloudSave_Server2Client*>(message.get()))
    ApplyCloudSave(*saved, *player.mutable_cloudsavedata()->mutable_infomap());
}

void TestClient::Ask(const Message& request, Message& response) {
  pushes.clear();
  Send(request);
  const int wanted = CommandFor(request).answer;
  while (Receive()) {
    // The command alone wouldn't do: a late answer to an earlier request of the same type has a
    // lower sequence number and is kept among the pushes.
    if (frame.command == wanted && frame.sequence == sequence_) {
      records::Parse(frame.body, response);
      return;
    }
    pushes.push_back(frame);
  }
  // Reflection sets the result without knowing the response type. This needs field number 1 of
  // every response to be its result enum.
  response.GetReflection()->SetEnumValue(&response, response.GetDescriptor()->FindFieldByNumber(1), records::GMFailed);
}

records::CommandResult TestClient::Register(const std::string& account, const std::string& password) {
  protocol::Register_Client2Server request;
  request.set_registertype(records::Account);
  request.set_account(account);
  request.set_passwordmd5(PasswordDigest(password));
  return Ask<protocol::Register_Server2Client>(request).commandresult();
}

records::CommandResult TestClient::Confirm(const std::string& account, const std::string& password,
                                           const std::string& checkCode) {
  protocol::ConfirmRegister_Client2Server request;
  request.set_registertype(records::Account);
  request.set_account(account);
  request.set_passwordmd5(PasswordDigest(password));
  request.set_checkcode(checkCode);
  return Ask<protocol::ConfirmRegister_Server2Client>(request).commandresult();
}

records::CommandResult TestClient::Login(records::LoginType kind, const std::string& account,
                                         const std::string& password) {
  protocol::Login_Client2Server request;
  request.set_logintype(kind);
  request.set_account(account);
  request.set_passwordmd5(PasswordDigest(password));
  *request.mutable_platformdata() = platform;
  const auto response = Ask<protocol::Login_Server2Client>(request);
  user_ = response.userid();
  return response.commandresult();
}

records::CommandResult TestClient::LoginAsGuest() {
  // Account and password both derive from the device ID, so a client with the same ID logs in with
  // the same credentials again.
  return Login(records::Guest, platform.deviceid() + std::string(protocol::kGuestSuffix), platform.deviceid());
}

records::CommandResult TestClient::EnterGame() {
  protocol::EnterGame_Client2Server request;
  // The login type is Account here even after a guest login; the user ID tells who enters.
  request.set_logintype(records::Account);
  request.set_userid(user_);
  *request.mutable_platformdata() = platform;
  const auto response = Ask<protocol::EnterGame_Server2Client>(request);
  if (response.commandresult() == records::Success) player = response.playerdata();
  return response.commandresult();
}

}  // namespace server
