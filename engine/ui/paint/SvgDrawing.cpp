#include "engine/ui/paint/SvgDrawing.hpp"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_STROKER_H

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>
#include <stdexcept>

#include "engine/math/Numbers.hpp"

namespace engine {

namespace {

std::string Attribute(const std::string& tag, const std::string& name, const std::string& otherwise = "") {
  const size_t at = tag.find(" " + name + "=\"");
  if (at == std::string::npos) return otherwise;
  const size_t begin = at + name.size() + 3;
  return tag.substr(begin, tag.find('"', begin) - begin);
}

float Number(std::string_view text, float otherwise = 0) {
  float value = otherwise;
  std::from_chars(text.data(), text.data() + text.size(), value);
  return value;
}

/// The outline of a rectangle with round corners, or of an ellipse when these are as large as it allows.
std::string RoundRect(float x, float y, float width, float height, float rx, float ry) {
  std::string path;
  const auto add = [&](char command, std::initializer_list<float> numbers) {
    path += command;
    char text[32];
    for (const float number : numbers) {
      path.append(text, std::to_chars(text, text + sizeof text, number).ptr);
      path += ' ';
    }
  };
  add('M', {x + rx, y});
  add('h', {width - 2 * rx});
  add('a', {rx, ry, 0, 0, 1, rx, ry});
  add('v', {height - 2 * ry});
  add('a', {rx, ry, 0, 0, 1, -rx, ry});
  add('h', {2 * rx - width});
  add('a', {rx, ry, 0, 0, 1, -rx, -ry});
  add('v', {2 * ry - height});
  add('a', {rx, ry, 0, 0, 1, rx, -ry});
  return path + 'z';
}

}  // namespace

class SvgDrawing::PathReader {
 public:
  PathReader(const std::string& path, std::vector<Segment>& out)
      : at_(path.data()), end_(at_ + path.size()), out_(out) {}

  void Read() {
    char command = 0;
    for (Skip(); at_ != end_; Skip()) {
      const char before = command;
      if (std::isalpha(static_cast<unsigned char>(*at_))) command = *at_++;
      relative_ = std::islower(static_cast<unsigned char>(command)) != 0;
      const char kind = static_cast<char>(std::toupper(command));
      const char last = static_cast<char>(std::toupper(before));
      switch (kind) {
        case 'M':
          pen_ = start_ = Point();
          out_.push_back({'M', {pen_}});
          command = relative_ ? 'l' : 'L';
          break;
        case 'L': Line(Point()); break;
        case 'H': Line({(relative_ ? pen_.x : 0) + Next(), pen_.y}); break;
        case 'V': Line({pen_.x, (relative_ ? pen_.y : 0) + Next()}); break;
        case 'C':
        case 'S': {
          const Vec2 a = kind == 'C' ? Point() : last == 'C' || last == 'S' ? pen_ * 2 - handle_ : pen_;
          const Vec2 b = Point();
          Curve(a, b, Point());
          break;
        }
        case 'Q': {
          const Vec2 handle = Point(), to = Point(), from = pen_;
          Curve(from + (handle - from) * (2 / 3.0f), to + (handle - to) * (2 / 3.0f), to);
          break;
        }
        case 'A': Arc(); break;
        case 'Z':
          out_.push_back({'Z', {}});
          pen_ = start_;
          break;
        default: throw std::runtime_error(std::string("a path has the unknown command ") + command);
      }
    }
  }

 private:
  void Skip() {
    while (at_ != end_ && (std::isspace(static_cast<unsigned char>(*at_)) || *at_ == ',')) ++at_;
  }
  float Next() {
    Skip();
    float value = 0;
    const auto [end, error] = std::from_chars(at_, end_, value);
    if (error != std::errc())
      throw std::runtime_error("a path lacks a number at '" + std::string(at_, std::min(at_ + 20, end_)) + "'");
    at_ = end;
    return value;
  }
  bool Flag() {  // flags may stand without a blank behind them: "0 01.5 2"
    Skip();
    return at_ != end_ && *at_++ == '1';
  }
  Vec2 Point() {
    const float x = Next();
    const Vec2 point(x, Next());
    return relative_ ? pen_ + point : point;
  }
  void Line(Vec2 to) {
    out_.push_back({'L', {to}});
    pen_ = to;
  }
  void Curve(Vec2 a, Vec2 b, Vec2 to) {
    out_.push_back({'C', {a, b, to}});
    handle_ = b;
    pen_ = to;
  }

  /// From end points to centre, as in appendix B.2.4 of the SVG standard; then curves of a quarter turn at most.
  void Arc() {
    float rx = std::abs(Next()), ry = std::abs(Next());
    const float turn = Next() * kDegrees;
    const bool isLarge = Flag(), isSweep = Flag();
    const Vec2 to = Point();
    if (rx == 0 || ry == 0 || to == pen_) return Line(to);
    const float c = std::cos(turn), s = std::sin(turn);
    const Vec2 half = (pen_ - to) / 2.0f, p{c * half.x + s * half.y, -s * half.x + c * half.y};
    const float reach = Square(p.x / rx) + Square(p.y / ry);
    if (reach > 1) rx *= std::sqrt(reach), ry *= std::sqrt(reach);
    const float a = Square(rx * p.y) + Square(ry * p.x);
    const float k = (isLarge == isSweep ? -1.0f : 1.0f) * std::sqrt(std::max(0.0f, (Square(rx * ry) - a) / a));
    const Vec2 q{k * rx * p.y / ry, -k * ry * p.x / rx};
    const Vec2 center = Vec2{c * q.x - s * q.y, s * q.x + c * q.y} + (pen_ + to) / 2.0f;
    const float from = std::atan2((p.y - q.y) / ry, (p.x - q.x) / rx);
    float sweep = std::atan2((-p.y - q.y) / ry, (-p.x - q.x) / rx) - from;
    if (isSweep && sweep < 0) sweep += 2 * kPi;
    if (!isSweep && sweep > 0) sweep -= 2 * kPi;
    const int pieces = std::max(1, static_cast<int>(std::ceil(std::abs(sweep) / (kPi / 2) - 1e-3f)));
    const float step = sweep / static_cast<float>(pieces), arm = 4 / 3.0f * std::tan(step / 4);
    const auto onArc = [&](float angle, float along) {
      const Vec2 u{rx * (std::cos(angle) - along * std::sin(angle)), ry * (std::sin(angle) + along * std::cos(angle))};
      return center + Vec2{c * u.x - s * u.y, s * u.x + c * u.y};
    };
    for (int i = 0; i < pieces; ++i) {
      const float angle = from + step * static_cast<float>(i);
      Curve(onArc(angle, arm), onArc(angle + step, -arm), i + 1 == pieces ? to : onArc(angle + step, 0));
    }
  }

  const char* at_;
  const char* end_;
  std::vector<Segment>& out_;
  Vec2 pen_, start_, handle_;
  bool relative_ = false;
};

SvgDrawing SvgDrawing::Read(const std::string& text, Report& report) {
  SvgDrawing drawing;
  Shape base;
  for (size_t at = 0; (at = text.find('<', at)) != std::string::npos; ++at) {
    std::string tag = text.substr(at, text.find('>', at) - at);
    std::replace_if(
        tag.begin(), tag.end(), [](unsigned char c) { return std::isspace(c); }, ' ');
    const std::string kind = tag.substr(1, tag.find_first_of(" />", 1) - 1);
    const bool isTop = kind == "svg";
    if (!isTop && kind != "path" && kind != "circle" && kind != "ellipse" && kind != "rect") continue;
    Shape shape = base;
    const auto paint = [&](const char* name, bool& has, Color& color) {
      const std::string value = Attribute(tag, name);
      if (value.empty()) return;
      has = value != "none";
      if (value[0] != '#') return;
      if (const std::optional<Color> named = Color::FromHex(std::string_view(value).substr(1))) color = *named;
      drawing.colored_ = true;
    };
    paint("fill", shape.hasFill, shape.fill);
    paint("stroke", shape.hasStroke, shape.stroke);
    const auto number = [&](const char* name, float otherwise = 0) { return Number(Attribute(tag, name), otherwise); };
    shape.width = number("stroke-width", base.width);
    shape.round = Attribute(tag, "stroke-linecap", base.round ? "round" : "butt") == "round";
    if (isTop) {
      shape.round = !Attribute(tag, "stroke-linecap").empty();
      const std::string box = Attribute(tag, "viewBox", "0 0 24 24");
      const size_t height = box.rfind(' '), width = box.rfind(' ', height - 1);
      drawing.size_ = {Number(std::string_view(box).substr(width + 1)),
                       Number(std::string_view(box).substr(height + 1))};
      drawing.shown_ = {number("width", drawing.size_.x), number("height", drawing.size_.y)};
      base = shape;
      continue;
    }
    std::string path = Attribute(tag, "d");
    if (path == "M0 0h24v24H0z") continue;  // the invisible frame of the icon set
    if (kind == "rect") {
      const float rx = number("rx");
      path = RoundRect(number("x"), number("y"), number("width"), number("height"), rx, number("ry", rx));
    } else if (kind != "path") {
      const float rx = kind == "circle" ? number("r") : number("rx"), ry = kind == "circle" ? rx : number("ry");
      path = RoundRect(number("cx") - rx, number("cy") - ry, 2 * rx, 2 * ry, rx, ry);
    }
    try {
      PathReader(path, shape.path).Read();
    } catch (const std::exception& error) {
      report.Add(static_cast<int>(std::count(text.begin(), text.begin() + static_cast<std::ptrdiff_t>(at), '\n')) + 1,
                 error.what());
      return drawing;
    }
    if (!shape.path.empty()) drawing.shapes_.push_back(std::move(shape));
  }
  if (drawing.shapes_.empty()) report.Add(1, "there is nothing to draw");
  return drawing;
}

namespace {

/// Lays outlines over each other on a picture.
class Sheet {
 public:
  Sheet(int width, int height, int channels)
      : width_(width),
        height_(height),
        channels_(static_cast<size_t>(channels)),
        pixels_(static_cast<size_t>(width * height) * channels_),
        mask_(static_cast<size_t>(width * height)) {
    FT_Init_FreeType(&library);
  }
  ~Sheet() { FT_Done_FreeType(library); }
  Sheet(const Sheet&) = delete;

  void Blend(FT_Outline& outline, const Color& color) {
    std::fill(mask_.begin(), mask_.end(), 0);
    FT_Bitmap bitmap{};
    bitmap.rows = static_cast<unsigned>(height_);
    bitmap.width = static_cast<unsigned>(width_);
    bitmap.pitch = width_;
    bitmap.buffer = mask_.data();
    bitmap.num_grays = 256;
    bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
    FT_Outline_Get_Bitmap(library, &outline, &bitmap);
    const float parts[] = {color.r, color.g, color.b, 1};
    for (size_t i = 0; i < mask_.size(); ++i)
      for (size_t k = 0; mask_[i] && k < channels_; ++k) {
        const float cover = static_cast<float>(mask_[i]) / 255 * color.a;
        uint8_t& old = pixels_[i * channels_ + k];
        const float value = channels_ == 1 ? 1 : parts[k];
        old = static_cast<uint8_t>(std::lround(static_cast<float>(old) * (1 - cover) + 255 * value * cover));
      }
  }
  std::vector<uint8_t> Take() { return std::move(pixels_); }

  FT_Library library = nullptr;

 private:
  const int width_, height_;
  const size_t channels_;
  std::vector<uint8_t> pixels_, mask_;
};

}  // namespace

std::vector<uint8_t> SvgDrawing::Render(int width, int height, float lineWidth) const {
  Sheet sheet(width, height, colored_ ? 4 : 1);
  const float scale = std::min(static_cast<float>(width) / size_.x, static_cast<float>(height) / size_.y);
  const Vec2 shift = (Vec2{static_cast<float>(width), static_cast<float>(height)} - size_ * scale) / 2.0f;
  const auto at = [&](Vec2 p) {  // FreeType's y axis points up, the rows of its bitmaps run down
    const Vec2 pixel = shift + p * scale;
    return FT_Vector{std::lround(pixel.x * 64), std::lround((static_cast<float>(height) - pixel.y) * 64)};
  };
  for (const Shape& shape : shapes_) {
    if (shape.hasFill) {
      std::vector<FT_Vector> points;
      std::vector<char> tags;
      std::vector<short> ends;
      for (const Segment& segment : shape.path) {
        if (segment.kind == 'M' && !points.empty()) ends.push_back(static_cast<short>(points.size() - 1));
        if (segment.kind == 'Z') continue;
        const size_t count = segment.kind == 'C' ? 3 : 1;
        for (size_t i = 0; i < count; ++i) {
          points.push_back(at(segment.points[i]));
          tags.push_back(i + 1 < count ? FT_CURVE_TAG_CUBIC : FT_CURVE_TAG_ON);
        }
      }
      ends.push_back(static_cast<short>(points.size() - 1));
      FT_Outline outline{static_cast<short>(ends.size()),
                         static_cast<short>(points.size()),
                         points.data(),
                         tags.data(),
                         ends.data(),
                         0};
      sheet.Blend(outline, shape.fill);
    }
    if (!shape.hasStroke) continue;
    FT_Stroker stroker = nullptr;
    FT_Stroker_New(sheet.library, &stroker);
    const float line = lineWidth > 0 && !colored_ ? lineWidth : shape.width;
    FT_Stroker_Set(stroker, std::lround(line * scale * 32),
                   shape.round ? FT_STROKER_LINECAP_ROUND : FT_STROKER_LINECAP_BUTT,
                   shape.round ? FT_STROKER_LINEJOIN_ROUND : FT_STROKER_LINEJOIN_MITER_FIXED, 4 << 16);
    constexpr FT_Pos kLeastStep = 2;  // 64ths of a pixel; FreeType skips less, and crashes on a line of nothing
    FT_Vector pen{};
    bool isDot = false;  // the line has made no step that counts
    for (size_t i = 0; i < shape.path.size(); ++i) {
      const Segment& segment = shape.path[i];
      FT_Vector p[3] = {at(segment.points[0]), at(segment.points[1]), at(segment.points[2])};
      const auto next = std::find_if(shape.path.begin() + static_cast<std::ptrdiff_t>(i) + 1, shape.path.end(),
                                     [](const Segment& s) { return s.kind == 'M' || s.kind == 'Z'; });
      if (segment.kind == 'M') FT_Stroker_BeginSubPath(stroker, &p[0], next == shape.path.end() || next->kind == 'M');
      if (segment.kind == 'L') FT_Stroker_LineTo(stroker, &p[0]);
      if (segment.kind == 'C') FT_Stroker_CubicTo(stroker, &p[0], &p[1], &p[2]);
      const bool isLast = i + 1 == shape.path.size() || shape.path[i + 1].kind == 'M';
      if (segment.kind == 'M') pen = p[0], isDot = true;
      for (size_t k = 0; k < (segment.kind == 'C' ? 3u : segment.kind == 'L' ? 1u : 0u); pen = p[k++])
        isDot = isDot && std::abs(p[k].x - pen.x) < kLeastStep && std::abs(p[k].y - pen.y) < kLeastStep;
      if (segment.kind != 'Z' && !isLast) continue;
      FT_Vector beside{pen.x + kLeastStep, pen.y};
      if (isDot) FT_Stroker_LineTo(stroker, &beside);
      FT_Stroker_EndSubPath(stroker);
    }
    FT_UInt points = 0, contours = 0;
    FT_Stroker_GetCounts(stroker, &points, &contours);
    FT_Outline outline{};
    FT_Outline_New(sheet.library, points, static_cast<FT_Int>(contours), &outline);
    outline.n_points = outline.n_contours = 0;
    FT_Stroker_Export(stroker, &outline);
    sheet.Blend(outline, shape.stroke);
    FT_Outline_Done(sheet.library, &outline);
    FT_Stroker_Done(stroker);
  }
  return sheet.Take();
}

}  // namespace engine
