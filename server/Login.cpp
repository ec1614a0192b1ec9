#include "protocol/AccountNames.hpp"
#include "server/Accounts.hpp"
#include "server/Commands.hpp"
#include "server/Daily.hpp"
#include "server/Password.hpp"
#include "server/Players.hpp"
#include "server/Texts.hpp"
#include "tables/Values.hpp"

namespace server {
namespace {

using protocol::kGuestSuffix;
using protocol::kSocialSuffix;

constexpr const char* kVersion = "1.0";
constexpr size_t kLongestFact = 64;        // of a device
constexpr size_t kLongestLoginName = 256;  // far more than any device's ID needs
constexpr size_t kMostNamesWithWrongPasswords = 10'000;

bool MustUpdate(const Game& game, const records::PlatformData& platform) {
  const std::string& oldest =
      platform.platformname() == "iOS" ? game.settings.minIosVersion : game.settings.minAndroidVersion;
  return tables::ParseVersion(platform.bundleversion()) < tables::ParseVersion(oldest);  // none is the lowest
}

/// Each way of logging in has names of its own, so that none opens the door to another one's accounts.
bool NameFits(records::LoginType kind, const std::string& name) {
  if (name.size() > kLongestLoginName) return false;
  const bool isGuest = name.ends_with(kGuestSuffix) && name.size() > kGuestSuffix.size();
  const bool isSocial = name.ends_with(kSocialSuffix) && name.size() > kSocialSuffix.size();
  if (kind == records::Guest) return isGuest;
  if (kind == records::Facebook) return isSocial;
  return !isGuest && !isSocial && (kind == records::Account || kind == records::NeverLogin);
}

asio::awaitable<void> WaitUntil(const Game& game, int64_t milliseconds) {
  const auto executor = co_await asio::this_coro::executor;
  asio::steady_timer timer(executor);
  while (game.clock.UtcMilliseconds() < milliseconds && !game.isClosing) {
    timer.expires_after(std::chrono::milliseconds(20));
    co_await timer.async_wait(asio::use_awaitable);
  }
}

/// One text for all reasons, and later with each try: guessing must not pay.
asio::awaitable<Outcome> RefuseLogin(Game& game, const std::string& name) {
  if (game.wrongPasswords.size() >= kMostNamesWithWrongPasswords) game.wrongPasswords.clear();
  const int tries = ++game.wrongPasswords[name.substr(0, kLongestLoginName)];
  co_await WaitUntil(game, game.clock.UtcMilliseconds() + std::min(5000, 250 << std::min(tries, 5)));
  co_return Refuse("Wrong account name or password.");
}

/// Asks the social network who holds the token; what the client says about itself proves nothing.
asio::awaitable<Outcome> CheckSocialUser(Game& game, const std::string& name, const std::string& token) {
  if (!game.hooks.findSocialUser) co_return Refuse("This server doesn't know the social network.");
  const auto ask = [find = game.hooks.findSocialUser, token] { return find(token); };
  const std::optional<std::string> id = co_await Aside(game, ask);
  const bool fits = id && !id->empty() && *id + std::string(kSocialSuffix) == name;
  if (!fits) co_return Refuse("The social network doesn't confirm this login.");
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
  std::string name = Cut(nickName, kLongestName);
  if (name.empty()) {
    const std::string number = std::to_string(user);
    name = "Player" + std::string(number.size() < 4 ? 4 - number.size() : 0, '0') + number;
  }
  game.store.PutPlayer(user, NewPlayer(game, user, name).SerializeAsString());
  game.store.DropRegistration(account.name);
  transaction.Commit();
  return user;
}

asio::awaitable<Outcome> Login(Game& game, Session& session, const protocol::Login_Client2Server& request,
                               protocol::Login_Server2Client& answer) {
  answer.set_logintype(request.logintype());
  answer.set_servertimestamp(game.Now());
  *answer.mutable_serverinfo() = ServerInfoOf(game);
  const std::string& name = request.account();
  if (game.maintenanceStart && game.Now() >= game.maintenanceStart)
    co_return Refuse("The server is under maintenance. Please come back later.");
  if (MustUpdate(game, request.platformdata())) co_return Refuse("Please update the game.", records::NeedUpdatePackage);
  if (!NameFits(request.logintype(), name)) {
    Outcome refused = co_await RefuseLogin(game, name);
    co_return refused;
  }
  const bool isSocial = request.logintype() == records::Facebook;
  if (isSocial) {
    Outcome known = co_await CheckSocialUser(game, name, request.platformdata().facebookaccesstoken());
    if (known.Failed()) co_return known;
  }

  std::optional<Account> account = game.store.FindAccount(name);
  if (!account && (isSocial || request.logintype() == records::Guest)) {
    const auto hash = [password = request.passwordmd5()] { return HashPassword(password); };
    const std::string password = co_await Aside(game, hash);
    account = game.store.FindAccount(name);  // the same device may have asked twice
    if (!account) {
      account = Account{0, name, request.logintype(), password};
      account->user = CreatePlayer(game, *account, isSocial ? request.platformdata().facebooknickname() : "");
      if (!isSocial) game.knownPasswords.Remember(account->user, request.passwordmd5());
    }
  }
  if (!isSocial && !(account && game.knownPasswords.Knows(account->user, request.passwordmd5()))) {
    const auto check = [password = request.passwordmd5(), hash = account ? account->password : std::string()] {
      return CheckPassword(password, hash);
    };
    const bool fits = co_await Aside(game, check);
    if (!fits) {
      Outcome refused = co_await RefuseLogin(game, name);
      co_return refused;
    }
  }
  game.wrongPasswords.erase(name);
  if (!game.store.FindPlayer(account->user))  // said here, because the game doesn't show why nobody may enter
    co_return Refuse("Your saved game is damaged. It is kept as it is: please contact us.");
  if (!isSocial) game.knownPasswords.Remember(account->user, request.passwordmd5());
  session.state = Session::LoggedIn;
  session.user = account->user;
  session.device = Cut(request.platformdata().deviceid(), kLongestFact);
  answer.set_userid(account->user);

  const auto other = game.playing.find(account->user);
  if (other != game.playing.end() && session.device != other->second->device)
    co_return Refuse("This account is in the game on another device.", records::AccountLoginInAtOtherDevice);
  co_return Outcome();
}

/// What the device says about itself, without its token.
static records::PlatformData KeptOf(const records::PlatformData& platform, const Account& account) {
  records::PlatformData kept = platform;
  kept.clear_facebookaccesstoken();
  kept.DiscardUnknownFields();  // they could be of any length
  const google::protobuf::Descriptor& type = *kept.GetDescriptor();
  for (int i = 0; i < type.field_count(); ++i)
    if (type.field(i)->cpp_type() == google::protobuf::FieldDescriptor::CPPTYPE_STRING)
      kept.GetReflection()->SetString(&kept, type.field(i),
                                      Cut(kept.GetReflection()->GetString(kept, type.field(i)), kLongestFact));
  const bool isSocial = account.kind == records::Facebook;
  kept.set_facebookuserid(isSocial ? account.name.substr(0, account.name.size() - kSocialSuffix.size()) : "");
  kept.set_id(account.user);
  return kept;
}

asio::awaitable<Outcome> EnterGame(Game& game, Session& session, const protocol::EnterGame_Client2Server& request,
                                   protocol::EnterGame_Server2Client& answer) {
  answer.set_servertimestamp(game.Now());
  *answer.mutable_serverinfo() = ServerInfoOf(game);
  const std::optional<Account> account = game.store.FindAccount(session.user);
  if (!account || request.userid() != static_cast<uint64_t>(session.user)) co_return Refuse("Please log in first.");
  answer.set_userid(session.user);
  answer.set_logintype(static_cast<records::LoginType>(account->kind));
  const auto other = game.playing.find(session.user);
  if (other != game.playing.end()) {
    Session& old = *other->second;
    if (session.device == old.device) {  // the device has lost that connection and comes back
      old.Close();
      LeaveGame(game, old);
    } else {
      KickOut(game, old, records::MultiLogin);
    }
  }

  Turn turn(game, session.user);
  StartDay(turn);
  AssignCheckInGroups(turn);
  records::PlayerInfoData& info = *turn.Player().mutable_playerinfodata();
  info.set_totalgameplaytime(info.totalgameplaytime() + turn.Stored().uncountedplaytime());
  turn.Stored().set_uncountedplaytime(0);
  *turn.Player().mutable_platformdata() = KeptOf(request.platformdata(), *account);
  turn.Write([&](Store& store) { store.NoteLogin(session.user, session.device, game.Now()); });
  turn.Save();

  session.state = Session::InGame;
  session.enteredAt = session.playTimeSavedAt = turn.now;
  session.day = turn.Stored().day();
  session.isRacing = false;
  game.playing[session.user] = &session;
  records::PlayerData& seen = *answer.mutable_playerdata();
  seen = ForThePlayer(game, turn.Player());
  const records::ChatInfoMap& chats = turn.Player().friendsdata().offlinechatinfomap();
  if (!chats.infomap().empty())
    session.chatsLeft = std::make_unique<records::ChatInfoMap>(AddOfflineChats(chats, seen));
  TellFriends(game, session.user, turn.Player().friendsdata());
  co_return Outcome();
}

void LeaveGame(Game& game, Session& session) try {
  if (session.state != Session::InGame) return;
  session.state = Session::Connected;
  game.playing.erase(session.user);
  Turn turn(game, session.user);
  turn.Stored().set_uncountedplaytime(std::max<int64_t>(0, turn.now - session.enteredAt));
  turn.Write([&](Store& store) { store.NoteLogout(turn.user, turn.now); });
  TellFriends(game, turn.user, turn.Player().friendsdata());
  turn.Save();
} catch (const DatabaseError& error) {  // costs a minute of play time at most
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
  const std::optional<Account> account = turn.game.store.FindAccount(turn.user);
  if (!account || (!request.account().empty() && request.account() != account->name))
    return Refuse("You can only delete your own account.");
  LeaveFriends(turn);
  turn.Write([&turn](Store& store) { store.DeleteAccount(turn.user, turn.now); });
  turn.afterAnswer = [&game = turn.game, &session = *turn.session] {
    game.playing.erase(session.user);  // nothing is left that leaving the game could save
    session.state = Session::Connected;
    KickOut(game, session, records::UserDeleteSelf);
  };
  return {};
}

SERVER_COMMAND(Logout) {
  answer.set_userid(turn.user);
  turn.afterAnswer = [&game = turn.game, &session = *turn.session] {
    session.CloseWhenSent();
    LeaveGame(game, session);
  };
  return {};
}

}  // namespace server
