#include <algorithm>
#include <cstring>

#include "engine/core/Text.hpp"
#include "protocol/AccountNames.hpp"
#include "server/Accounts.hpp"
#include "server/Password.hpp"
#include "server/TextUtils.hpp"

// Account registration: name and password first, then a check code that proves ownership of the mail address.
namespace server {
namespace {

constexpr int64_t kCodeLifetime = 600;   // seconds
constexpr int64_t kResendInterval = 50;  // seconds per name; the client offers a resend after 60
constexpr int kMaxTries = 5;
constexpr int kCodeDigits = 6;
constexpr size_t kMaxAccountNameBytes = 64;

/// A code may seem to be from the future if the system clock has been set back.
int64_t SecondsSinceCode(const Game& game, const Registration& registration) {
  return std::abs(game.Now() - registration.codeSent);
}

bool IsExpired(const Game& game, const Registration& registration) {
  return SecondsSinceCode(game, registration) >= kCodeLifetime;
}

bool HasValidCode(const Game& game, const Registration& registration) {
  return !IsExpired(game, registration) && registration.tries < kMaxTries;
}

/// The name becomes the mail program's argument, so it must not parse as an option or as several addresses.
bool IsMailAddress(const std::string& name) {
  const size_t at = name.find('@');
  const auto isPlain = [](unsigned char character) {
    return std::isalnum(character) || std::strchr("@._+-", character);
  };
  return at != name.npos && at > 0 && at + 1 < name.size() && name.find('@', at + 1) == name.npos &&
         std::isalnum(static_cast<unsigned char>(name[0])) && std::all_of(name.begin(), name.end(), isPlain);
}

/// The mailbox that mail for this address goes to: whatever follows a + in its name is up to the owner.
std::string MailboxOf(const std::string& address) {
  std::string mailbox = engine::ToLower(address);
  const size_t at = std::min(mailbox.find('@'), mailbox.size());
  const size_t plus = std::min(mailbox.find('+'), at);
  return mailbox.erase(plus, at - plus);
}

/// Strangers decide how many mails the server sends and to whom.
bool MayMail(Game& game, const Session& session, const std::string& address) {
  const int64_t now = game.clock.SteadyMilliseconds();
  return game.mailLimit.TryTake(session.Network(), now) && game.mailboxLimit.TryTake(MailboxOf(address), now);
}

Outcome CheckName(Game& game, const std::string& name) {
  if (name.empty() || name.size() > kMaxAccountNameBytes || SanitizeText(name, kMaxAccountNameBytes) != name)
    return Reject("An account name has 1 to 64 letters.");
  const std::string lowerCase = engine::ToLower(name);
  if (lowerCase.ends_with(protocol::kGuestSuffix) || lowerCase.ends_with(protocol::kSocialSuffix))
    return Reject("This account name isn't allowed.");
  if (!game.settings.mailCommand.empty() && !IsMailAddress(name)) return Reject("Please use your mail address.");
  if (game.store.FindRegisteredAccount(name)) return Reject("This account name is taken.");
  return {};
}

/// Mails the check code. Anybody can ask for this, so a code that is still valid is sent again rather than replaced.
/// The registration is stored first, so that concurrent requests neither send a second mail nor reset the number of
/// tries.
asio::awaitable<Outcome> SendCode(Game& game, const Session& session, Registration& registration) {
  game.mailPool.RequireRoom(session.Network());
  if (!MayMail(game, session, registration.name))
    co_return Reject("Many check codes have just been sent. Please try again in a few minutes.");
  const bool isNewCode = !HasValidCode(game, registration);
  if (isNewCode) {
    registration.code = RandomDigits(kCodeDigits);
    registration.tries = 0;
  }
  registration.codeSent = game.Now();
  game.store.DeleteRegistrations(game.Now() - kCodeLifetime);
  game.store.PutRegistration(registration);
  const auto deliver = [send = game.hooks.sendCheckCode, name = registration.name, code = registration.code] {
    return send && send(name, code);
  };
  const bool isSent = co_await game.mailPool.Run(session.Network(), deliver);
  if (isSent) co_return Outcome();
  if (std::optional<Registration> latest = game.store.FindRegistration(registration.name)) {
    latest->codeSent -= kResendInterval;       // allows an immediate retry
    if (isNewCode) latest->tries = kMaxTries;  // nobody has this code, so it could only be guessed
    game.store.PutRegistration(*latest);
  }
  co_return Reject("The check code couldn't be sent.");
}

}  // namespace

asio::awaitable<Outcome> Register(Game& game, Session& session, const protocol::Register_Client2Server& request,
                                  protocol::Register_Server2Client& response) {
  response.set_registertype(records::Account);
  if (request.registertype() != records::Account || !IsMd5Hex(request.passwordmd5()))
    co_return Reject("This isn't a registration.");
  Outcome name = CheckName(game, request.account());
  if (name.Failed()) co_return name;

  const auto hash = [password = request.passwordmd5()] { return HashPassword(password); };
  const std::string password = co_await game.hashPool.Run(session.Network(), hash);
  Registration registration = game.store.FindRegistration(request.account()).value_or(Registration());
  if (registration.name.empty()) registration.name = request.account();
  // If a registration is pending, either request may be a stranger's. The code then decides whose password counts.
  registration.password = IsExpired(game, registration) ? password : "";
  if (SecondsSinceCode(game, registration) < kResendInterval) {
    game.store.PutRegistration(registration);  // a code was just sent; don't send another
  } else {
    Outcome sent = co_await SendCode(game, session, registration);
    if (sent.Failed()) co_return sent;
  }
  response.set_servertimestamp(game.Now());
  response.set_checkcodeexpiretimestamp(registration.codeSent + kCodeLifetime);
  co_return Outcome();
}

asio::awaitable<Outcome> ResendCheckCode(Game& game, Session& session,
                                         const protocol::ResendCheckCode_Client2Server& request,
                                         protocol::ResendCheckCode_Server2Client& response) {
  std::optional<Registration> registration = game.store.FindRegistration(request.account());
  if (!registration) co_return Reject("Please register first.");
  if (SecondsSinceCode(game, *registration) < kResendInterval) co_return Reject("A code has just been sent.");
  Outcome sent = co_await SendCode(game, session, *registration);
  if (sent.Failed()) co_return sent;
  response.set_servertimestamp(game.Now());
  response.set_checkcodeexpiretimestamp(registration->codeSent + kCodeLifetime);
  co_return Outcome();
}

asio::awaitable<Outcome> ConfirmRegister(Game& game, Session& session,
                                         const protocol::ConfirmRegister_Client2Server& request,
                                         protocol::ConfirmRegister_Server2Client& response) {
  response.set_registertype(records::Account);
  response.set_servertimestamp(game.Now());
  std::optional<Registration> registration = game.store.FindRegistration(request.account());
  if (!registration || !HasValidCode(game, *registration))
    co_return Reject("This check code is no longer valid. Please ask for a new one.");
  if (!IsMd5Hex(request.passwordmd5())) co_return Reject("This isn't a registration.");
  game.hashPool.RequireRoom(session.Network());  // before a try is used up
  ++registration->tries;
  game.store.PutRegistration(*registration);
  if (request.checkcode() != registration->code) co_return Reject("This isn't the check code.");
  const auto hash = [password = request.passwordmd5(), chosen = registration->password] {
    if (chosen.empty()) return HashPassword(password);
    return CheckPassword(password, chosen) ? chosen : std::string();
  };
  const std::string password = co_await game.hashPool.Run(session.Network(), hash);
  if (password.empty()) co_return Reject("This isn't the password that you chose.");
  if (game.store.FindRegisteredAccount(registration->name)) co_return Reject("This account name is taken.");
  const Account account{0, registration->name, records::Account, password};
  CreatePlayer(game, account, "");
  co_return Outcome();
}

}  // namespace server
