#include "engine/render/Animator.hpp"

#include <algorithm>

#include "engine/math/Numbers.hpp"
#include "engine/objects/World.hpp"

namespace engine {

namespace {

/// "x" and "r" are a field's first number, and so on; -1 for another word.
int PartOf(std::string_view name) {
  if (name.size() != 1) return -1;
  const size_t place = std::string_view("xyzwrgba").find(name[0]);
  return place == std::string_view::npos ? -1 : static_cast<int>(place % 4);
}

/// Sets one axis of the object's own pose; false when the field isn't part of it.
bool SetPose(Object& object, std::string_view field, int axis, float value) {
  const auto changed = [&](Vec3 all) {
    (axis == 0 ? all.x : axis == 1 ? all.y : all.z) = value;
    return all;
  };
  if (axis < 0 || axis > 2) return false;
  if (field == "position")
    object.SetLocalPosition(changed(object.LocalPosition()));
  else if (field == "rotation")
    object.SetLocalRotation(Quat::Euler(changed(object.LocalRotation().EulerAngles())));
  else if (field == "scale")
    object.SetLocalScale(changed(object.LocalScale()));
  else
    return false;
  return true;
}

void SetField(Object& object, const std::string& path, float value) {
  const size_t dot = path.find('.');
  const std::string_view name = std::string_view(path).substr(0, dot);
  const int part = dot == std::string::npos ? -1 : PartOf(std::string_view(path).substr(dot + 1));
  if (SetPose(object, name, part, value)) return;
  for (const auto& component : object.Components()) {
    const Field* field = component->GetType().fields->Find(name);
    if (!field) continue;
    auto* numbers = static_cast<float*>(field->In(component.get()));
    const int count = field->type == TypeOf<float>()   ? 1
                      : field->type == TypeOf<Vec2>()  ? 2
                      : field->type == TypeOf<Vec3>()  ? 3
                      : field->type == TypeOf<Color>() ? 4
                                                       : 0;
    if (std::max(part, 0) < count) numbers[std::max(part, 0)] = value;
    return;
  }
}

}  // namespace

void Animator::SetTrigger(std::string_view trigger) {
  Stop(trigger);
  for (size_t i = 0; i < animations.size(); ++i)
    if (animations[i].trigger == trigger) playing_.push_back({i, 0});
}

void Animator::Stop(std::string_view trigger) {
  std::erase_if(playing_, [&](const Playing& one) { return animations[one.animation].trigger == trigger; });
}

bool Animator::IsPlaying(std::string_view trigger) const {
  return std::any_of(playing_.begin(), playing_.end(),
                     [&](const Playing& one) { return animations[one.animation].trigger == trigger; });
}

void Animator::Frame() {
  for (Playing& one : playing_) {
    const Animation& animation = animations[one.animation];
    one.time += GetWorld().Delta();
    if (animation.loop && animation.seconds > 0) one.time = Repeat(one.time, animation.seconds);
    Show(animation, std::min(one.time, animation.seconds));
  }
  std::erase_if(playing_, [&](const Playing& one) {
    const Animation& animation = animations[one.animation];
    return !animation.loop && one.time >= animation.seconds;
  });
}

void Animator::Show(const Animation& animation, float time) {
  for (const AnimationTrack& track : animation.tracks)
    SetField(track.target ? *track.target : GetObject(), track.field, track.curve.Evaluate(time));
}

}  // namespace engine
