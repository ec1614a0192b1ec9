#include <algorithm>
#include <cmath>
#include <cstdio>
#include <limits>
#include <memory>

#include "engine/host/Host.hpp"
#include "engine/math/Numbers.hpp"
#include "engine/ui/CanvasGroup.hpp"
#include "engine/ui/Text.hpp"
#include "engine/ui/Ui.hpp"
#include "engine/ui/events/EventDispatcher.hpp"

/// The engine's built-in script steps: simulated input and UI assertions. Higher layers register their own.
namespace engine {
namespace {

using Moment = Script::Moment;

/// A path may begin at any object: "SpinPanel/Start_Button". Active ones are found first.
const Object* FindFrom(const std::vector<std::unique_ptr<Object>>& objects, const std::string& path) {
  const std::string first = path.substr(0, path.find('/'));
  const Object* off = nullptr;
  for (const auto& object : objects) {
    const Object* found = nullptr;
    if (object->name == first) found = first == path ? object.get() : object->Find(path.substr(first.size() + 1));
    if (!found) found = FindFrom(object->Children(), path);
    if (found && found->IsActive()) return found;
    if (found && !off) off = found;
  }
  return off;
}

/// The object that the step's words name. Without one, or while it is off, the moment tells what is there instead.
const Object* Find(const World& world, Moment& moment) {
  std::string path = moment.Text();
  const Object* found = FindFrom(world.Roots(), path);
  if (found && found->IsActive()) return found;
  if (found) {
    moment.instead = "the object, but switched off";
    return nullptr;
  }
  while (!found && path.find('/') != std::string::npos) {
    path.resize(path.rfind('/'));
    found = FindFrom(world.Roots(), path);
  }
  moment.instead = found ? "in " + path + ":" : "only";
  for (const auto& object : found ? found->Children() : world.Roots()) moment.instead += " '" + object->name + "'";
  return nullptr;
}

/// Why a press on the middle of an element wouldn't reach it; empty when it would.
std::string Obstacle(const World& world, const Object& object, Vec2 middle) {
  const EventDispatcher* dispatcher = world.Get<Ui>().Dispatcher();
  if (!dispatcher) return "no event dispatcher that acts";
  if (!IsInteractable(object)) return "the element, but it doesn't react";
  const std::vector<Object*> hits = dispatcher->Cast(middle);
  if (hits.empty()) return "the element, but nothing to hit at its middle";
  if (hits[0] == &object || hits[0]->IsDescendantOf(object)) return "";
  return "'" + hits[0]->PathFrom(nullptr) + "' in front of it";
}

constexpr float kNoLimit = std::numeric_limits<float>::infinity();

// What is fed to the input counts in the next frame. So each of these steps ends a frame after its last deed, and the
// next one finds what came of it.

bool Press(const World& world, Moment& moment) {
  Input& input = world.Get<Input>();
  if (moment.stage == 1) input.FeedPointer(InputEvent::PointerUp, input.MousePosition());
  if (moment.stage > 0) return ++moment.stage > 2;
  const Object* object = Find(world, moment);
  if (!object) return false;
  const Element* element = object->Get<Element>();
  if (!element) {
    moment.instead = "the object, but it is no element of the screen";
    return false;
  }
  world.Get<Ui>().Layout();  // of what came since the last frame
  const Rect rect = element->LocalRect();
  const Vec3 middle = object->ToWorld({rect.x + rect.width / 2, rect.y + rect.height / 2, 0});
  moment.instead = Obstacle(world, *object, {middle.x, middle.y});
  if (!moment.instead.empty()) return false;
  input.FeedPointer(InputEvent::PointerDown, {middle.x, middle.y});
  moment.stage = 1;
  moment.limit = kNoLimit;
  return false;
}

bool Type(const World& world, Moment& moment) {
  if (moment.stage > 0) return true;
  Input& input = world.Get<Input>();
  if (!input.textField) {
    moment.instead = "no field that takes text";
    return false;
  }
  input.FeedText(moment.Text());
  moment.stage = 1;
  moment.limit = kNoLimit;
  return false;
}

/// "LeftStickLeft=0.4" is a key and how far it goes down.
std::pair<Key, float> ReadKey(const std::string& word) {
  constexpr auto names = NamesOf(Key{});
  const size_t equals = word.find('=');
  const std::string name = word.substr(0, equals);
  const auto found = std::ranges::find(names, name);
  if (found == names.end()) throw std::runtime_error("there is no key '" + name + "'");
  const float value = equals == std::string::npos ? 1 : Clamp01(Script::Number(word.substr(equals + 1)));
  return {static_cast<Key>(found - names.begin()), value};
}

bool HavePassed(const std::string& seconds, Moment& moment) {
  moment.limit = kNoLimit;
  return moment.seconds >= Script::Number(seconds);
}

bool Hold(const World& world, Moment& moment) {
  if (moment.stage > 0) return true;
  const bool isOver = HavePassed(moment.words.back(), moment) && moment.frame > 0;
  if (moment.frame > 0 && !isOver) return false;
  for (size_t i = 0; i + 1 < moment.words.size(); ++i) {
    const auto [key, value] = ReadKey(moment.words[i]);
    world.Get<Input>().FeedKey(key, isOver ? 0 : value);
  }
  moment.stage = isOver;
  return false;
}

bool Print(const World& world, Moment& moment) {
  const Object* object = Find(world, moment);
  const Text* text = object ? object->Get<Text>() : nullptr;
  if (object) moment.instead = "the object, but without a text";
  if (!text) return false;
  std::puts(text->text.c_str());
  std::fflush(stdout);
  return true;
}

/// The text of the element that the first word names.
const Text* FindText(const World& world, Moment& moment) {
  Moment path;
  path.words = {moment.words[0]};
  const Object* object = Find(world, path);
  const Text* text = object ? object->Get<Text>() : nullptr;
  moment.instead = object ? "the object, but without a text" : path.instead;
  if (text) moment.instead = "'" + text->text + "'";
  return text;
}

enum class Match { Equals, Contains };

bool TextMatches(const World& world, Moment& moment, Match match) {
  const Text* text = FindText(world, moment);
  if (!text) return false;
  const std::string expected = moment.Text().substr(moment.words[0].size() + 1);
  return match == Match::Equals ? text->text == expected : text->text.find(expected) != std::string::npos;
}

/// The screen position that two words give as fractions of the screen, from its lower left corner.
Vec2 ScreenPoint(const World& world, const Moment& moment, size_t firstWord) {
  const Vec2 size = world.Get<Screen>().size;
  return {size.x * Script::Number(moment.words[firstWord]), size.y * Script::Number(moment.words[firstWord + 1])};
}

/// Moves one finger for each four words, all at once, in a straight line.
bool Drag(const World& world, Moment& moment) {
  constexpr size_t kWordsPerFinger = 4;
  if (moment.stage > 0) return true;
  if (moment.words.size() % kWordsPerFinger != 1) throw std::runtime_error("each finger needs four numbers");
  const float duration = Script::Number(moment.words.back());
  const bool isOver = HavePassed(moment.words.back(), moment) && moment.frame > 1;
  const float fraction = duration > 0 ? Clamp01(static_cast<float>(moment.seconds) / duration) : 1;
  Input& input = world.Get<Input>();
  for (size_t word = 0; word + 1 < moment.words.size(); word += kWordsPerFinger) {
    const int finger = 1 + static_cast<int>(word / kWordsPerFinger);
    const Vec2 from = ScreenPoint(world, moment, word);
    const Vec2 to = ScreenPoint(world, moment, word + 2);
    const Vec2 position = moment.frame == 0 ? from : from + (to - from) * fraction;
    input.FeedPointer(moment.frame == 0 ? InputEvent::PointerDown : InputEvent::PointerMove, position, finger);
    if (isOver) input.FeedPointer(InputEvent::PointerUp, position, finger);
  }
  moment.stage = isOver;
  return false;
}

bool Scroll(const World& world, Moment& moment) {
  if (moment.frame > 0) return true;
  const std::string& direction = moment.words[2];
  if (direction != "up" && direction != "down") throw std::runtime_error("the direction is up or down");
  const float notches = Script::Number(moment.words[3]);
  Input& input = world.Get<Input>();
  input.FeedPointer(InputEvent::PointerMove, ScreenPoint(world, moment, 0));
  input.FeedPointer(InputEvent::Wheel, {0, direction == "up" ? notches : -notches});
  return false;
}

bool Tilt(const World& world, Moment& moment) {
  const std::string& side = moment.words[0];
  if (side != "left" && side != "right") throw std::runtime_error("the side is left or right");
  const float radians = Script::Number(moment.words[1]) * kPi / 180;
  const float sign = side == "left" ? -1.0f : 1.0f;
  world.Get<Input>().acceleration = {sign * std::sin(radians), -std::cos(radians), 0};
  return true;
}

/// Keeps the text of an element, or its first run of digits.
bool Read(const World& world, Moment& moment, std::string& result) {
  const Text* text = FindText(world, moment);
  if (!text) return false;
  result = text->text;
  if (moment.words.size() == 1) return true;
  if (moment.words[1] != "digits") throw std::runtime_error("only 'digits' may follow the path");
  constexpr const char* kDigits = "0123456789";
  const size_t first = result.find_first_of(kDigits);
  if (first == std::string::npos) return false;
  result = result.substr(first, result.find_first_not_of(kDigits, first) - first);
  return true;
}

}  // namespace

void Host::AddSteps() {
  const World& world = *world_;
  const auto clipboard = std::make_shared<std::string>();
  const Script::Step steps[] = {
      {"wait", "SECONDS", "", 1, [](Moment& moment) { return HavePassed(moment.words[0], moment); }},
      {"wait object", "PATH", "until it is there and active", 1,
       [&](Moment& moment) { return Find(world, moment) != nullptr; }},
      {"press", "PATH", "an element of the screen, as soon as it can be reached", 1,
       [&](Moment& moment) { return Press(world, moment); }},
      {"type", "TEXT", "into the selected field", 1, [&](Moment& moment) { return Type(world, moment); }},
      {"hold", "KEY... SECONDS", "keys, buttons or sticks, all at once; part of the way: LeftStickLeft=0.4", 2,
       [&](Moment& moment) { return Hold(world, moment); }},
      {"text equals", "PATH TEXT", "until the element shows exactly TEXT", 2,
       [&](Moment& moment) { return TextMatches(world, moment, Match::Equals); }},
      {"text contains", "PATH TEXT", "until the element's text contains TEXT", 2,
       [&](Moment& moment) { return TextMatches(world, moment, Match::Contains); }},
      {"copy", "PATH [digits]", "remembers an element's text, or the first number in it", 1,
       [&world, clipboard](Moment& moment) { return Read(world, moment, *clipboard); }},
      {"paste", "", "types the copied text into the selected field", 0,
       [&world, clipboard](Moment& moment) {
         moment.words = {*clipboard};
         return Type(world, moment);
       }},
      {"drag", "(X Y X Y)... SECONDS",
       "one finger per start and end point, in fractions of the screen from its lower left", 5,
       [&](Moment& moment) { return Drag(world, moment); }},
      {"scroll", "X Y up|down NOTCHES", "the mouse wheel at that point of the screen", 4,
       [&](Moment& moment) { return Scroll(world, moment); }},
      {"tilt", "left|right DEGREES", "rolls the device; it stays so until the next tilt", 2,
       [&](Moment& moment) { return Tilt(world, moment); }},
      {"skip days", "DAYS", "advances the clock of the game and its own server; headless only", 1,
       [this](Moment& moment) {
         constexpr double kSecondsPerDay = 86400;
         if (!clock_.IsManual()) throw std::runtime_error("this needs --headless");
         clock_.Advance(kSecondsPerDay * static_cast<double>(Script::Number(moment.words[0])));
         return true;
       }},
      {"print", "PATH", "the text of an element", 1, [&](Moment& moment) { return Print(world, moment); }},
      {"capture", "FILE.png", "writes what is on the screen, once nothing loads", 1,
       [this](Moment& moment) {
         if (moment.frame == 0) Capture(moment.Text());
         moment.instead = "something that still loads";
         return capture_.empty();
       }},
      {"help", "", "this list", 0,
       [this](Moment&) {
         std::fputs(script_.Help().c_str(), stdout);
         return true;
       }},
      {"quit", "", "", 0,
       [this](Moment& moment) {
         moment.limit = kNoLimit;
         End();
         return false;
       }},  // what follows is left out
  };
  for (const Script::Step& step : steps) script_.Add(step);
}

}  // namespace engine
