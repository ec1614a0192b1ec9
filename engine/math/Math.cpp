/*
 * Converts rotations between quaternions, axes and Euler angles, interpolates them, evaluates
 * curves, and reads and writes vectors, rotations and colours as Values. Public angles are in
 * degrees. Look, FromTo, Nlerp and Slerp build a quaternion with the right proportions but any
 * length, and leave the scale to Normalized. The codecs of vectors and rotations share ReadNumbers
 * and WriteNumbers, while the one for colours uses the hex conversions.
 */
#include <charconv>

#include "engine/math/Color.hpp"
#include "engine/math/Curve.hpp"
#include "engine/math/Numbers.hpp"
#include "engine/math/Quat.hpp"

namespace engine {

namespace {

// As a cosine, about 0.26 degrees. EulerAngles compares it with the sine of the x angle, where it
// means that close to straight up or down.
constexpr float kParallelCosine = 0.99999f;
constexpr float kSlerpMaxCosine = 0.9995f;  // for closer rotations the sines lose precision, and nlerp is as good

}  // namespace

float Angle(const Vec3& a, const Vec3& b) {
  const float lengths = std::sqrt(a.SquaredLength() * b.SquaredLength());
  // Rounding can push the quotient for parallel vectors just past 1, where acos returns NaN, hence
  // the clamp.
  return lengths < 1e-15f ? 0 : std::acos(std::clamp(Dot(a, b) / lengths, -1.0f, 1.0f)) / kDegrees;
}

float SignedAngle(const Vec3& a, const Vec3& b, const Vec3& axis) {
  // For forward to right about up, the cross product is (0, 1, 0), so the angle is +90.
  return Dot(axis, Cross(a, b)) < 0 ? -Angle(a, b) : Angle(a, b);
}

Quat Quat::AxisAngle(const Vec3& axis, float degrees) {
  const Vec3 u = axis.Normalized() * std::sin(degrees * kDegrees / 2);
  return Quat{u.x, u.y, u.z, std::cos(degrees * kDegrees / 2)}.Normalized();
}

Quat Quat::Euler(const Vec3& degrees) {
  const auto aboutAxis = [](float x, float y, float z, float angle) {
    if (angle == 0) return Quat{x * angle, y * angle, z * angle, 1};  // common, and saves the sine and cosine
    const float s = std::sin(angle * kDegrees / 2);
    return Quat{x * s, y * s, z * s, std::cos(angle * kDegrees / 2)};
  };
  return aboutAxis(0, 1, 0, degrees.y) * aboutAxis(1, 0, 0, degrees.x) * aboutAxis(0, 0, 1, degrees.z);
}

Vec3 Quat::EulerAngles() const {
  const auto toDegrees = [](float radians) { return Repeat(radians / kDegrees, 360); };
  // The sine of the x angle. asin yields only -90 to 90, so an x of 100 comes back as 80, with y
  // and z turned by 180.
  const float sine = 2 * (w * x - y * z);
  if (std::abs(sine) > kParallelCosine)  // gimbal lock: fold the rotation about z into the one about y
    return {toDegrees(std::copysign(kPi / 2, sine)),
            toDegrees(std::atan2(2 * (w * y - x * z), 1 - 2 * (y * y + z * z))), 0};
  return {toDegrees(std::asin(sine)), toDegrees(std::atan2(2 * (x * z + w * y), 1 - 2 * (x * x + y * y))),
          toDegrees(std::atan2(2 * (x * y + w * z), 1 - 2 * (x * x + z * z)))};
}

Quat Quat::Look(const Vec3& forward, const Vec3& up) {
  const Vec3 z = forward.Normalized();
  if (z.SquaredLength() == 0) return {};
  const Vec3 x = Cross(up, z).Normalized();
  // With `up` along `forward` there is no right axis to derive, so the shortest arc has to do.
  if (x.SquaredLength() == 0) return FromTo(Vec3::kForward, z);
  const Vec3 y = Cross(z, x);
  // Convert the rotation matrix with columns x, y, z, starting from its largest term for precision.
  const float trace = x.x + y.y + z.z;
  // Each branch yields the quaternion times four times one of its components, here w, chosen so
  // that it isn't near zero. Looking backwards, the trace is -1 and y.y is the largest term, which
  // gives {0, 4, 0, 0}: 180 degrees about y.
  if (trace > 0) return Quat{y.z - z.y, z.x - x.z, x.y - y.x, trace + 1}.Normalized();
  if (x.x > y.y && x.x > z.z) return Quat{1 + x.x - y.y - z.z, x.y + y.x, z.x + x.z, y.z - z.y}.Normalized();
  if (y.y > z.z) return Quat{x.y + y.x, 1 + y.y - x.x - z.z, y.z + z.y, z.x - x.z}.Normalized();
  return Quat{z.x + x.z, y.z + z.y, 1 + z.z - x.x - y.y, x.y - y.x}.Normalized();
}

Quat Quat::FromTo(const Vec3& from, const Vec3& to) {
  const Vec3 a = from.Normalized();
  const Vec3 b = to.Normalized();
  const float cosine = Dot(a, b);
  if (cosine < -kParallelCosine) {  // opposite vectors: 180 degrees about any perpendicular axis
    // The cross product with an axis nearly parallel to a would almost vanish, so a vector close
    // to x uses up instead.
    const Vec3 perpendicular = std::abs(a.x) < 0.9f ? Cross(a, Vec3::kRight) : Cross(a, Vec3::kUp);
    return AxisAngle(perpendicular, 180);
  }
  const Vec3 c = Cross(a, b);
  // The length of c is the sine, so both parts are the half-angle terms times 2 * cos(half), and
  // normalising halves the angle without trigonometry. A right angle gives 1 and 1, that is 45
  // degrees. A zero vector gives the identity.
  return Quat{c.x, c.y, c.z, 1 + cosine}.Normalized();
}

float Angle(const Quat& a, const Quat& b) {
  // The cosine of half the angle. Its sign is dropped because q and -q are the same rotation.
  const float cosine = std::abs(a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w);
  return cosine > 1 - 1e-7f ? 0 : 2 * std::acos(cosine) / kDegrees;
}

Quat Nlerp(const Quat& from, const Quat& to, float weight) {
  const float t = Clamp01(weight);
  // A negative dot product means that -to, the same rotation, is nearer, so blending it takes the
  // shorter arc.
  const float toWeight = from.x * to.x + from.y * to.y + from.z * to.z + from.w * to.w < 0 ? -t : t;
  return Quat{from.x * (1 - t) + to.x * toWeight, from.y * (1 - t) + to.y * toWeight,
              from.z * (1 - t) + to.z * toWeight, from.w * (1 - t) + to.w * toWeight}
      .Normalized();
}

Quat Slerp(const Quat& from, const Quat& to, float weight) {
  const float cosine = from.x * to.x + from.y * to.y + from.z * to.z + from.w * to.w;
  if (std::abs(cosine) > kSlerpMaxCosine) return Nlerp(from, to, weight);
  const float t = Clamp01(weight);
  const float angle = std::acos(std::abs(cosine));
  const float a = std::sin((1 - t) * angle);
  // The sign picks the shorter arc as in Nlerp. The usual division by sin(angle) is left to
  // Normalized.
  const float b = std::copysign(std::sin(t * angle), cosine);
  return Quat{from.x * a + to.x * b, from.y * a + to.y * b, from.z * a + to.z * b, from.w * a + to.w * b}.Normalized();
}

float Curve::Evaluate(float time) const {
  if (keys.empty()) return 0;
  if (time <= keys.front().time) return keys.front().value;
  if (time >= keys.back().time) return keys.back().value;
  // `time` now lies strictly between the first and the last key, so the search ends inside the
  // list and `width` is above zero. Of several keys at one time, the last starts the segment.
  size_t next = 1;
  while (keys[next].time <= time) ++next;
  const CurveKey& a = keys[next - 1];
  const CurveKey& b = keys[next];
  const float width = b.time - a.time;
  const float t = (time - a.time) / width;
  const float t2 = t * t;
  const float t3 = t2 * t;
  // Tangents are slopes per unit of time, so `width` scales them to the 0..1 range of t.
  return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * width * a.out + (3 * t2 - 2 * t3) * b.value +
         (t3 - t2) * width * b.in;
}

namespace {

template <size_t N>
bool ReadNumbers(const Value& from, float* const (&to)[N], Loader& loader) {
  // The count is checked before anything is written, so a list of another length leaves the
  // targets untouched.
  if (from.kind != Value::kList || from.items.size() != N) return false;
  for (size_t i = 0; i < N; ++i)
    if (!Codec<float>::Read(from.items[i], *to[i], loader)) return false;
  return true;
}

void WriteNumbers(std::initializer_list<float> from, Value& to) {
  to.kind = Value::kList;
  for (const float number : from) Codec<float>::Write(number, to.items.emplace_back());
}

}  // namespace

bool Codec<Vec2>::Read(const Value& from, Vec2& to, Loader& loader) {
  return ReadNumbers(from, {&to.x, &to.y}, loader);
}
void Codec<Vec2>::Write(const Vec2& from, Value& to) {
  WriteNumbers({from.x, from.y}, to);
}

bool Codec<Vec3>::Read(const Value& from, Vec3& to, Loader& loader) {
  return ReadNumbers(from, {&to.x, &to.y, &to.z}, loader);
}
void Codec<Vec3>::Write(const Vec3& from, Value& to) {
  WriteNumbers({from.x, from.y, from.z}, to);
}

bool Codec<Quat>::Read(const Value& from, Quat& to, Loader& loader) {
  Vec3 angles;
  // The number of items tells the forms apart: three are Euler angles, four are the raw x, y, z, w
  // that Write stores.
  if (ReadNumbers(from, {&angles.x, &angles.y, &angles.z}, loader)) {
    to = Quat::Euler(angles);
    return true;
  }
  const bool isQuaternion = ReadNumbers(from, {&to.x, &to.y, &to.z, &to.w}, loader);
  to = to.Normalized();
  return isQuaternion;
}
void Codec<Quat>::Write(const Quat& from, Value& to) {
  WriteNumbers({from.x, from.y, from.z, from.w}, to);
}

std::optional<Color> Color::FromHex(std::string_view digits) {
  uint32_t number = 0;
  const char* end = digits.data() + digits.size();
  if (digits.size() != 6 && digits.size() != 8) return {};
  if (std::from_chars(digits.data(), end, number, 16).ptr != end) return {};
  // F5F3EE becomes F5F3EEFF, so both forms share the same shifts.
  if (digits.size() == 6) number = number << 8 | 0xff;
  const auto channel = [&](int shift) { return static_cast<float>(number >> shift & 0xff) / 255; };
  return Color{channel(24), channel(16), channel(8), channel(0)};
}

std::string Color::ToHex() const {
  std::string text;
  for (const float channel : {r, g, b, a}) {
    const int level = RoundToInt(Clamp01(channel) * 255);
    text += "0123456789ABCDEF"[level >> 4];
    text += "0123456789ABCDEF"[level & 15];
  }
  // There are always eight digits here, so a final FF is the alpha.
  return text.ends_with("FF") ? text.substr(0, 6) : text;
}

bool Codec<Color>::Read(const Value& from, Color& to, Loader& loader) {
  if (from.kind != Value::kText) return false;
  const size_t slash = from.text.find('/');
  Value name = from;
  name.text = from.text.substr(0, slash);
  if (const Value* constant = loader.Constant(name)) {
    if (constant->text.substr(0, constant->text.find('/')) == name.text || !Read(*constant, to, loader)) return false;
  } else if (const std::optional<Color> color = Color::FromHex(name.text)) {
    to = *color;
  } else {
    return false;
  }
  if (slash == std::string::npos) return true;
  name.text = from.text.substr(slash + 1);
  float alpha = 1;
  if (!Codec<float>::Read(name, alpha, loader)) return false;
  // Multiplies rather than replaces: a constant with alpha 0.5, read with /0.5, ends up at 0.25.
  to.a *= alpha;
  return true;
}
void Codec<Color>::Write(const Color& from, Value& to) {
  to.kind = Value::kText;
  to.text = from.ToHex();
}

}  // namespace engine
