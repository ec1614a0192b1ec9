#include "engine/core/Text.hpp"
#include "protocol/AccountNames.hpp"
#include "server/Accounts.hpp"
#include "server/Commands.hpp"
#include "server/Daily.hpp"
#include "server/Password.hpp"
#include "server/Players.hpp"
#include "server/TextUtils.hpp"
#include "server/WaitUntil.hpp"
#include "tables/Values.hpp"

// Authentication, entering and leaving the game, and account deletion.
namespace server {
namespace {

using protocol::kGuestSuffix;
using protocol::kSocialSuffix;

constexpr const char* kVersion = "1.0";
constexpr size_t kMaxDeviceFieldBytes = 64;
constexpr size_t kMaxLoginNameBytes = 256;  // far more than any device ID needs
constexpr size_t kMaxFailedLoginEntries = 10'000;
constexpr int kBaseBackoffMs = 250;
constexpr int kMaxBackoffMs = 5000;
constexpr int kMaxBackoffDoublings = 5;
constexpr int kMaxTurnWaitMs = 4000;  // with the backoff, less than the ten seconds for which a client waits
constexpr size_t kMaxWaitingTries = 100;
constexpr std::chrono::milliseconds kClockPollInterval{20};
constexpr size_t kNickNameDigits = 4;

bool MustUpdate(const Game& game, const records::PlatformData& platform) {
  const std::string& minimum =
      platform.platformname() == "iOS" ? game.settings.minIosVersion : game.settings.minAndroidVersion;
  return tables::ParseVersion(platform.bundleversion()) < tables::ParseVersion(minimum);  // nullopt compares lowest
}

/// Each login type has its own namespace of account names, so that it can't reach another type's accounts.
bool IsValidName(records::LoginType kind, const std::string& name) {
  if (name.size() > kMaxLoginNameBytes) return false;
  const bool isGuest = name.ends_with(kGuestSuffix) && name.size() > kGuestSuffix.size();
  const bool isSocial = name.ends_with(kSocialSuffix) && name.size() > kSocialSuffix.size();
  if (kind == records::Guest) return isGuest;
  if (kind == records::Facebook) return isSocial;
  return !isGuest && !isSocial && (kind == records::Account || kind == records::NeverLogin);
}

std::string DeviceOf(const records::PlatformData& platform) {
  return SanitizeText(platform.deviceid(), kMaxDeviceFieldBytes);
}

/// The form in which a player's record keeps a device. Its ID is a guest's password, so the record doesn't reveal it.
std::string HashDevice(const Game& game, const std::string& device, int64_t user) {
  return game.store.Hash(device + " of " + std::to_string(user));
}

/// Whether the account's owner has played on this device. Nobody else knows its ID.
bool IsKnownDevice(Game& game, int64_t user, const std::string& device) {
  const std::optional<StoredPlayer> player = game.store.FindPlayer(user);
  if (!player || device.empty()) return false;
  const auto& known = player->knowndevices();
  return std::find(known.begin(), known.end(), HashDevice(game, device, user)) != known.end();
}

void RememberDevice(CommandContext& context, const std::string& device) {
  constexpr int kMaxKnownDevices = 4;
  auto& known = *context.Stored().mutable_knowndevices();
  const std::string hash = HashDevice(context.game, device, context.user);
  if (device.empty() || std::find(known.begin(), known.end(), hash) != known.end()) return;
  if (known.size() == kMaxKnownDevices) known.DeleteSubrange(0, 1);
  *known.Add() = hash;
}

/// Whose turns a password check takes. They are counted by address, so that a stranger elsewhere can't lock out the
/// account's owner. Where both come from one address, the owner's devices still have their own count.
std::string GuesserOf(Game& game, const Session& session, const std::optional<Account>& account,
                      const protocol::Login_Client2Server& request) {
  const std::string device = DeviceOf(request.platformdata());
  const bool isOwners = account && IsKnownDevice(game, account->user, device);
  return (isOwners ? device : session.Network()) + " " + engine::ToLower(request.account());
}

/// Waits until the guesser may have a password checked. Without a limit, guessing over many connections would evade the
/// backoff. The owner's new device may have to share its turns with a stranger, so they go first to connections without
/// a wrong guess. Among these a lot decides, or a stranger who always comes a moment earlier would get every turn.
/// Throws ServerBusy if none comes in time.
asio::awaitable<void> TakeTurn(Game& game, Session& session, std::string guesser) {
  const auto waiting = [&]() -> std::set<WaitingTry>& { return game.waitingTries[guesser]; };
  const WaitingTry own(session.strikes, game.random.Next(), &session);
  waiting().insert(own);
  if (waiting().size() > kMaxWaitingTries) waiting().erase(std::prev(waiting().end()));
  bool hasTurn = false;
  const int64_t end = game.clock.SteadyMilliseconds() + kMaxTurnWaitMs;
  co_await WaitUntil(game, kClockPollInterval, [&] {
    const bool isCrowdedOut = !waiting().contains(own);
    if (isCrowdedOut || session.HasHungUp()) return true;
    hasTurn = *waiting().begin() == own && game.passwordLimit.TryTake(guesser, game.clock.SteadyMilliseconds());
    return hasTurn || game.clock.SteadyMilliseconds() >= end;
  });
  waiting().erase(own);
  if (waiting().empty()) game.waitingTries.erase(guesser);
  if (!hasTurn) throw ServerBusy();
}

/// Rejects with the same text for every cause, after an exponential backoff that slows down password guessing.
asio::awaitable<Outcome> RejectLogin(Game& game, const std::string& name) {
  if (game.failedLogins.size() >= kMaxFailedLoginEntries) game.failedLogins.clear();
  const int tries = ++game.failedLogins[engine::ToLower(name.substr(0, kMaxLoginNameBytes))];
  const int backoff = std::min(kMaxBackoffMs, kBaseBackoffMs << std::min(tries, kMaxBackoffDoublings));
  const int64_t end = game.clock.SteadyMilliseconds() + backoff;
  co_await WaitUntil(game, kClockPollInterval, [&] { return game.clock.SteadyMilliseconds() >= end; });
  co_return Reject("Wrong account name or password.");
}

/// Verifies the token with the social network; the client's own claim isn't trusted.
asio::awaitable<Outcome> CheckSocialUser(Game& game, const Session& session, const std::string& name,
                                         const std::string& token) {
  if (!game.hooks.findSocialUser) co_return Reject("This server doesn't know the social network.");
  const auto verify = [find = game.hooks.findSocialUser, token] { return find(token); };
  const std::optional<std::string> id = co_await game.socialPool.Run(session.Network(), verify);
  const bool matches = id && !id->empty() && *id + std::string(kSocialSuffix) == name;
  if (!matches) co_return Reject("The social network doesn't confirm this login.");
  co_return Outcome();
}

}  // namespace

records::ServerInfo ServerInfoOf(const Game& game) {
  records::ServerInfo info;
  info.set_serverversion(kVersion);
  info.set_serverip(game.settings.address);
  info.set_serverport(game.port);
  info.set_minloginandroidversion(game.settings.minAndroidVersion);
  info.set_minloginiosversion(game.settings.minIosVersion);
  return info;
}

int64_t CreatePlayer(Game& game, Account account, const std::string& nickName) {
  Transaction transaction = game.store.Begin();
  const int64_t user = game.store.AddAccount(account, game.Now());
  std::string name(TakeCodePoints(SanitizeText(nickName, kMaxNickNameBytes), kMaxNickNameLength));
  if (name.empty()) {
    const std::string number = std::to_string(user);
    name = "Player" + std::string(number.size() < kNickNameDigits ? kNickNameDigits - number.size() : 0, '0') + number;
  }
  game.store.PutPlayer(user, NewPlayer(game, user, name).SerializeAsString());
  game.store.DeleteRegistration(account.name);
  transaction.Commit();
  return user;
}

/// Guests and users of the social network get their account with the first login.
static asio::awaitable<Account> CreateAccount(Game& game, const Session& session,
                                              const protocol::Login_Client2Server& request) {
  const std::string& name = request.account();
  const auto hash = [password = request.passwordmd5()] { return HashPassword(password); };
  const std::string password = co_await game.hashPool.Run(session.Network(), hash);
  std::optional<Account> account = game.store.FindAccount(name);  // a concurrent login may have created it meanwhile
  if (account) co_return *account;
  account = Account{0, name, request.logintype(), password};
  const bool isSocial = request.logintype() == records::Facebook;
  account->user = CreatePlayer(game, *account, isSocial ? request.platformdata().facebooknickname() : "");
  if (!isSocial) game.passwordCache.Insert(account->user, request.passwordmd5());
  co_return *account;
}

/// An unknown account takes as long as a wrong password.
static asio::awaitable<Outcome> CheckPassword(Game& game, Session& session, const std::optional<Account>& account,
                                              const protocol::Login_Client2Server& request) {
  if (account && game.passwordCache.Contains(account->user, request.passwordmd5())) co_return Outcome();
  const std::string guesser = GuesserOf(game, session, account, request);
  co_await TakeTurn(game, session, guesser);
  // The job consults the cache again: a client that timed out in the queue retries behind its own first attempt.
  const auto check = [&cache = game.passwordCache, password = request.passwordmd5(),
                      stored = account.value_or(Account())] {
    return cache.Verify(stored.user, password, stored.password);
  };
  const bool matches = co_await game.hashPool.Run(session.Network(), check);
  if (matches) co_return Outcome();
  Outcome rejection = co_await RejectLogin(game, request.account());
  co_return rejection;
}

asio::awaitable<Outcome> Login(Game& game, Session& session, const protocol::Login_Client2Server& request,
                               protocol::Login_Server2Client& response) {
  response.set_logintype(request.logintype());
  response.set_servertimestamp(game.Now());
  *response.mutable_serverinfo() = ServerInfoOf(game);
  const std::string& name = request.account();
  if (game.maintenanceStart && game.Now() >= game.maintenanceStart)
    co_return Reject("The server is under maintenance. Please come back later.");
  if (MustUpdate(game, request.platformdata())) co_return Reject("Please update the game.", records::NeedUpdatePackage);
  if (!IsValidName(request.logintype(), name)) {
    Outcome rejection = co_await RejectLogin(game, name);
    co_return rejection;
  }
  const bool isSocial = request.logintype() == records::Facebook;
  if (isSocial) {
    Outcome verified = co_await CheckSocialUser(game, session, name, request.platformdata().facebookaccesstoken());
    if (verified.Failed()) co_return verified;
  }

  const bool isRegistered = !isSocial && request.logintype() != records::Guest;
  std::optional<Account> account = isRegistered ? game.store.FindRegisteredAccount(name) : game.store.FindAccount(name);
  if (!account && !isRegistered) {
    if (!isSocial && !IsMd5Hex(request.passwordmd5())) co_return Reject("This isn't a login.");
    if (!isSocial && !game.guestLimit.TryTake(session.Network(), game.clock.SteadyMilliseconds()))
      co_return Reject("Many new players have just come from your network. Please try again in a few minutes.");
    Account created = co_await CreateAccount(game, session, request);
    account = std::move(created);
  }
  if (!isSocial) {
    Outcome checked = co_await CheckPassword(game, session, account, request);
    if (checked.Failed()) co_return checked;
  }
  game.failedLogins.erase(engine::ToLower(name));
  if (!game.store.FindPlayer(account->user))
    co_return Reject("Your saved game is damaged. It is kept as it is: please contact us.");
  session.state = Session::LoggedIn;
  session.user = account->user;
  session.device = DeviceOf(request.platformdata());
  response.set_userid(account->user);

  const auto other = game.activeSessions.find(account->user);
  if (other != game.activeSessions.end() && session.device != other->second->device)
    co_return Reject("This account is in the game on another device.", records::AccountLoginInAtOtherDevice);
  co_return Outcome();
}

/// The device information to store: truncated, and without credentials.
static records::PlatformData SanitizePlatformData(const records::PlatformData& platform, const Account& account) {
  records::PlatformData sanitized = platform;
  sanitized.clear_facebookaccesstoken();
  sanitized.clear_deviceid();        // a guest's password
  sanitized.DiscardUnknownFields();  // they could be of any length
  const google::protobuf::Descriptor& type = *sanitized.GetDescriptor();
  for (int i = 0; i < type.field_count(); ++i)
    if (type.field(i)->cpp_type() == google::protobuf::FieldDescriptor::CPPTYPE_STRING)
      sanitized.GetReflection()->SetString(
          &sanitized, type.field(i),
          SanitizeText(sanitized.GetReflection()->GetString(sanitized, type.field(i)), kMaxDeviceFieldBytes));
  const bool isSocial = account.kind == records::Facebook;
  sanitized.set_facebookuserid(isSocial ? account.name.substr(0, account.name.size() - kSocialSuffix.size()) : "");
  sanitized.set_id(account.user);
  return sanitized;
}

asio::awaitable<Outcome> EnterGame(Game& game, Session& session, const protocol::EnterGame_Client2Server& request,
                                   protocol::EnterGame_Server2Client& response) {
  response.set_servertimestamp(game.Now());
  *response.mutable_serverinfo() = ServerInfoOf(game);
  const std::optional<Account> account = game.store.FindAccount(session.user);
  if (!account || request.userid() != static_cast<uint64_t>(session.user)) co_return Reject("Please log in first.");
  response.set_userid(session.user);
  response.set_logintype(static_cast<records::LoginType>(account->kind));
  // Also for the same device: after a reconnect nobody reads this, but a second running game would log in again and
  // throw the first one out in turn, without end.
  const auto other = game.activeSessions.find(session.user);
  if (other != game.activeSessions.end()) KickOut(game, *other->second, records::MultiLogin);

  CommandContext context(game, session.user);
  StartDay(context);
  AssignCheckInGroups(context);
  EraseRequestsOfDeletedAccounts(game, context.Player());
  records::PlayerInfoData& info = *context.Player().mutable_playerinfodata();
  info.set_totalgameplaytime(info.totalgameplaytime() + context.Stored().uncountedplaytime());
  context.Stored().set_uncountedplaytime(0);
  *context.Player().mutable_platformdata() = SanitizePlatformData(request.platformdata(), *account);
  if (account->kind == records::Account) RememberDevice(context, session.device);
  context.AddWrite([&](Store& store) { store.RecordLogin(session.user, game.Now()); });
  context.Save();

  session.state = Session::InGame;
  session.enteredAt = game.SteadySeconds();
  session.playTimeSavedAt = session.enteredAt;
  session.day = context.Stored().day();
  session.isRacing = false;
  game.activeSessions[session.user] = &session;
  records::PlayerData& view = *response.mutable_playerdata();
  view = ClientViewOf(game, context.Player());
  AddOfflineChats(context.Player().friendsdata().offlinechatinfomap(), view);
  for (const auto& chats : view.friendsdata().offlinechatinfomap().infomap())
    session.sentChats.insert(session.sentChats.end(), chats.value().infolist_size(), {chats.key(), session.enteredAt});
  NotifyFriends(game, session.user, context.Player().friendsdata());
  co_return Outcome();
}

void LeaveGame(Game& game, Session& session) try {
  if (session.state != Session::InGame) return;
  session.state = Session::Connected;
  game.activeSessions.erase(session.user);
  CommandContext context(game, session.user);
  context.Stored().set_uncountedplaytime(game.SteadySeconds() - session.enteredAt);
  context.AddWrite([&](Store& store) { store.RecordLogout(context.user, context.now); });
  NotifyFriends(game, context.user, context.Player().friendsdata());
  context.Save();
} catch (const DatabaseError& error) {  // loses at most a minute of play time
  engine::LogError(error.what());
}

void KickOut(Game& game, Session& session, records::KickoutReason reason) {
  protocol::KickOut_Server2Client push;
  push.set_userid(session.user);
  push.set_kickoutreason(reason);
  session.Send(protocol::EKickOut_Server2Client, push);
  session.CloseWhenSent();
  LeaveGame(game, session);
}

SERVER_COMMAND(DeleteAccount) {
  const std::optional<Account> account = context.game.store.FindAccount(context.user);
  const std::string name = context.game.store.StoredNameOf(request.account());
  if (!account || (!name.empty() && engine::ToLower(name) != engine::ToLower(account->name)))
    return Reject("You can only delete your own account.");
  RemoveAllFriends(context);
  context.AddWrite([&context](Store& store) { store.DeleteAccount(context.user, context.now); });
  context.afterResponse = [&game = context.game, &session = *context.session] {
    game.activeSessions.erase(session.user);  // skips LeaveGame's save: the record is gone
    session.state = Session::Connected;
    KickOut(game, session, records::UserDeleteSelf);
  };
  return {};
}

SERVER_COMMAND(Logout) {
  response.set_userid(context.user);
  context.afterResponse = [&game = context.game, &session = *context.session] {
    session.CloseWhenSent();
    LeaveGame(game, session);
  };
  return {};
}

}  // namespace server
