/*
 * Wraps a framebuffer with a colour image and optional depth, and copies or reads its pixels.
 * Without samples the colour is a texture that shaders can use; with samples it is a renderbuffer,
 * and a second target of the same size takes the resolved picture when a direct blit will not do.
 * Copies and reads change the framebuffer binding, so Bind must be called again before further
 * drawing.
 */
#include "engine/render/gpu/RenderTarget.hpp"

#include <GLES3/gl3.h>

#include "engine/core/Log.hpp"

namespace engine {

namespace {

// Attaches to the framebuffer that is bound at the call. The caller must keep the returned handle,
// or the storage is queued for deletion.
GpuHandle AttachRenderbuffer(uint32_t attachment, uint32_t format, int width, int height, int samples) {
  GpuHandle buffer(GpuKind::Renderbuffer);
  glBindRenderbuffer(GL_RENDERBUFFER, buffer.Id());
  glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width, height);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, buffer.Id());
  return buffer;
}

}  // namespace

RenderTarget::RenderTarget(int width, int height, const Options& options)
    : handle_(GpuKind::Framebuffer), width_(width), height_(height) {
  // Comes before the bind below, because the nested constructor binds its own framebuffer.
  if (options.samples) resolveTarget_ = std::make_unique<RenderTarget>(width, height);
  glBindFramebuffer(GL_FRAMEBUFFER, handle_.Id());
  if (options.samples) {
    color_ = AttachRenderbuffer(GL_COLOR_ATTACHMENT0, GL_RGBA8, width, height, options.samples);
  } else {
    colorTexture_ = Texture(width, height);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, colorTexture_.Id(), 0);
  }
  if (options.depth)
    depth_ = AttachRenderbuffer(GL_DEPTH_ATTACHMENT, GL_DEPTH_COMPONENT24, width, height, options.samples);
  if (options.depthTexture) {
    Texture::Options depthOptions;
    depthOptions.format = Texture::Format::SceneDepth;
    depthOptions.linearFilter = false;
    depthTexture_ = Texture(width, height, depthOptions);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_TEXTURE_2D, depthTexture_.Id(), 0);
  }
  ENGINE_ASSERT(glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE);
}

RenderTarget RenderTarget::Window(int width, int height) {
  RenderTarget window;
  window.width_ = width;
  window.height_ = height;
  // handle_ stays empty, and its id 0 is OpenGL's name for the default framebuffer.
  window.isWindow_ = true;
  return window;
}

void RenderTarget::Bind() const {
  glBindFramebuffer(GL_FRAMEBUFFER, handle_.Id());
  glViewport(0, 0, width_, height_);
}

void RenderTarget::Read(void* rgba) const {
  ReadRows(0, height_, rgba);
}

// `rgba` must hold width * count * 4 bytes: 3 rows of 100 pixels take 1200. OpenGL cannot read a
// multisampled framebuffer this way, so resolve it with CopyTo first.
void RenderTarget::ReadRows(int first, int count, void* rgba) const {
  glBindFramebuffer(GL_FRAMEBUFFER, handle_.Id());
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  glReadPixels(0, first, width_, count, GL_RGBA, GL_UNSIGNED_BYTE, rgba);
}

void RenderTarget::CopyTo(const RenderTarget& other) const {
  const bool sameSize = width_ == other.width_ && height_ == other.height_;
  // An MSAA resolve needs the same size and format, and the window's format is unknown.
  if (resolveTarget_ && (!sameSize || other.isWindow_)) {
    // For 800x600 with samples to a 400x300 window, this resolves at 800x600 and then scales.
    // Neither call returns to this branch: the first has equal sizes and no window, and
    // resolveTarget_ has no resolve target of its own.
    CopyTo(*resolveTarget_);
    return resolveTarget_->CopyTo(other);
  }
  glBindFramebuffer(GL_READ_FRAMEBUFFER, handle_.Id());
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, other.handle_.Id());
  glBlitFramebuffer(0, 0, width_, height_, 0, 0, other.width_, other.height_, GL_COLOR_BUFFER_BIT,
                    sameSize ? GL_NEAREST : GL_LINEAR);
}

void RenderTarget::CopyWithDepthTo(const RenderTarget& other) const {
  glBindFramebuffer(GL_READ_FRAMEBUFFER, handle_.Id());
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, other.handle_.Id());
  // OpenGL allows only GL_NEAREST when depth is blitted.
  glBlitFramebuffer(0, 0, width_, height_, 0, 0, width_, height_, GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT,
                    GL_NEAREST);
}

}  // namespace engine
