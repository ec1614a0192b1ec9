#pragma once
#include <filesystem>
#include <thread>

#include "engine/objects/World.hpp"
#include "engine/render/Display.hpp"

namespace engine {

/// Shader precompilation for software rasterizers.
///
/// Such a driver compiles a shader to machine code at the first draw call, and anew for each pixel format, texture
/// layout and vertex layout. For a race that takes seconds, but the driver keeps the code in a cache on disk. So this
/// draws a sample of each kind of surface while a new player is still in the first menus: offscreen, in a context of
/// its own with the window's pixel format, and on threads of low priority.
class ShaderPrecompiler {
 public:
  /// `types` must include the renderer's components. What was compiled last is noted in the file `record`: nothing
  /// happens until the driver or the shaders change.
  ShaderPrecompiler(const Display::PixelFormat& format, const ComponentTypes& types,
                    const std::filesystem::path& record);
  /// Returns as soon as the samples in progress are drawn. The next launch goes on with the others.
  void Stop() { thread_ = {}; }

 private:
  std::jthread thread_;
};

}  // namespace engine
