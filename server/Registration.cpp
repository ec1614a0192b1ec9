#include <algorithm>
#include <cstring>

#include "protocol/AccountNames.hpp"
#include "server/Accounts.hpp"
#include "server/Password.hpp"
#include "server/Texts.hpp"

// How somebody gets an account of their own: name and password, then a check code that only the owner of the address
// can know.
namespace server {
namespace {

constexpr int64_t kCodeLives = 600;  // seconds
constexpr int64_t kCodePause = 50;   // between two codes for one name; the game offers another one after 60
constexpr int kMostTries = 5;
constexpr size_t kLongestAccount = 64;

bool IsDigest(const std::string& text) {
  return text.size() == 32 && text.find_first_not_of("0123456789abcdef") == text.npos;
}

/// A mail program gets the name as its argument, so it must neither be an option nor several addresses.
bool IsMailAddress(const std::string& name) {
  const size_t at = name.find('@');
  const auto isPlain = [](unsigned char letter) { return std::isalnum(letter) || std::strchr("@._+-", letter); };
  return at != name.npos && at > 0 && at + 1 < name.size() && name.find('@', at + 1) == name.npos &&
         std::isalnum(static_cast<unsigned char>(name[0])) && std::all_of(name.begin(), name.end(), isPlain);
}

Outcome CheckName(Game& game, const std::string& name) {
  if (name.empty() || name.size() > kLongestAccount || Cut(name, kLongestAccount) != name)
    return Refuse("An account name has 1 to 64 letters.");
  if (name.ends_with(protocol::kGuestSuffix) || name.ends_with(protocol::kSocialSuffix))
    return Refuse("This account name isn't allowed.");
  if (!game.settings.mailCommand.empty() && !IsMailAddress(name)) return Refuse("Please use your mail address.");
  if (game.store.FindAccount(name)) return Refuse("This account name is taken.");
  return {};
}

/// Sends a new code; the old one is then worth nothing. It is stored first, so that requests which come while it is on
/// its way neither send another one nor bring back tries that were used up.
asio::awaitable<Outcome> SendCode(Game& game, Registration& registration) {
  registration.code = RandomDigits(6);
  registration.codeSent = game.Now();
  registration.tries = 0;
  game.store.DropRegistrations(game.Now() - kCodeLives);
  game.store.PutRegistration(registration);
  const auto deliver = [send = game.hooks.sendCheckCode, name = registration.name, code = registration.code] {
    return send && send(name, code);
  };
  const bool isSent = co_await Aside(game, deliver);
  if (isSent) co_return Outcome();
  registration.codeSent -= kCodePause;  // the player may ask again at once
  registration.tries = kMostTries;
  game.store.PutRegistration(registration);
  co_return Refuse("The check code couldn't be sent.");
}

}  // namespace

asio::awaitable<Outcome> Register(Game& game, Session&, const protocol::Register_Client2Server& request,
                                  protocol::Register_Server2Client& answer) {
  answer.set_registertype(records::Account);
  if (request.registertype() != records::Account || !IsDigest(request.passwordmd5()))
    co_return Refuse("This isn't a registration.");
  Outcome name = CheckName(game, request.account());
  if (name.Failed()) co_return name;

  const auto hash = [password = request.passwordmd5()] { return HashPassword(password); };
  const std::string password = co_await Aside(game, hash);
  Registration registration = game.store.FindRegistration(request.account()).value_or(Registration());
  registration.name = request.account();
  registration.password = password;
  if (game.Now() - registration.codeSent < kCodePause) {
    game.store.PutRegistration(registration);  // the code is still on its way: another one would only confuse
  } else {
    Outcome sent = co_await SendCode(game, registration);
    if (sent.Failed()) co_return sent;
  }
  answer.set_servertimestamp(game.Now());
  answer.set_checkcodeexpiretimestamp(registration.codeSent + kCodeLives);
  co_return Outcome();
}

asio::awaitable<Outcome> ResendCheckCode(Game& game, Session&, const protocol::ResendCheckCode_Client2Server& request,
                                         protocol::ResendCheckCode_Server2Client& answer) {
  std::optional<Registration> registration = game.store.FindRegistration(request.account());
  if (!registration) co_return Refuse("Please register first.");
  if (game.Now() - registration->codeSent < kCodePause) co_return Refuse("A code has just been sent.");
  Outcome sent = co_await SendCode(game, *registration);
  if (sent.Failed()) co_return sent;
  answer.set_servertimestamp(game.Now());
  answer.set_checkcodeexpiretimestamp(registration->codeSent + kCodeLives);
  co_return Outcome();
}

asio::awaitable<Outcome> ConfirmRegister(Game& game, Session&, const protocol::ConfirmRegister_Client2Server& request,
                                         protocol::ConfirmRegister_Server2Client& answer) {
  answer.set_registertype(records::Account);
  answer.set_servertimestamp(game.Now());
  std::optional<Registration> registration = game.store.FindRegistration(request.account());
  if (!registration || game.Now() - registration->codeSent >= kCodeLives || registration->tries >= kMostTries)
    co_return Refuse("This check code is no longer valid. Please ask for a new one.");
  ++registration->tries;
  game.store.PutRegistration(*registration);
  if (request.checkcode() != registration->code) co_return Refuse("This isn't the check code.");
  const auto check = [password = request.passwordmd5(), hash = registration->password] {
    return CheckPassword(password, hash);
  };
  const bool fits = co_await Aside(game, check);
  if (!fits) co_return Refuse("This isn't the password that you chose.");
  if (game.store.FindAccount(registration->name)) co_return Refuse("This account name is taken.");
  const Account account{0, registration->name, records::Account, registration->password};
  CreatePlayer(game, account, "");
  co_return Outcome();
}

}  // namespace server
