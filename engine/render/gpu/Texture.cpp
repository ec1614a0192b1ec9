#include "engine/render/gpu/Texture.hpp"

#include <GLES3/gl3.h>
// after the core header, whose types it needs
#include <GLES2/gl2ext.h>

#include <algorithm>
#include <bit>

#include "engine/render/gpu/GpuContext.hpp"

namespace engine {

namespace {

struct PixelKind {
  uint32_t inside, order, type;
};
constexpr PixelKind kKinds[] = {{GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE},
                                {GL_R8, GL_RED, GL_UNSIGNED_BYTE},
                                {GL_DEPTH_COMPONENT16, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT}};

uint32_t Shape(const Texture::Options& options) {
  return options.layers ? GL_TEXTURE_2D_ARRAY : GL_TEXTURE_2D;
}

}  // namespace

Texture::Texture(int width, int height, const Options& options)
    : name_(GpuKind::Texture), options_(options), width_(width), height_(height) {
  const uint32_t shape = Shape(options);
  const PixelKind& kind = kKinds[static_cast<int>(options.format)];
  const int levels = options.levels ? std::bit_width(static_cast<unsigned>(std::max(width, height))) : 1;
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(shape, name_.Id());
  if (options.layers)
    glTexStorage3D(shape, levels, kind.inside, width, height, options.layers);
  else
    glTexStorage2D(shape, levels, kind.inside, width, height);
  const int wrap = options.repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
  const int smooth = options.smooth ? GL_LINEAR : GL_NEAREST;
  glTexParameteri(shape, GL_TEXTURE_WRAP_S, wrap);
  glTexParameteri(shape, GL_TEXTURE_WRAP_T, wrap);
  glTexParameteri(shape, GL_TEXTURE_MAG_FILTER, smooth);
  glTexParameteri(shape, GL_TEXTURE_MIN_FILTER,
                  !options.levels ? smooth
                  : options.quick ? GL_LINEAR_MIPMAP_NEAREST
                                  : GL_LINEAR_MIPMAP_LINEAR);
  if (options.levels && !options.quick && GpuContext::Current()->filtersSlanted)
    glTexParameterf(shape, GL_TEXTURE_MAX_ANISOTROPY_EXT, 8);
  if (options.format == Format::Depth) {
    glTexParameteri(shape, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(shape, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
  }
}

void Texture::Write(int x, int y, int width, int height, const void* pixels, int layer, int level) {
  const uint32_t shape = Shape(options_);
  const PixelKind& kind = kKinds[static_cast<int>(options_.format)];
  Bind(0);
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  if (options_.layers)
    glTexSubImage3D(shape, level, x, y, layer, width, height, 1, kind.order, kind.type, pixels);
  else
    glTexSubImage2D(shape, level, x, y, width, height, kind.order, kind.type, pixels);
}

void Texture::MakeLevels() {
  Bind(0);
  glGenerateMipmap(Shape(options_));
}

void Texture::Bind(int unit) const {
  glActiveTexture(GL_TEXTURE0 + static_cast<uint32_t>(unit));
  glBindTexture(Shape(options_), name_.Id());
}

}  // namespace engine
