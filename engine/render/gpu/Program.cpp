/*
 * Compiles and links a shader pair, then records the locations of its active uniforms, so that
 * setting one by name needs no driver query. The constructor also fixes the sampler units and the
 * block binding, and leaves the program in use. The Set overloads write to whichever program is
 * current, so Use must come before them.
 */
#include "engine/render/gpu/Program.hpp"

#include <GLES3/gl3.h>

#include <stdexcept>

#include "engine/render/gpu/GpuContext.hpp"

namespace engine {

namespace {

uint32_t Compile(uint32_t stage, std::string_view code) {
  // GLSL ES accepts #version only at the start, so the header goes before the caller's code.
  const char* header =
      "#version 300 es\nprecision highp float;\nprecision highp int;\n"
      "precision highp sampler2DArrayShadow;\nprecision highp sampler2DArray;\n";
  const char* sources[] = {header, code.data()};
  // -1 means that the string ends with a null. The code is a view that may not, so its length is
  // passed.
  const int lengths[] = {-1, static_cast<int>(code.size())};
  const uint32_t shader = glCreateShader(stage);
  glShaderSource(shader, 2, sources, lengths);
  glCompileShader(shader);
  int ok = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &ok);
  if (ok) return shader;
  char log[2000] = "";
  glGetShaderInfoLog(shader, sizeof log, nullptr, log);
  glDeleteShader(shader);
  throw std::runtime_error(std::string("shader compilation failed: ") + log);
}

}  // namespace

Program::Program(std::string_view vertexCode, std::string_view fragmentCode, std::initializer_list<SamplerUnit> units)
    : handle_(GpuKind::Program) {
  ++GpuContext::Current()->counters.programs;
  const uint32_t program = handle_.Id();
  const uint32_t shaders[] = {Compile(GL_VERTEX_SHADER, vertexCode), Compile(GL_FRAGMENT_SHADER, fragmentCode)};
  for (const uint32_t shader : shaders) glAttachShader(program, shader);
  glLinkProgram(program);
  for (const uint32_t shader : shaders) {
    glDetachShader(program, shader);  // or the driver keeps its intermediate code as long as the program
    glDeleteShader(shader);
  }
  int ok = 0;
  int count = 0;
  glGetProgramiv(program, GL_LINK_STATUS, &ok);
  char text[2000] = "";
  if (!ok) {
    glGetProgramInfoLog(program, sizeof text, nullptr, text);
    // handle_ is already constructed, so its destructor queues the program for deletion when this
    // throws.
    throw std::runtime_error(std::string("shader linking failed: ") + text);
  }
  glGetProgramiv(program, GL_ACTIVE_UNIFORMS, &count);
  for (uint32_t i = 0; i < static_cast<uint32_t>(count); ++i) {
    int size = 0;
    uint32_t type = 0;
    glGetActiveUniform(program, i, sizeof text, nullptr, &size, &type, text);
    std::string uniform = text;
    // OpenGL reports an array as "name[0]"; without the suffix, Location finds it as "name".
    if (uniform.ends_with("[0]")) uniform.resize(uniform.size() - 3);
    // Members of uniform blocks have location -1 and are left out.
    if (const int location = glGetUniformLocation(program, text); location >= 0)
      uniforms_.emplace_back(std::move(uniform), location);
  }
  const uint32_t frame = glGetUniformBlockIndex(program, "Frame");
  // Binding 0 is where Buffer::WriteFrameUniforms puts its data.
  if (frame != GL_INVALID_INDEX) glUniformBlockBinding(program, frame, 0);
  Use();
  for (const SamplerUnit& unit : units) Set(unit.sampler, unit.unit);
}

void Program::Use() const {
  glUseProgram(handle_.Id());
}

int Program::Location(std::string_view uniform) const {
  for (const auto& [name, location] : uniforms_)
    if (name == uniform) return location;
  return -1;
}

void Program::Set(int location, float value) {
  glUniform1f(location, value);
}
void Program::Set(int location, int value) {
  glUniform1i(location, value);
}
void Program::Set(int location, Vec2 value) {
  glUniform2f(location, value.x, value.y);
}
void Program::Set(int location, const Vec3& value) {
  glUniform3f(location, value.x, value.y, value.z);
}
void Program::Set(int location, const Color& value) {
  glUniform4f(location, value.r, value.g, value.b, value.a);
}
void Program::Set(int location, std::span<const Color> values) {
  // An empty span has no first element to point at. The upload reads r, g, b and a as four
  // adjacent floats per Color.
  if (!values.empty()) glUniform4fv(location, static_cast<int>(values.size()), &values[0].r);
}
void Program::Set(int location, const Matrix& value) {
  // No transpose, since Matrix is column-major as OpenGL expects.
  glUniformMatrix4fv(location, 1, GL_FALSE, value.m);
}

}  // namespace engine
