// What the graphics card makes of our pictures, without a window.
#include <gmock/gmock.h>

#include "engine/render/Display.hpp"
#include "engine/render/Picture.hpp"
#include "engine/render/gpu/Geometry.hpp"
#include "engine/render/gpu/Program.hpp"

namespace engine {
namespace {

TEST(Picture, KeepsItsPixelsThroughAFileAndRefusesBrokenOnes) {
  Picture picture(3, 2);
  picture.Set(0, 0, {10, 20, 30, 40});
  picture.Set(2, 1, {250, 0, 1, 255});
  picture.Set(3, 0, {1, 1, 1, 1});  // outside: nothing happens
  const std::string png = picture.ToPng();
  Report report;
  const Asset<Picture> read = Picture::Decode(png, report);
  ASSERT_TRUE(read) << testing::PrintToString(report.lines);
  EXPECT_EQ(read->Pixels(), picture.Pixels());

  std::string huge = png;  // says that it is 2^24 pixels wide
  huge[16] = 1;
  for (const std::string& bytes : {std::string(), std::string("GIF89a"), png.substr(0, png.size() / 2), huge}) {
    Report faults;
    EXPECT_FALSE(Picture::Decode(bytes, faults));
    EXPECT_FALSE(faults.Ok());
  }
}

TEST(Display, DrawsWithoutAWindowAndOutlivesItsPictures) {
  const auto checks = std::make_shared<Picture>(2, 1);
  checks->Set(0, 0, {255, 0, 0, 255});
  checks->Set(1, 0, {0, 0, 255, 255});
  for (const int width : {64, 32}) {  // the second display uploads anew what the first had
    const auto display = Display::Headless(width, 16);
    const Program program(
        "layout(location = 0) in vec2 place; out vec2 at;"
        "void main() { at = place; gl_Position = vec4(place * 2.0 - 1.0, 0, 1); }",
        "uniform sampler2D picture; in vec2 at; out vec4 result;"
        "void main() { result = textureLod(picture, at, 0.0); }",
        {{"picture", 1}});
    const VertexField field[] = {{0, 2, 0}};
    Geometry quad(field, sizeof(Vec2));
    const Vec2 corners[] = {{0, 0}, {0, 1}, {1, 0}, {1, 1}};
    const uint16_t triangles[] = {0, 1, 2, 2, 1, 3};
    quad.SetVertices(corners);
    quad.SetTriangles(std::span(triangles));
    display->Screen().Bind();
    program.Use();
    checks->GetTexture().Bind(1);
    quad.Draw(0, 6);
    const Asset<Picture> shown = display->Capture();
    EXPECT_EQ(shown->Get(1, 15), (Pixel{255, 0, 0, 255}));
    EXPECT_EQ(shown->Get(width - 2, 0), (Pixel{0, 0, 255, 255}));
    display->Show();
    EXPECT_THROW(Program("void main() {}", "nonsense"), std::runtime_error);
  }
}

}  // namespace
}  // namespace engine
