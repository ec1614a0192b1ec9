#pragma once
#include <functional>

#include "engine/render/Drawable.hpp"
#include "engine/render/Picture.hpp"

namespace engine {

/// Many small things that fly off its object's place, forward: smoke, sparks, flames, dust. Effects made of several,
/// on child objects, play and stop together.
class Particles : public Drawable {
 public:
  FIELDS_FROM(Particles, Drawable)
  FIELD(bool, playOnWake, true);
  FIELD(bool, emission, true);  ///< whether new ones come; those that fly go on
  FIELD(bool, looping, true);
  FIELD(float, duration, 1);  ///< s that new ones come, when it doesn't loop
  FIELD(float, rate, 20);     ///< a second
  FIELD(int, burst, 0);       ///< at once when it starts to play
  FIELD(int, maxParticles, 200);
  // Two numbers are the ends of a range; each particle gets its own.
  FIELD(Vec2, lifetime, 0.8f, 1.4f);   ///< s
  FIELD(Vec2, startSpeed, 1, 2);       ///< m/s
  FIELD(Vec2, startSize, 0.2f, 0.4f);  ///< m across
  FIELD(float, growth, 2);             ///< size at its end, by that at its start
  FIELD(float, spread, 20);            ///< degrees off the object's forward direction
  FIELD(Vec3, area, 0, 0, 0);          ///< m around the object's place where they start, to each side
  FIELD(float, gravity, 0);            ///< m/s² downwards; smoke rises with less than 0
  FIELD(float, drag, 0.5f);            ///< share of the speed lost in a second, roughly
  FIELD(float, inherit, 0);            ///< share of the object's own speed that they take along
  FIELD(Color, startColor, 1, 1, 1, 0.6f);
  FIELD(Color, endColor, 1, 1, 1, 0);
  FIELD(float, fadeIn, 0.1f);      ///< share of its life
  FIELD(float, stretch, 0);        ///< s of flight that it is drawn long, as sparks are
  FIELD(bool, fire, false);        ///< gives light instead of catching it
  FIELD(Asset<Picture>, picture);  ///< none: a soft round spot

  /// Also everything of its kind on children.
  void Play();
  void Stop();  ///< no new ones; it goes on playing until the last has gone
  void Clear();
  void Emit(int count);  ///< at once, whether it plays or not
  bool IsPlaying() const { return emitting_ || !flying_.empty(); }
  int Count() const { return static_cast<int>(flying_.size()); }

  std::function<void()> onStopped;  ///< when the last one has gone after a stop, or at the end of its duration

  void Enable() override;
  void AfterFrame() override;
  void Draw(DrawList& list) override;

 private:
  struct Particle {
    Vec3 position, velocity;
    float age, lifetime, size, turn;
  };
  void PlaySelf();
  void Add();

  std::vector<Particle> flying_;
  Vec3 lastPlace_, speed_;
  float time_ = 0, due_ = 0;
  bool emitting_ = false, reports_ = false, placeKnown_ = false;
};

}  // namespace engine
