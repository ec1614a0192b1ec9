#include <algorithm>
#include <charconv>

#include "engine/host/Host.hpp"

/// What a script can do by itself; the parts above add what they know of.
namespace engine {
namespace {

double SecondsOf(const std::string& word) {
  double seconds = 0;
  const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), seconds);
  if (error != std::errc() || end != word.data() + word.size() || seconds < 0)
    throw std::runtime_error("'" + word + "' isn't a time in seconds");
  return seconds;
}

Key KeyOf(const std::string& name) {
  constexpr auto names = NamesOf(Key{});
  const auto found = std::ranges::find(names, name);
  if (found == names.end()) throw std::runtime_error("there is no key '" + name + "'");
  return static_cast<Key>(found - names.begin());
}

/// As far as the path leads, and what lies there.
std::string Nearest(const World& world, std::string path) {
  const Object* found = nullptr;
  while (!(found = world.Find(path)) && path.find('/') != std::string::npos) path.resize(path.rfind('/'));
  std::string names;
  for (const auto& child : found ? found->Children() : world.Roots())
    names += (names.empty() ? "" : ", ") + child->name;
  return (found ? "in " + path + ": " : "") + (names.empty() ? "nothing" : names);
}

}  // namespace

void Host::AddSteps() {
  script_.Add({"wait object", "PATH", "until it is there and active", 1, [this](Script::Moment& moment) {
                 const Object* object = world_->Find(moment.Text());
                 moment.instead = object ? "the object, but switched off" : Nearest(*world_, moment.Text());
                 return object && object->IsActive();
               }});
  script_.Add({"wait", "SECONDS", "", 1, [](Script::Moment& moment) {
                 moment.limit = 1e9f;
                 return moment.seconds >= SecondsOf(moment.words[0]);
               }});
  script_.Add({"hold", "KEY... SECONDS", "keys, buttons or sticks, all at once", 2, [this](Script::Moment& moment) {
                 moment.limit = 1e9f;
                 const bool over = moment.seconds >= SecondsOf(moment.words.back());
                 for (size_t i = 0; i + 1 < moment.words.size(); ++i)
                   if (over || moment.frame == 0) world_->Get<Input>().FeedKey(KeyOf(moment.words[i]), !over);
                 return over;
               }});
  script_.Add({"type", "TEXT", "into the field that was pressed last", 1, [this](Script::Moment& moment) {
                 world_->Get<Input>().FeedText(moment.Text());
                 return true;
               }});
  script_.Add(
      {"capture", "FILE.png", "writes what is on the screen, once nothing loads", 1, [this](Script::Moment& moment) {
         if (moment.frame == 0) Capture(moment.Text());
         moment.instead = "something that still loads";
         return capture_.empty();
       }});
  script_.Add({"quit", "", "", 0, [this](Script::Moment&) {
                 Quit();
                 return false;  // what follows is left out
               }});
}

}  // namespace engine
