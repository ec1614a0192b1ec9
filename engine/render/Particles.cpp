/*
 * Emits, moves and draws the particles of one system. PlaySelf starts emission, AfterFrame moves
 * the live particles, removes the dead and adds new ones, and Draw turns the rest into quads.
 * Updates are suspended while the system is idle, so code that starts it or adds particles must
 * resume them. `notifyOnStop_` is set by playing and cleared when the end is announced; particles
 * from Emit alone don't set it.
 */
#include "engine/render/Particles.hpp"

#include <algorithm>

#include "engine/objects/World.hpp"
#include "engine/render/DrawList.hpp"

namespace engine {

void Particles::Enable() {
  Drawable::Enable();
  // A move made while disabled must not count as speed in the next frame.
  hasLastPosition_ = false;
  if (playOnWake) PlaySelf();
}

void Particles::PlaySelf() {
  ResumeUpdates();
  emitting_ = notifyOnStop_ = true;
  time_ = emitAccumulator_ = 0;
  Emit(burst);
}

void Particles::Play() {
  for (Particles* system : GetObject().FindAll<Particles>(Search::Children)) system->PlaySelf();
}

void Particles::Stop() {
  for (Particles* system : GetObject().FindAll<Particles>(Search::Children)) system->emitting_ = false;
}

void Particles::Clear() {
  particles_.clear();
}

void Particles::Emit(int count) {
  if (count > 0) ResumeUpdates();
  for (int i = 0; i < count; ++i) Spawn();
}

void Particles::Spawn() {
  if (Count() >= maxParticles) return;
  Random& random = GetWorld().random;
  const Object& emitter = GetObject();
  // The square root spreads directions evenly over the cone instead of crowding them at its axis.
  // With a spread of 20, a quarter of the particles fall within 10 degrees, which is about a
  // quarter of the area.
  const float polarAngle = spread * std::sqrt(random.Unit());
  const float azimuth = random.Range(0.0f, 360.0f);
  const Vec3 direction = emitter.Rotation() * (Quat::AxisAngle(Vec3::kForward, azimuth) *
                                               (Quat::AxisAngle(Vec3::kUp, polarAngle) * Vec3::kForward));
  const Vec3 offset{random.Range(-area.x, area.x), random.Range(-area.y, area.y), random.Range(-area.z, area.z)};
  // The lower bound on the lifetime keeps Draw from dividing by zero.
  particles_.push_back({emitter.ToWorld(offset),
                        direction * random.Range(startSpeed.x, startSpeed.y) + emitterVelocity_ * inherit, 0,
                        std::max(0.01f, random.Range(lifetime.x, lifetime.y)), random.Range(startSize.x, startSize.y),
                        random.Range(0.0f, 2 * kPi)});
}

void Particles::AfterFrame() {
  if (!IsPlaying() && !notifyOnStop_ && inherit == 0) return SuspendUpdates();  // idle, and needn't track its velocity
  const float deltaTime = GetWorld().Delta();
  const Vec3& position = GetObject().Position();
  if (hasLastPosition_ && deltaTime > 0) emitterVelocity_ = (position - lastPosition_) / deltaTime;
  lastPosition_ = position;
  hasLastPosition_ = true;

  // The exponential makes damping independent of the frame rate: with a drag of 0.5, about 61% of
  // the speed is left after a second.
  const float damping = std::exp(-drag * deltaTime);
  for (Particle& particle : particles_) {
    particle.age += deltaTime;
    particle.velocity = particle.velocity * damping + Vec3{0, -gravity * deltaTime, 0};
    particle.position += particle.velocity * deltaTime;
  }
  std::erase_if(particles_, [](const Particle& particle) { return particle.age >= particle.lifetime; });
  if (emitting_) {
    time_ += deltaTime;
    if (!looping && time_ >= duration) emitting_ = false;
    if (emission) emitAccumulator_ += rate * deltaTime;
    // The fraction is carried over: 0.7 + 0.6 emits one particle and keeps 0.3. New particles come
    // after the movement, so they start with age 0 at their place of birth.
    Emit(TruncateToInt(emitAccumulator_));
    emitAccumulator_ -= std::floor(emitAccumulator_);
  }
  // The flag is cleared before the call, so onStopped may play the system again.
  if (!IsPlaying() && std::exchange(notifyOnStop_, false) && onStopped) onStopped();
}

void Particles::Draw(DrawList& list) {
  if (particles_.empty() || list.IsShadowPass()) return;
  std::vector<QuadVertex> vertices;
  vertices.reserve(particles_.size() * 4);
  Vec3 centre;
  for (const Particle& particle : particles_) {
    centre += particle.position / static_cast<float>(particles_.size());
    const float life = particle.age / particle.lifetime;
    const float radius = particle.size * Lerp(1.0f, growth, life) / 2;
    Color color = Lerp(startColor, endColor, life);
    color.a *= fadeIn > 0 ? Clamp01(life / fadeIn) : 1;
    Vec3 right = list.Right() * std::cos(particle.rotation) + list.Up() * std::sin(particle.rotation);
    Vec3 up = list.Up() * std::cos(particle.rotation) - list.Right() * std::sin(particle.rotation);
    if (stretch > 0) {
      const Vec3 motion = particle.velocity * (stretch / 2);
      right = Cross(motion, particle.position - list.Eye()).Normalized();
      // The radius is multiplied in again below. At 10 m/s with a stretch of 0.1 and a radius of
      // 0.05, half the length is 0.5 + 0.05 = 0.55 m.
      up = motion / radius + motion.Normalized();
    }
    // The painter's triangles, 0 2 1 and 1 2 3, rely on this order of the corners.
    for (int i = 0; i < 4; ++i) {
      const float x = i % 2 ? 1.0f : -1.0f;
      const float y = i / 2 ? 1.0f : -1.0f;
      QuadVertex& vertex = vertices.emplace_back();
      // Bias by the radius, or the ground would clip the billboard with a hard edge.
      vertex.position = list.BiasTowardsEye(particle.position + right * (x * radius) + up * (y * radius), radius);
      vertex.uv = picture ? Vec2{(x + 1) / 2, (y + 1) / 2} : Vec2{x, y};
      vertex.color = ToPixel(color);
      vertex.lit = fire ? 0 : 255;
      vertex.additive = fire ? 255 : 0;
    }
  }
  list.AddQuads(*this, vertices, picture.get(), centre);
}

}  // namespace engine
