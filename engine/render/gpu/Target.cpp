/*
 * Manages a framebuffer whose colour goes to a texture, or to a multisampled renderbuffer when
 * samples are asked for. In the second case plain_ is an ordinary target of equal size, which
 * CopyTo passes through when it stretches the picture or copies to the window. Copies and reads
 * rebind framebuffers, so drawing needs a new Bind after them.
 */
#include "engine/render/gpu/Target.hpp"

#include <GLES3/gl3.h>

#include "engine/core/Log.hpp"

namespace engine {

namespace {

GpuName Attach(uint32_t place, uint32_t format, int width, int height, int samples) {
  GpuName buffer(GpuKind::Renderbuffer);
  glBindRenderbuffer(GL_RENDERBUFFER, buffer.Id());
  // A sample count of 0 allocates ordinary single-sampled storage.
  glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width, height);
  glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer.Id());
  return buffer;
}

}  // namespace

Target::Target(int width, int height, const Options& options)
    : name_(GpuKind::Framebuffer), width_(width), height_(height) {
  if (options.samples) plain_ = std::make_unique<Target>(width, height);
  // Bound only now, since building plain_ has bound that target's framebuffer.
  glBindFramebuffer(GL_FRAMEBUFFER, name_.Id());
  if (options.samples) {
    color_ = Attach(GL_COLOR_ATTACHMENT0, GL_RGBA8, width, height, options.samples);
  } else {
    picture_ = Texture(width, height);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, picture_.Id(), 0);
  }
  if (options.depth) depth_ = Attach(GL_DEPTH_ATTACHMENT, GL_DEPTH_COMPONENT24, width, height, options.samples);
  ENGINE_ASSERT(glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE);
}

Target Target::Window(int width, int height) {
  Target window;
  window.width_ = width;
  window.height_ = height;
  window.isWindow_ = true;
  return window;
}

void Target::Bind() const {
  glBindFramebuffer(GL_FRAMEBUFFER, name_.Id());
  glViewport(0, 0, width_, height_);
}

void Target::Read(void* rgba) const {
  glBindFramebuffer(GL_FRAMEBUFFER, name_.Id());
  // Rows are packed without padding, so `rgba` needs width * height * 4 bytes, or 480000 for
  // 400x300.
  glPixelStorei(GL_PACK_ALIGNMENT, 1);
  glReadPixels(0, 0, width_, height_, GL_RGBA, GL_UNSIGNED_BYTE, rgba);
}

void Target::CopyTo(const Target& other) const {
  const bool same = width_ == other.width_ && height_ == other.height_;
  // Samples can only be joined into a target of the same size and format, and a window's format is its own.
  if (plain_ && (!same || other.isWindow_)) {
    // This inner call has equal sizes and a target that is no window, so it goes straight to the
    // blit.
    CopyTo(*plain_);
    return plain_->CopyTo(other);
  }
  glBindFramebuffer(GL_READ_FRAMEBUFFER, name_.Id());
  glBindFramebuffer(GL_DRAW_FRAMEBUFFER, other.name_.Id());
  glBlitFramebuffer(0, 0, width_, height_, 0, 0, other.width_, other.height_, GL_COLOR_BUFFER_BIT,
                    same ? GL_NEAREST : GL_LINEAR);
}

}  // namespace engine
