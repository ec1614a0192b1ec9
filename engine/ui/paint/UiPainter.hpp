#pragma once
#include <functional>
#include <span>

#include "engine/math/Rect.hpp"
#include "engine/render/Picture.hpp"
#include "engine/ui/paint/Atlas.hpp"
#include "engine/ui/paint/Brush.hpp"
#include "engine/ui/paint/Length.hpp"

namespace engine {

/// A screen rectangle in pixels: x and y are the upper left corner, and y points down.
using PixelRect = Rect;

/// A rounded rectangle that masks what is painted into it.
struct RoundBox {
  PixelRect box;
  Margins radii = {};  ///< of the upper left, upper right, lower right and lower left corner
  float stroke = 0;    ///< border width; 0: filled
  bool soft = false;   ///< anti-aliased edges, for boxes that aren't pixel-aligned

  bool IsPlain() const { return radii == Margins{} && stroke == 0 && !soft; }
};

/// A 2D affine transform in screen pixels.
struct Affine {
  Vec2 x{1, 0};
  Vec2 y{0, 1};
  Vec2 translation;

  Vec2 operator()(Vec2 p) const { return translation + x * p.x + y * p.y; }
  bool IsPlain() const { return x.x == 1 && x.y == 0 && y.x == 0 && y.y == 1; }  ///< translation only
  bool IsAxisAligned() const { return x.y == 0 && y.x == 0; }
  float Scale() const;
  /// Rotation and scale around a point, followed by this transform.
  Affine About(Vec2 point, float degrees, Vec2 scale) const;
};

/// A vertex of the UI batch.
struct PaintVertex {
  enum Source : uint8_t { kNone, kGlyph, kSprite, kIcon, kPicture, kPremultiplied };

  Vec2 position;
  Vec2 uv;
  uint8_t color[4];  ///< premultiplied
  Vec2 local;        ///< position relative to the centre of the rounded box
  Vec2 half;         ///< half size of that box
  float radius;      ///< below 0: no rounded box
  float stroke;
  uint8_t source;
  uint8_t page;
  uint8_t grey;
  uint8_t unused;
};

/// Tessellates rectangles, sprites, glyphs and lines into one triangle batch and a command list, in painter's order.
/// Clipping is done on the CPU (Sutherland-Hodgman), so it doesn't break the batch. Needs no GPU.
class UiPainter {
 public:
  void Clear();

  // ---- state stacks ----
  void PushClip(const RoundBox& shape);
  void PopClip() { clips_.pop_back(); }
  /// Multiplies vertex colours. Overlapping triangles show through each other; see BeginGroup.
  void PushTint(float brightness, float alpha);
  void PopTint() { tints_.pop_back(); }
  /// Group opacity: what follows is rendered offscreen and composited as one layer.
  void BeginGroup(float alpha);
  void EndGroup();
  void SetGrey(float amount);  ///< desaturation of what follows
  void PushTransform(const Affine& transform) { transforms_.push_back(transform); }
  void PopTransform() { transforms_.pop_back(); }
  const Affine& Transform() const { return transforms_.back(); }

  // ---- painting ----
  void Fill(const RoundBox& shape, const Brush& brush) { Fill(shape.box, shape, brush); }
  void Fill(const PixelRect& part, const RoundBox& shape, const Brush& brush);  ///< only `part` of the shape
  void Sprite(const PixelRect& rect, const AtlasRegion& picture, const RoundBox& shape, const Brush& tint);
  /// A solid colour through a coverage mask of the glyph atlas.
  void Mask(const PixelRect& rect, const AtlasRegion& mask, const Color& color, bool isGlyph);
  /// Draws the `uv` rectangle of a separate texture, which may break the batch. Render textures are `premultiplied`.
  void Picture(const PixelRect& rect, const Asset<engine::Picture>& picture, const Rect& uv, const RoundBox& shape,
               const Brush& tint, bool premultiplied = false);
  /// An indexed triangle list. `uv` starts at the lower left corner of the picture, which may be null.
  struct MeshVertex {
    Vec2 position;
    Vec2 uv;
    Color color;
  };
  void Triangles(std::span<const MeshVertex> vertices, std::span<const uint32_t> indices,
                 const Asset<engine::Picture>& picture);
  /// Backdrop blur of what has been painted so far; `radius` is in pixels.
  void Blur(const PixelRect& rect, float radius, const Color& tint);
  void Line(std::span<const Vec2> points, float width, bool closed, const Color& color);
  /// A ring segment. Angles are degrees counterclockwise from +x.
  void Arc(Vec2 center, float radius, float from, float to, float width, const Color& color);
  /// Clips what follows to a circular sector, for radial fills. Angles as in Arc.
  void PushSector(Vec2 center, float from, float to);
  void PopSector() { sector_ = {}; }

  /// Lets a callback edit the colours (straight alpha) of the vertices from `first` on.
  struct ColoredVertex {
    Vec2 position;
    Color color;
  };
  void Recolor(size_t first, const std::function<void(std::span<ColoredVertex>)>& edit);

  struct Command {
    enum Kind : uint8_t { kTriangles, kBeginGroup, kEndGroup, kBlur } kind = kTriangles;
    size_t first = 0;  ///< range of indices
    size_t end = 0;
    Asset<engine::Picture> picture = nullptr;
    PixelRect area = {};
    float amount = 0;  ///< group alpha, or blur radius
    float grey = 0;
    Color color = {};
  };
  const std::vector<PaintVertex>& Vertices() const { return vertices_; }
  const std::vector<uint32_t>& Indices() const { return indices_; }
  const std::vector<Command>& Commands() const { return commands_; }

 private:
  /// The brush and the texture coordinates of a primitive, both mapped over `rect`.
  struct Shading {
    PixelRect rect;
    const Brush* brush;
    uint8_t source = PaintVertex::kNone;
    uint8_t page = 0;
    Vec2 uvCorner = {};
    Vec2 uvSize = {};
  };
  struct BoxParams {
    Vec2 center;
    Vec2 half;
    float radius = -1;
    float stroke = 0;
  };
  struct ClipState {
    PixelRect rect;
    RoundBox round;
  };
  struct Sector {
    bool on = false;
    Vec2 center;
    float from = 0;
    float to = 0;
  };

  void Paint(const PixelRect& part, const RoundBox& shape, const Shading& shading);
  // The stages for a convex polygon, in order; each calls the next.
  void ClipToSector(std::span<const Vec2> corners, const BoxParams& boxParams, const Shading& shading);
  void SplitAtStops(std::span<const Vec2> corners, const BoxParams& boxParams, const Shading& shading);
  void BuildVertices(std::span<const Vec2> corners, const BoxParams& boxParams, const Shading& shading);
  void ClipAndEmit(std::span<const PaintVertex> polygon);
  void ApplyRoundedClip(std::span<const PaintVertex> polygon, Vec2 low, Vec2 high);
  void EmitFan(std::span<const PaintVertex> polygon);
  void PushCommand(const Command& command);
  void BindPicture(const Asset<engine::Picture>& picture);
  void PackColor(const Color& premultiplied, uint8_t* to) const;

  std::vector<PaintVertex> vertices_;
  std::vector<uint32_t> indices_;
  std::vector<Command> commands_{{}};
  std::vector<ClipState> clips_{kNoClip};
  std::vector<Color> tints_{{1, 1, 1, 1}};
  std::vector<Affine> transforms_{{}};
  std::vector<std::pair<size_t, size_t>> groups_;  ///< open groups: command index and first vertex
  Sector sector_;
  uint8_t grey_ = 0;
  static const ClipState kNoClip;
};

}  // namespace engine
