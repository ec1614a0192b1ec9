/*
 * Allocates a 2D texture, or an array of them when layers is set, with storage whose size and
 * format stay fixed. Filtering, wrapping and depth comparison are set at construction. Write then
 * fills rectangles, and GenerateMipmaps derives the smaller levels from level 0, so it belongs
 * after the writes. These steps work through texture unit 0 and replace what was bound there.
 */
#include "engine/render/gpu/Texture.hpp"

#include <GLES3/gl3.h>
// needs the types of the core header
#include <GLES2/gl2ext.h>

#include <algorithm>
#include <bit>

#include "engine/render/gpu/GpuContext.hpp"

namespace engine {

namespace {

constexpr float kAnisotropy = 8;

struct GlFormat {
  uint32_t internalFormat;
  uint32_t format;
  uint32_t type;
};
// Indexed by the value of Texture::Format, so the order must match that enum.
constexpr GlFormat kGlFormats[] = {{GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE},
                                   {GL_R8, GL_RED, GL_UNSIGNED_BYTE},
                                   {GL_DEPTH_COMPONENT16, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT},
                                   {GL_DEPTH_COMPONENT24, GL_DEPTH_COMPONENT, GL_UNSIGNED_INT}};

uint32_t GlTarget(const Texture::Options& options) {
  return options.layers ? GL_TEXTURE_2D_ARRAY : GL_TEXTURE_2D;
}

}  // namespace

Texture::Texture(int width, int height, const Options& options)
    : handle_(GpuKind::Texture), options_(options), width_(width), height_(height) {
  const uint32_t target = GlTarget(options);
  const GlFormat& glFormat = kGlFormats[static_cast<int>(options.format)];
  // Enough levels to reach 1x1: a longest side of 256 has bit width 9, for 256, 128 and so on down
  // to 1.
  const int levelCount = options.mipmaps ? std::bit_width(static_cast<unsigned>(std::max(width, height))) : 1;
  glActiveTexture(GL_TEXTURE0);
  glBindTexture(target, handle_.Id());
  if (options.layers)
    glTexStorage3D(target, levelCount, glFormat.internalFormat, width, height, options.layers);
  else
    glTexStorage2D(target, levelCount, glFormat.internalFormat, width, height);
  const int wrap = options.repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
  const int filter = options.linearFilter ? GL_LINEAR : GL_NEAREST;
  glTexParameteri(target, GL_TEXTURE_WRAP_S, wrap);
  glTexParameteri(target, GL_TEXTURE_WRAP_T, wrap);
  glTexParameteri(target, GL_TEXTURE_MAG_FILTER, filter);
  const int mipmapFilter = options.nearestMipmap ? GL_LINEAR_MIPMAP_NEAREST : GL_LINEAR_MIPMAP_LINEAR;
  // With mipmaps, linearFilter affects only magnification.
  glTexParameteri(target, GL_TEXTURE_MIN_FILTER, options.mipmaps ? mipmapFilter : filter);
  if (options.mipmaps && !options.nearestMipmap && GpuContext::Current()->hasAnisotropicFiltering)
    glTexParameterf(target, GL_TEXTURE_MAX_ANISOTROPY_EXT, kAnisotropy);
  // A shader lookup then returns the result of comparing a reference depth with the stored one, as
  // shadow samplers need.
  if (options.format == Format::Depth) {
    glTexParameteri(target, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
    glTexParameteri(target, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
  }
}

void Texture::Write(int x, int y, int width, int height, const void* pixels, int layer, int level, int rowLength) {
  const uint32_t target = GlTarget(options_);
  const GlFormat& glFormat = kGlFormats[static_cast<int>(options_.format)];
  Bind(0);
  // Rows may start at any byte; the default alignment of 4 would misread tightly packed one-byte
  // pixels at a width of 3.
  glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
  // Counted in pixels, where 0 means that rows are as long as `width`. It is set on every call
  // because the value persists in the context.
  glPixelStorei(GL_UNPACK_ROW_LENGTH, rowLength);
  if (options_.layers)
    glTexSubImage3D(target, level, x, y, layer, width, height, 1, glFormat.format, glFormat.type, pixels);
  else
    glTexSubImage2D(target, level, x, y, width, height, glFormat.format, glFormat.type, pixels);
}

void Texture::GenerateMipmaps() {
  Bind(0);
  glGenerateMipmap(GlTarget(options_));
}

void Texture::Bind(int unit) const {
  // The unit stays active afterwards, so later texture calls act on it.
  glActiveTexture(GL_TEXTURE0 + static_cast<uint32_t>(unit));
  glBindTexture(GlTarget(options_), handle_.Id());
}

}  // namespace engine
