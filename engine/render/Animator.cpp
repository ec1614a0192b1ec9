/*
 * Plays keyframe animations by writing curve values into an object's transform or into float
 * fields of its components. SetTrigger puts the matching animations into playing_, Frame moves
 * their times on, and Apply passes each track's value to SetField. playing_ holds indices into
 * `animations`, so that list must not shrink or be reordered while something plays. If two running
 * animations drive the same float, the one started later wins, because it is written last.
 */
#include "engine/render/Animator.hpp"

#include <algorithm>

#include "engine/math/Numbers.hpp"
#include "engine/objects/World.hpp"

namespace engine {

namespace {

/// Index of a vector or colour component by its letter ("x" and "r" are 0); -1 for anything else.
int ComponentIndex(std::string_view name) {
  if (name.size() != 1) return -1;
  const size_t position = std::string_view("xyzwrgba").find(name[0]);
  // The last four letters name the same places as the first four: "g" is found at 5 and gives 1,
  // "a" at 7 and gives 3.
  return position == std::string_view::npos ? -1 : static_cast<int>(position % 4);
}

/// Sets one axis of the local transform; false if the field isn't position, rotation or scale.
bool SetPose(Object& object, std::string_view field, int axis, float value) {
  const auto withAxis = [&](Vec3 vector) {
    constexpr float Vec3::*kAxes[] = {&Vec3::x, &Vec3::y, &Vec3::z};
    vector.*kAxes[axis] = value;
    return vector;
  };
  if (axis < 0 || axis > 2) return false;
  // For a rotation, the other two angles are read back from the quaternion on each write.
  if (field == "position")
    object.SetLocalPosition(withAxis(object.LocalPosition()));
  else if (field == "rotation")
    object.SetLocalRotation(Quat::Euler(withAxis(object.LocalRotation().EulerAngles())));
  else if (field == "scale")
    object.SetLocalScale(withAxis(object.LocalScale()));
  else
    return false;
  return true;
}

int FloatCount(const Field& field) {
  if (field.type == TypeOf<float>()) return 1;
  if (field.type == TypeOf<Vec2>()) return 2;
  if (field.type == TypeOf<Vec3>()) return 3;
  if (field.type == TypeOf<Color>()) return 4;
  return 0;
}

void SetField(Object& object, const std::string& path, float value) {
  const size_t dot = path.find('.');
  const std::string_view name = std::string_view(path).substr(0, dot);
  const int index = dot == std::string::npos ? -1 : ComponentIndex(std::string_view(path).substr(dot + 1));
  // The transform comes first, so a component's own "position.x" is out of reach. A path without a
  // dot has index -1, which SetPose refuses.
  if (SetPose(object, name, index, value)) return;
  for (const auto& component : object.Components()) {
    const Field* field = component->GetType().fields->Find(name);
    if (!field) continue;
    auto* numbers = static_cast<float*>(field->In(component.get()));
    const int count = FloatCount(*field);
    // "alpha" has index -1 and writes float 0; "z" on a Vec2 is 2 of 2 and is ignored. Either way
    // the first component that has the field ends the search.
    if (std::max(index, 0) < count) numbers[std::max(index, 0)] = value;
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
  std::erase_if(playing_, [&](const Playback& playback) { return animations[playback.animation].trigger == trigger; });
}

bool Animator::IsPlaying(std::string_view trigger) const {
  return std::any_of(playing_.begin(), playing_.end(),
                     [&](const Playback& playback) { return animations[playback.animation].trigger == trigger; });
}

void Animator::Frame() {
  for (Playback& playback : playing_) {
    const Animation& animation = animations[playback.animation];
    playback.time += GetWorld().Delta();
    if (animation.loop && animation.seconds > 0) playback.time = Repeat(playback.time, animation.seconds);
    // Without a loop the time can overshoot; clamped, the last frame gets exactly the end value.
    // Finished animations are therefore removed only after this loop.
    Apply(animation, std::min(playback.time, animation.seconds));
  }
  std::erase_if(playing_, [&](const Playback& playback) {
    const Animation& animation = animations[playback.animation];
    return !animation.loop && playback.time >= animation.seconds;
  });
}

void Animator::Apply(const Animation& animation, float time) {
  for (const AnimationTrack& track : animation.tracks)
    SetField(track.target ? *track.target : GetObject(), track.field, track.curve.Evaluate(time));
}

}  // namespace engine
