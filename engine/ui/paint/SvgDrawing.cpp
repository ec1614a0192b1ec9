#include "engine/ui/paint/SvgDrawing.hpp"

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include FT_STROKER_H

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>
#include <span>
#include <stdexcept>
#include <type_traits>

#include "engine/math/Numbers.hpp"

namespace engine {

namespace {

std::string Attribute(const std::string& tag, const std::string& name, const std::string& fallback = "") {
  const size_t at = tag.find(" " + name + "=\"");
  if (at == std::string::npos) return fallback;
  const size_t begin = at + name.size() + 3;
  return tag.substr(begin, tag.find('"', begin) - begin);
}

float Number(std::string_view text, float fallback = 0) {
  float value = fallback;
  std::from_chars(text.data(), text.data() + text.size(), value);
  return value;
}

/// Path data of a rounded rectangle; with the largest radii it is an ellipse.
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

/// The geometry of a shape element as path data. Throws for any other element.
std::string PathData(const std::string& kind, const std::string& tag) {
  const auto text = [&](const char* name) { return Attribute(tag, name, "0") + " "; };
  const auto number = [&](const char* name, float fallback = 0) { return Number(Attribute(tag, name), fallback); };
  if (kind == "path") return Attribute(tag, "d");
  if (kind == "line") return "M" + text("x1") + text("y1") + text("x2") + text("y2");
  if (kind == "polyline") return "M" + Attribute(tag, "points");
  if (kind == "polygon") return "M" + Attribute(tag, "points") + "z";
  if (kind == "rect") {
    const float rx = number("rx");
    return RoundRect(number("x"), number("y"), number("width"), number("height"), rx, number("ry", rx));
  }
  if (kind != "circle" && kind != "ellipse") throw std::runtime_error("<" + kind + "> is not supported");
  const float rx = number(kind == "circle" ? "r" : "rx");
  const float ry = number(kind == "circle" ? "r" : "ry");
  return RoundRect(number("cx") - rx, number("cy") - ry, 2 * rx, 2 * ry, rx, ry);
}

/// Throws for attributes that would change the image if they were honoured.
void RejectUnsupportedAttributes(const std::string& tag) {
  for (const std::string name : {"transform", "style", "opacity", "fill-opacity", "stroke-opacity", "stroke-dasharray"})
    if (tag.find(" " + name + "=") != std::string::npos)
      throw std::runtime_error("the attribute " + name + " is not supported");
}

}  // namespace

/// Parses SVG path data into absolute moves, lines and cubic Bézier curves. Throws on a syntax error.
class SvgDrawing::PathReader {
 public:
  PathReader(const std::string& path, std::vector<Segment>& out)
      : cursor_(path.data()), end_(cursor_ + path.size()), out_(out) {}

  void Read() {
    char command = 0;
    for (SkipSeparators(); cursor_ != end_; SkipSeparators()) {
      const char before = command;
      const char last = static_cast<char>(std::toupper(before));
      if (std::isalpha(static_cast<unsigned char>(*cursor_)))
        command = *cursor_++;
      else if (last == 'Z')  // every other command repeats, but this one would consume nothing
        throw std::runtime_error("a path has a number after Z");
      relative_ = std::islower(static_cast<unsigned char>(command)) != 0;
      const char kind = static_cast<char>(std::toupper(command));
      if (out_.empty() && kind != 'M') throw std::runtime_error("a path must begin with M");
      if (last == 'Z' && kind != 'M') out_.push_back({'M', {pen_}});  // implicit start of the next subpath
      switch (kind) {
        case 'M':
          pen_ = start_ = ReadPoint();
          out_.push_back({'M', {pen_}});
          command = relative_ ? 'l' : 'L';
          break;
        case 'L': LineTo(ReadPoint()); break;
        case 'H': LineTo({(relative_ ? pen_.x : 0) + ReadNumber(), pen_.y}); break;
        case 'V': LineTo({pen_.x, (relative_ ? pen_.y : 0) + ReadNumber()}); break;
        case 'C':
        case 'S': {
          const Vec2 reflected = last == 'C' || last == 'S' ? pen_ * 2 - lastControl_ : pen_;
          const Vec2 a = kind == 'C' ? ReadPoint() : reflected;
          const Vec2 b = ReadPoint();
          CubicTo(a, b, ReadPoint());
          break;
        }
        case 'Q': {
          const Vec2 control = ReadPoint();
          const Vec2 to = ReadPoint();
          const Vec2 from = pen_;
          CubicTo(from + (control - from) * (2 / 3.0f), to + (control - to) * (2 / 3.0f), to);
          break;
        }
        case 'A': ArcTo(); break;
        case 'Z':
          out_.push_back({'Z', {}});
          pen_ = start_;
          break;
        default: throw std::runtime_error(std::string("a path has the unknown command ") + command);
      }
    }
  }

 private:
  void SkipSeparators() {
    while (cursor_ != end_ && (std::isspace(static_cast<unsigned char>(*cursor_)) || *cursor_ == ',')) ++cursor_;
  }
  float ReadNumber() {
    SkipSeparators();
    float value = 0;
    const auto [end, error] = std::from_chars(cursor_, end_, value);
    if (error != std::errc())
      throw std::runtime_error("a path lacks a number at '" + std::string(cursor_, std::min(cursor_ + 20, end_)) + "'");
    cursor_ = end;
    return value;
  }
  bool ReadFlag() {  // flags need no separator: "0 01.5 2"
    SkipSeparators();
    return cursor_ != end_ && *cursor_++ == '1';
  }
  Vec2 ReadPoint() {
    const float x = ReadNumber();
    const Vec2 point(x, ReadNumber());
    return relative_ ? pen_ + point : point;
  }
  void LineTo(Vec2 to) {
    out_.push_back({'L', {to}});
    pen_ = to;
  }
  void CubicTo(Vec2 a, Vec2 b, Vec2 to) {
    out_.push_back({'C', {a, b, to}});
    lastControl_ = b;
    pen_ = to;
  }

  /// Converts from endpoint to centre form (SVG 2, appendix B.2.4), then to Bézier curves of at most 90 degrees.
  void ArcTo() {
    float rx = std::abs(ReadNumber());
    float ry = std::abs(ReadNumber());
    const float rotation = ReadNumber() * kDegrees;
    const bool isLarge = ReadFlag();
    const bool isSweep = ReadFlag();
    const Vec2 to = ReadPoint();
    if (rx == 0 || ry == 0 || to == pen_) return LineTo(to);
    const float c = std::cos(rotation);
    const float s = std::sin(rotation);
    const Vec2 half = (pen_ - to) / 2.0f;
    const Vec2 p{c * half.x + s * half.y, -s * half.x + c * half.y};
    const float lambda = Square(p.x / rx) + Square(p.y / ry);
    if (lambda > 1) {
      rx *= std::sqrt(lambda);
      ry *= std::sqrt(lambda);
    }
    const float a = Square(rx * p.y) + Square(ry * p.x);
    const float k = (isLarge == isSweep ? -1.0f : 1.0f) * std::sqrt(std::max(0.0f, (Square(rx * ry) - a) / a));
    const Vec2 q{k * rx * p.y / ry, -k * ry * p.x / rx};
    const Vec2 center = Vec2{c * q.x - s * q.y, s * q.x + c * q.y} + (pen_ + to) / 2.0f;
    const float from = std::atan2((p.y - q.y) / ry, (p.x - q.x) / rx);
    float sweep = std::atan2((-p.y - q.y) / ry, (-p.x - q.x) / rx) - from;
    if (isSweep && sweep < 0) sweep += 2 * kPi;
    if (!isSweep && sweep > 0) sweep -= 2 * kPi;
    const int pieces = std::max(1, static_cast<int>(std::ceil(std::abs(sweep) / (kPi / 2) - 1e-3f)));
    const float step = sweep / static_cast<float>(pieces);
    const float controlLength = 4 / 3.0f * std::tan(step / 4);
    const auto onArc = [&](float angle, float along) {
      const Vec2 u{rx * (std::cos(angle) - along * std::sin(angle)), ry * (std::sin(angle) + along * std::cos(angle))};
      return center + Vec2{c * u.x - s * u.y, s * u.x + c * u.y};
    };
    for (int i = 0; i < pieces; ++i) {
      const float angle = from + step * static_cast<float>(i);
      CubicTo(onArc(angle, controlLength), onArc(angle + step, -controlLength),
              i + 1 == pieces ? to : onArc(angle + step, 0));
    }
  }

  const char* cursor_;
  const char* end_;
  std::vector<Segment>& out_;
  Vec2 pen_;
  Vec2 start_;
  Vec2 lastControl_;
  bool relative_ = false;
};

SvgDrawing::Shape SvgDrawing::ReadStyle(const std::string& tag, Shape inherited) {
  Shape shape = std::move(inherited);
  const auto readPaint = [&](const char* name, bool& enabled, Color& color) {
    const std::string value = Attribute(tag, name);
    if (value.empty()) return;
    enabled = value != "none";
    if (value[0] != '#') return;
    if (const std::optional<Color> parsed = Color::FromHex(std::string_view(value).substr(1))) color = *parsed;
    colored_ = true;
  };
  readPaint("fill", shape.hasFill, shape.fill);
  readPaint("stroke", shape.hasStroke, shape.stroke);
  shape.width = Number(Attribute(tag, "stroke-width"), shape.width);
  shape.round = Attribute(tag, "stroke-linecap", shape.round ? "round" : "butt") == "round";
  return shape;
}

SvgDrawing SvgDrawing::Read(const std::string& text, Report& report) {
  constexpr std::string_view kIconFrame = "M0 0h24v24H0z";  // an invisible path in every file of the icon set
  SvgDrawing drawing;
  std::vector<Shape> styles(1);  // of the open <svg> and <g> elements
  size_t begin = 0;
  try {
    for (size_t end = 0; (begin = text.find('<', end)) != std::string::npos;) {
      end = text.find(text.compare(begin, 4, "<!--") == 0 ? "-->" : ">", begin);
      std::string tag = text.substr(begin, end - begin);
      std::ranges::replace_if(
          tag, [](unsigned char c) { return std::isspace(c); }, ' ');
      const std::string kind = tag.substr(1, tag.find_first_of(" /", 2) - 1);
      if (kind == "/g" && styles.size() > 1) styles.pop_back();
      if (kind.find_first_of("/!?") == 0 || kind == "title" || kind == "desc") continue;

      RejectUnsupportedAttributes(tag);
      Shape shape = drawing.ReadStyle(tag, styles.back());
      if (kind == "svg") {
        const std::string box = Attribute(tag, "viewBox", "0 0 24 24");
        const size_t heightAt = box.rfind(' ');
        const size_t widthAt = box.rfind(' ', heightAt - 1);
        drawing.viewBox_ = {Number(box.substr(widthAt + 1)), Number(box.substr(heightAt + 1))};
        drawing.nominalSize_ = {Number(Attribute(tag, "width"), drawing.viewBox_.x),
                                Number(Attribute(tag, "height"), drawing.viewBox_.y)};
      }
      if (kind == "svg" || kind == "g") {
        if (!tag.ends_with('/')) styles.push_back(shape);
        continue;
      }
      const std::string path = PathData(kind, tag);
      if (path == kIconFrame) continue;
      PathReader(path, shape.path).Read();
      if (!shape.path.empty()) drawing.shapes_.push_back(std::move(shape));
    }
  } catch (const std::runtime_error& error) {
    const auto line = std::ranges::count(std::string_view(text).substr(0, begin), '\n') + 1;
    report.Add(static_cast<int>(line), error.what());
    return drawing;
  }
  if (drawing.shapes_.empty()) report.Add(1, "there is nothing to draw");
  return drawing;
}

/// Fills and strokes shapes with FreeType and composites them into one bitmap. FreeType works in 64ths of a pixel.
class SvgDrawing::Rasterizer {
 public:
  Rasterizer(int width, int height, int channels, Vec2 viewBox)
      : width_(width),
        height_(height),
        channels_(static_cast<size_t>(channels)),
        pixels_(static_cast<size_t>(width * height) * channels_),
        mask_(static_cast<size_t>(width * height)) {
    const Vec2 size{static_cast<float>(width), static_cast<float>(height)};
    scale_ = std::min(size.x / viewBox.x, size.y / viewBox.y);
    offset_ = (size - viewBox * scale_) / 2.0f;
    FT_Init_FreeType(&library_);
  }
  ~Rasterizer() { FT_Done_FreeType(library_); }
  Rasterizer(const Rasterizer&) = delete;

  void Fill(const Shape& shape) {
    using Tag = std::remove_pointer_t<decltype(FT_Outline::tags)>;  // FreeType 2.13.3 has made both unsigned
    using Index = std::remove_pointer_t<decltype(FT_Outline::contours)>;
    std::vector<FT_Vector> points;
    std::vector<Tag> tags;
    std::vector<Index> contourEnds;
    for (const Segment& segment : shape.path) {
      if (segment.kind == 'M' && !points.empty()) contourEnds.push_back(static_cast<Index>(points.size() - 1));
      const size_t count = PointCount(segment);
      for (size_t i = 0; i < count; ++i) {
        points.push_back(ToFreeType(segment.points[i]));
        tags.push_back(i + 1 < count ? FT_CURVE_TAG_CUBIC : FT_CURVE_TAG_ON);
      }
    }
    contourEnds.push_back(static_cast<Index>(points.size() - 1));
    FT_Outline outline{static_cast<Index>(contourEnds.size()),
                       static_cast<Index>(points.size()),
                       points.data(),
                       tags.data(),
                       contourEnds.data(),
                       0};
    Composite(outline, shape.fill);
  }

  void Stroke(const Shape& shape, float width) {
    constexpr FT_Fixed kMiterLimit = 4 << 16;
    FT_Stroker stroker = nullptr;
    FT_Stroker_New(library_, &stroker);
    FT_Stroker_Set(stroker, std::lround(width * scale_ * 32),
                   shape.round ? FT_STROKER_LINECAP_ROUND : FT_STROKER_LINECAP_BUTT,
                   shape.round ? FT_STROKER_LINEJOIN_ROUND : FT_STROKER_LINEJOIN_MITER_FIXED, kMiterLimit);
    for (auto begin = shape.path.begin(); begin != shape.path.end();) {
      const auto end = std::find_if(begin + 1, shape.path.end(), [](const Segment& next) { return next.kind == 'M'; });
      AddSubpath(stroker, {begin, end});
      begin = end;
    }
    FT_UInt points = 0;
    FT_UInt contours = 0;
    FT_Stroker_GetCounts(stroker, &points, &contours);
    FT_Outline outline{};
    FT_Outline_New(library_, points, static_cast<FT_Int>(contours), &outline);
    outline.n_points = outline.n_contours = 0;
    FT_Stroker_Export(stroker, &outline);
    Composite(outline, shape.stroke);
    FT_Outline_Done(library_, &outline);
    FT_Stroker_Done(stroker);
  }

  std::vector<uint8_t> TakePixels() { return std::move(pixels_); }

 private:
  static size_t PointCount(const Segment& segment) {
    if (segment.kind == 'Z') return 0;
    return segment.kind == 'C' ? 3 : 1;
  }

  FT_Vector ToFreeType(Vec2 point) const {  // its y axis points up
    const Vec2 pixel = offset_ + point * scale_;
    return {std::lround(pixel.x * 64), std::lround((static_cast<float>(height_) - pixel.y) * 64)};
  }

  void AddSubpath(FT_Stroker stroker, std::span<const Segment> subpath) const {
    constexpr FT_Pos kMinStep = 2;  // the stroker skips shorter steps, and crashes on a subpath without any
    FT_Vector pen = ToFreeType(subpath.front().points[0]);
    FT_Stroker_BeginSubPath(stroker, &pen, subpath.back().kind != 'Z');
    bool isDot = true;
    for (const Segment& segment : subpath.subspan(1)) {
      FT_Vector points[3];
      for (size_t i = 0; i < PointCount(segment); ++i) {
        points[i] = ToFreeType(segment.points[i]);
        isDot = isDot && std::abs(points[i].x - pen.x) < kMinStep && std::abs(points[i].y - pen.y) < kMinStep;
        pen = points[i];
      }
      if (segment.kind == 'L') FT_Stroker_LineTo(stroker, &points[0]);
      if (segment.kind == 'C') FT_Stroker_CubicTo(stroker, &points[0], &points[1], &points[2]);
    }
    FT_Vector beside{pen.x + kMinStep, pen.y};
    if (isDot) FT_Stroker_LineTo(stroker, &beside);
    FT_Stroker_EndSubPath(stroker);
  }

  void Composite(FT_Outline& outline, const Color& color) {
    std::fill(mask_.begin(), mask_.end(), 0);
    FT_Bitmap bitmap{};
    bitmap.rows = static_cast<unsigned>(height_);
    bitmap.width = static_cast<unsigned>(width_);
    bitmap.pitch = width_;
    bitmap.buffer = mask_.data();
    bitmap.num_grays = 256;
    bitmap.pixel_mode = FT_PIXEL_MODE_GRAY;
    FT_Outline_Get_Bitmap(library_, &outline, &bitmap);
    const float source[] = {color.r, color.g, color.b, 1};
    for (size_t i = 0; i < mask_.size(); ++i)
      for (size_t k = 0; mask_[i] && k < channels_; ++k) {
        const float coverage = static_cast<float>(mask_[i]) / 255 * color.a;
        uint8_t& pixel = pixels_[i * channels_ + k];
        const float value = channels_ == 1 ? 1 : source[k];
        pixel = static_cast<uint8_t>(std::lround(static_cast<float>(pixel) * (1 - coverage) + 255 * value * coverage));
      }
  }

  const int width_;
  const int height_;
  const size_t channels_;
  std::vector<uint8_t> pixels_;
  std::vector<uint8_t> mask_;
  float scale_ = 1;
  Vec2 offset_;
  FT_Library library_ = nullptr;
};

std::vector<uint8_t> SvgDrawing::Render(int width, int height, float lineWidth) const {
  Rasterizer rasterizer(width, height, colored_ ? 4 : 1, viewBox_);
  for (const Shape& shape : shapes_) {
    if (shape.hasFill) rasterizer.Fill(shape);
    if (shape.hasStroke) rasterizer.Stroke(shape, lineWidth > 0 && !colored_ ? lineWidth : shape.width);
  }
  return rasterizer.TakePixels();
}

}  // namespace engine
