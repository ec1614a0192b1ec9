#include "engine/render/Particles.hpp"

#include <algorithm>

#include "engine/objects/World.hpp"
#include "engine/render/DrawList.hpp"

namespace engine {

void Particles::Enable() {
  Drawable::Enable();
  placeKnown_ = false;
  if (playOnWake) PlaySelf();
}

void Particles::PlaySelf() {
  emitting_ = reports_ = true;
  time_ = due_ = 0;
  Emit(burst);
}

void Particles::Play() {
  for (Particles* one : GetObject().FindAll<Particles>(Search::Children)) one->PlaySelf();
}

void Particles::Stop() {
  for (Particles* one : GetObject().FindAll<Particles>(Search::Children)) one->emitting_ = false;
}

void Particles::Clear() {
  flying_.clear();
}

void Particles::Emit(int count) {
  for (int i = 0; i < count; ++i) Add();
}

void Particles::Add() {
  if (Count() >= maxParticles) return;
  Random& random = GetWorld().random;
  const Object& from = GetObject();
  const float off = spread * std::sqrt(random.Unit()), around = random.Range(0.0f, 360.0f);
  const Vec3 ray =
      from.Rotation() * (Quat::AxisAngle(Vec3::kForward, around) * (Quat::AxisAngle(Vec3::kUp, off) * Vec3::kForward));
  const Vec3 place{random.Range(-area.x, area.x), random.Range(-area.y, area.y), random.Range(-area.z, area.z)};
  flying_.push_back({from.ToWorld(place), ray * random.Range(startSpeed.x, startSpeed.y) + speed_ * inherit, 0,
                     std::max(0.01f, random.Range(lifetime.x, lifetime.y)), random.Range(startSize.x, startSize.y),
                     random.Range(0.0f, 2 * kPi)});
}

void Particles::AfterFrame() {
  if (!IsPlaying() && !reports_ && inherit == 0) return;  // most wait for their moment, and needn't know their speed
  const float step = GetWorld().Delta();
  const Vec3& place = GetObject().Position();
  if (placeKnown_ && step > 0) speed_ = (place - lastPlace_) / step;
  lastPlace_ = place;
  placeKnown_ = true;

  const float kept = std::exp(-drag * step);
  for (Particle& one : flying_) {
    one.age += step;
    one.velocity = one.velocity * kept + Vec3{0, -gravity * step, 0};
    one.position += one.velocity * step;
  }
  std::erase_if(flying_, [](const Particle& one) { return one.age >= one.lifetime; });
  if (emitting_) {
    time_ += step;
    if (!looping && time_ >= duration) emitting_ = false;
    if (emission) due_ += rate * step;
    Emit(TruncateToInt(due_));
    due_ -= std::floor(due_);
  }
  if (!IsPlaying() && std::exchange(reports_, false) && onStopped) onStopped();
}

void Particles::Draw(DrawList& list) {
  if (flying_.empty() || list.IsShadowPass()) return;
  std::vector<QuadVertex> corners;
  corners.reserve(flying_.size() * 4);
  Vec3 middle;
  for (const Particle& one : flying_) {
    middle += one.position / static_cast<float>(flying_.size());
    const float life = one.age / one.lifetime, half = one.size * Lerp(1.0f, growth, life) / 2;
    Color color = Lerp(startColor, endColor, life);
    color.a *= fadeIn > 0 ? Clamp01(life / fadeIn) : 1;
    Vec3 right = list.Right() * std::cos(one.turn) + list.Up() * std::sin(one.turn);
    Vec3 up = list.Up() * std::cos(one.turn) - list.Right() * std::sin(one.turn);
    if (stretch > 0) {
      const Vec3 flight = one.velocity * (stretch / 2);
      right = Cross(flight, one.position - list.Eye()).Normalized();
      up = flight / half + flight.Normalized();
    }
    for (int i = 0; i < 4; ++i) {
      const float x = i % 2 ? 1.0f : -1.0f, y = i / 2 ? 1.0f : -1.0f;
      QuadVertex& corner = corners.emplace_back();
      // Before whatever it touches, or the ground would cut it off along a line.
      corner.position = list.BiasTowardsEye(one.position + right * (x * half) + up * (y * half), half);
      corner.uv = picture ? Vec2{(x + 1) / 2, (y + 1) / 2} : Vec2{x, y};
      corner.color = ToPixel(color);
      corner.lit = fire ? 0 : 255;
      corner.additive = fire ? 255 : 0;
    }
  }
  list.AddQuads(*this, corners, picture.get(), middle);
}

}  // namespace engine
