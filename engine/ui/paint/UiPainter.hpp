#pragma once
#include <functional>
#include <span>

#include "engine/math/Rect.hpp"
#include "engine/render/Picture.hpp"
#include "engine/ui/Length.hpp"
#include "engine/ui/paint/Atlas.hpp"
#include "engine/ui/paint/Brush.hpp"

namespace engine {

/// A place on the screen in pixels: x and y are its upper left corner, y runs down.
using PixelRect = Rect;

/// A box with round corners that shapes what is painted into it.
struct RoundBox {
  PixelRect box;
  Margins radii = {};  ///< of the upper left, upper right, lower right and lower left corner
  float stroke = 0;    ///< 0: filled; else only its border, this wide
  bool soft = false;   ///< smooth edges, for what doesn't stand on whole pixels

  bool IsPlain() const { return radii == Margins{} && stroke == 0 && !soft; }
};

/// How pixels of an unturned, unzoomed screen reach the real one.
struct Affine {
  Vec2 x{1, 0}, y{0, 1}, at;

  Vec2 operator()(Vec2 p) const { return at + x * p.x + y * p.y; }
  bool IsPlain() const { return x.x == 1 && x.y == 0 && y.x == 0 && y.y == 1; }  ///< neither turned nor scaled
  bool IsStraight() const { return x.y == 0 && y.x == 0; }
  float Scale() const;
  /// First the turn and scaling about a point, then this.
  Affine About(Vec2 point, float degrees, Vec2 scale) const;
};

/// One corner of a triangle of the interface.
struct PaintVertex {
  enum Source : uint8_t { kNone, kLetter, kSprite, kIcon, kPicture, kDrawn };

  Vec2 position, uv;
  uint8_t color[4];  ///< multiplied by its alpha
  Vec2 local, half;  ///< place in the round box, from its middle, and half its size
  float radius;      ///< below 0: no round box
  float stroke;
  uint8_t source, page, grey, unused;
};

/// Turns rectangles, pictures, letters and lines into triangles, in the order in which they lie over each other. Needs
/// no graphics card.
class UiPainter {
 public:
  void Clear();

  // ---- what rules all that follows, until it is taken back ----
  void PushClip(const RoundBox& shape);
  void PopClip() { clips_.pop_back(); }
  /// Darkens and fades each triangle by itself: what lies behind others shows through.
  void PushTint(float brightness, float alpha);
  void PopTint() { tints_.pop_back(); }
  /// What follows is painted aside and laid over the picture as one, so that nothing shows through while it fades.
  void BeginGroup(float alpha);
  void EndGroup();
  void SetGrey(float amount);  ///< how far colours fade to grey, until it is set again
  void PushTransform(const Affine& transform) { transforms_.push_back(transform); }
  void PopTransform() { transforms_.pop_back(); }
  const Affine& Transform() const { return transforms_.back(); }

  // ---- painting ----
  void Fill(const RoundBox& shape, const Brush& brush) { Fill(shape.box, shape, brush); }
  void Fill(const PixelRect& part, const RoundBox& shape, const Brush& brush);  ///< only a part of the shape
  void Sprite(const PixelRect& place, const AtlasPicture& picture, const RoundBox& shape, const Brush& tint);
  /// One colour through a mask of the atlas of letters.
  void Mask(const PixelRect& place, const AtlasPicture& mask, const Color& color, bool isLetter);
  /// A picture of its own, that the atlas can't hold; `uv` is the part of it that is shown. What cameras draw is
  /// `premultiplied` by its alpha.
  void Picture(const PixelRect& place, const Asset<engine::Picture>& picture, const Rect& uv, const RoundBox& shape,
               const Brush& tint, bool premultiplied = false);
  /// Triangles of any shape; `uv` counts from the lower left corner of the picture, which may be none.
  struct MeshCorner {
    Vec2 position, uv;
    Color color;
  };
  void Triangles(std::span<const MeshCorner> points, std::span<const uint32_t> corners,
                 const Asset<engine::Picture>& picture);
  /// What has been painted so far, blurred; `radius` in pixels.
  void Blur(const PixelRect& place, float radius, const Color& tint);
  void Line(std::span<const Vec2> points, float width, bool closed, const Color& color);
  /// A part of a ring. Degrees from the right, anticlockwise.
  void Arc(Vec2 center, float radius, float from, float to, float width, const Color& color);
  /// Cuts what is painted while it lasts to a part of a turn about a point: round fills. Degrees as in Arc.
  void PushSector(Vec2 center, float from, float to);
  void PopSector() { sector_ = {}; }

  /// Lets a function see and recolour the triangles since `first`. Colours aren't multiplied by alpha.
  struct ColoredVertex {
    Vec2 position;
    Color color;
  };
  void Recolor(size_t first, const std::function<void(std::span<ColoredVertex>)>& change);

  struct Command {
    enum Kind : uint8_t { kTriangles, kBeginGroup, kEndGroup, kBlur } kind = kTriangles;
    size_t first = 0, end = 0;  ///< corners
    Asset<engine::Picture> picture = nullptr;
    PixelRect area = {};
    float amount = 0;  ///< alpha, or radius
    float grey = 0;
    Color color = {};
  };
  const std::vector<PaintVertex>& Vertices() const { return vertices_; }
  const std::vector<uint32_t>& Corners() const { return corners_; }
  const std::vector<Command>& Commands() const { return commands_; }

 private:
  /// Where colours and texels of a piece come from. Both are spread over `place`.
  struct Ink {
    PixelRect place;
    const Brush* brush;
    uint8_t source = PaintVertex::kNone, page = 0;
    Vec2 uvCorner = {}, uvSize = {};
  };
  struct Mold {
    Vec2 center, half;
    float radius = -1, stroke = 0;
  };
  struct ClipState {
    PixelRect rect;
    RoundBox round;
  };
  struct Sector {
    bool on = false;
    Vec2 center;
    float from = 0, to = 0;
  };

  void Paint(const PixelRect& part, const RoundBox& shape, const Ink& ink);
  // A convex piece of a box on its way to triangles: cut to the sector, to bands of colour, and given its vertices.
  void Piece(std::span<const Vec2> corners, const Mold& mold, const Ink& ink);
  void Shade(std::span<const Vec2> corners, const Mold& mold, const Ink& ink);
  void Shape(std::span<const Vec2> corners, const Mold& mold, const Ink& ink);
  void Emit(std::span<const PaintVertex> polygon);                        ///< cut to the clip
  void Round(std::span<const PaintVertex> polygon, Vec2 low, Vec2 high);  ///< and to its round corners
  void EmitWhole(std::span<const PaintVertex> polygon);
  void Interrupt(const Command& command);
  void Use(const Asset<engine::Picture>& picture);
  void Pack(const Color& premultiplied, uint8_t* to) const;

  std::vector<PaintVertex> vertices_;
  std::vector<uint32_t> corners_;
  std::vector<Command> commands_{{}};
  std::vector<ClipState> clips_{kNoClip};
  std::vector<Color> tints_{{1, 1, 1, 1}};
  std::vector<Affine> transforms_{{}};
  std::vector<std::pair<size_t, size_t>> groups_;  ///< open ones: command and first vertex
  Sector sector_;
  uint8_t grey_ = 0;
  static const ClipState kNoClip;
};

}  // namespace engine
