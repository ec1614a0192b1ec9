#pragma once
#include <functional>

#include "engine/render/Drawable.hpp"
#include "engine/render/Picture.hpp"

namespace engine {

/// A CPU particle system that emits billboards in a cone along its object's forward axis: smoke, sparks, flames, dust.
/// Particles are simulated in world space.
class Particles : public Drawable {
 public:
  FIELDS_FROM(Particles, Drawable)
  FIELD(bool, playOnWake, true);
  FIELD(bool, emission, true);  ///< false pauses emission; live particles go on
  FIELD(bool, looping, true);
  FIELD(float, duration, 1);  ///< s of emission when not looping
  FIELD(float, rate, 20);     ///< particles per second
  FIELD(int, burst, 0);       ///< particles emitted at once on Play
  FIELD(int, maxParticles, 200);
  // A Vec2 is a range from which each particle draws a random value.
  FIELD(Vec2, lifetime, 0.8f, 1.4f);   ///< s
  FIELD(Vec2, startSpeed, 1, 2);       ///< m/s
  FIELD(Vec2, startSize, 0.2f, 0.4f);  ///< diameter, m
  FIELD(float, growth, 2);             ///< end size / start size
  FIELD(float, spread, 20);            ///< cone half angle, degrees
  FIELD(Vec3, area, 0, 0, 0);          ///< half extents of the emitter box, m
  FIELD(float, gravity, 0);            ///< m/s²; negative makes smoke rise
  FIELD(float, drag, 0.5f);            ///< exponential velocity damping, 1/s
  FIELD(float, inherit, 0);            ///< fraction of the emitter's velocity that particles inherit
  FIELD(Color, startColor, 1, 1, 1, 0.6f);
  FIELD(Color, endColor, 1, 1, 1, 0);
  FIELD(float, fadeIn, 0.1f);      ///< fraction of the lifetime
  FIELD(float, stretch, 0);        ///< s of motion by which a billboard is stretched, for sparks
  FIELD(bool, fire, false);        ///< unlit and additive
  FIELD(Asset<Picture>, picture);  ///< null: a soft round spot

  /// Play and Stop also apply to the particle systems on child objects.
  void Play();
  void Clear();
  void Emit(int count);  ///< immediately, even when not playing
  bool IsPlaying() const { return emitting_ || !particles_.empty(); }
  int Count() const { return static_cast<int>(particles_.size()); }

  std::function<void()> onStopped;  ///< called when emission has ended and the last particle has died

  void Enable() override;
  void AfterFrame() override;
  void Draw(DrawList& list) override;

  // The game doesn't use this yet.
  void Stop();  ///< stops emitting; IsPlaying stays true until the last particle dies

 private:
  struct Particle {
    Vec3 position;
    Vec3 velocity;
    float age;
    float lifetime;
    float size;
    float rotation;
  };
  void PlaySelf();
  void Spawn();

  std::vector<Particle> particles_;
  Vec3 lastPosition_;
  Vec3 emitterVelocity_;
  float time_ = 0;
  float emitAccumulator_ = 0;
  bool emitting_ = false;
  bool notifyOnStop_ = false;
  bool hasLastPosition_ = false;
};

}  // namespace engine
