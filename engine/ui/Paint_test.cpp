// What reaches the graphics card: colours, fades, recoloured corners, lines of text; and what faulty files say.
#include <gmock/gmock.h>

#include <fstream>
#include <sstream>

#include "engine/ui/CanvasGroup.hpp"
#include "engine/ui/Text.hpp"
#include "engine/ui/UiStage.hpp"
#include "engine/ui/paint/Brush.hpp"
#include "engine/ui/paint/SvgDrawing.hpp"

namespace engine {
namespace {

std::string ReadContent(const char* path) {
  std::ostringstream all;
  all << std::ifstream(path, std::ios::binary).rdbuf();
  return all.str();
}

Asset<Font> TextFont() {
  Report report;
  static const Asset<Font> font = Font::Read(ReadContent("content/ui/fonts/Text.ttf"), report);
  return font;
}

TEST(Paint, ReadsColoursThatRunIntoEachOther) {
  const struct {
    const char* text;
    Vec2 at;  ///< in shares of a square
    const char* color;
  } cases[] = {
      {"FF0000", {0.5f, 0.5f}, "FF0000"},           {"000000 > FFFFFF", {0.3f, 0.2f}, "333333"},
      {"90deg 000000 > FFFFFF", {1, 0}, "FFFFFF"},  {"FF0000 | 00FF00", {0, 0.51f}, "00FF00"},
      {"FF0000 50% > 00FF00", {0, 0.4f}, "FF0000"}, {"45deg 000000 > FFFFFF", {1, 0}, "FFFFFF"},
  };
  Report report;
  Loader loader{.report = report};
  for (const auto& [text, at, color] : cases) {
    Brush brush;
    ASSERT_TRUE(Codec<Brush>::Read({Value::kText, 1, "", text, {}}, brush, loader)) << text;
    EXPECT_EQ(brush.At(at, {100, 100}).ToHex(), color) << text;
  }
  Brush brush;
  for (const char* wrong : {"redd", "FF0000 > ", "up FF0000 > 00FF00"})
    EXPECT_FALSE(Codec<Brush>::Read({Value::kText, 1, "", wrong, {}}, brush, loader)) << wrong;
}

/// Makes everything on its object green from the middle of the screen on.
class Greener : public VertexColorModifier {
 public:
  FIELDS(Greener)
  void Recolor(std::span<UiPainter::ColoredVertex> corners) override {
    for (UiPainter::ColoredVertex& corner : corners)
      if (corner.position.x > 960) corner.color = {0, 1, 0, corner.color.a};
  }
};

TEST(Paint, FadesAsOneAndLetsCodeRecolour) {
  UiStage stage(Screen(), "/nowhere", nullptr, [](ComponentTypes& types) {
    Ui::RegisterComponents(types);
    types.Add<Greener>();
  });
  Object& shown = stage.Show(R"(
Element: {}
/Plate_CanvasGroup: {size: 100, Image: {fill: FF0000}, Greener: {}, /Inner_Image: {size: 50, fill: 0000FF}}
)");
  stage.Frame();
  const auto colors = [&] {
    std::vector<std::string> found;
    for (const PaintVertex& vertex : stage.world.Get<Ui>().Paint().Vertices()) {
      const auto share = [&](int i) { return static_cast<float>(vertex.color[i]) / 255; };
      found.push_back(Color{share(0), share(1), share(2), share(3)}.ToHex());
    }
    return found;
  };
  using testing::ElementsAre;
  EXPECT_THAT(colors(), ElementsAre("FF0000", "00FF00", "00FF00", "FF0000", "0000FF", "0000FF", "0000FF", "0000FF"));

  shown.Find("Plate_CanvasGroup")->Get<CanvasGroup>()->alpha = 0.5f;
  const UiPainter& painter = stage.world.Get<Ui>().Paint();
  const auto& commands = painter.Commands();
  ASSERT_EQ(commands.size(), 5u);  // nothing, begin, all triangles, end, nothing
  EXPECT_EQ(commands[1].kind, UiPainter::Command::kBeginGroup);
  EXPECT_EQ(commands[1].amount, 0.5f);
  EXPECT_EQ(commands[1].area, (Rect{910, 490, 100, 100}));
  EXPECT_EQ(commands[2].end - commands[2].first, 12u);
}

TEST(Paint, BreaksAndShrinksTexts) {
  ASSERT_TRUE(TextFont());
  TextStyle style;
  style.fonts.main = TextFont();
  const auto lines = [&](const std::string& text, float width) {
    const TextBlock block = TextBlock::LayOut(text, style, 1, width);
    std::vector<size_t> counts;
    for (const TextBlock::Line& line : block.lines) counts.push_back(line.end - line.begin);
    return counts;
  };
  using testing::ElementsAre;
  EXPECT_THAT(lines("one two\nthree", 0), ElementsAre(7, 5));
  EXPECT_THAT(lines("one two three", 120), ElementsAre(8, 5));
  EXPECT_THAT(lines("a 00000000000", 95), ElementsAre(2, 5, 5, 1));      // no word runs out of its place
  EXPECT_THAT(lines("2<size=20>/6</size> <i>a<b", 0), ElementsAre(10));  // what is no mark stays

  UiStage stage;
  Object& shown = stage.Show(
      "Element: {}\n/A_Text: {size: [300, 40], shrink: 10}\n/B_Text: {wrap: true, size: [200, 80], shrink: 10}");
  for (const char* name : {"A_Text", "B_Text"}) {
    Text& text = *shown.Find(name)->Get<Text>();
    text.style = style;
    text.text = "A sentence that is far too long for its place, whatever one does";
    const Vec2 room = text.GetElement().Size(), size = text.Lay(room, 1).size;
    EXPECT_LE(size.x, room.x + 1) << name;
    EXPECT_LE(size.y, room.y + 1) << name;
  }
}

TEST(Paint, SaysWhatIsWrongWithAFile) {
  const struct {
    const char* svg;
    const char* fault;
  } cases[] = {
      {"<svg viewBox=\"0 0 24 24\"><path d=\"M1 1h5v5z\" fill=\"#fff\"/></svg>", ""},
      {"<svg></svg>", "icon.svg:1: there is nothing to draw"},
      {"<svg>\n<path d=\"M1 1h\"/></svg>", "icon.svg:2: a path lacks a number at ''"},
      {"<svg>\n\n<path d=\"M1 1 k5\"/></svg>", "icon.svg:3: a path has the unknown command k"},
  };
  for (const auto& [svg, fault] : cases) {
    Report report{"icon.svg", {}};
    SvgDrawing::Read(svg, report);
    EXPECT_EQ(report.Ok() ? "" : report.lines.front(), fault);
  }
  Report report{"x.ttf", {}};
  EXPECT_FALSE(Font::Read("no font", report));
  EXPECT_EQ(report.lines.size(), 1u);
}

TEST(Paint, DrawsEveryIconAtEverySize) {
  for (const auto& file : std::filesystem::directory_iterator("content/ui/icons")) {
    if (file.path().extension() != ".svg") continue;
    Report report{file.path(), {}};
    const SvgDrawing icon = SvgDrawing::Read(ReadContent(file.path().c_str()), report);
    EXPECT_THAT(report.lines, testing::IsEmpty());
    for (const int size : {2, 5, 17, 40})
      EXPECT_THAT(icon.Render(size, size, 0), testing::Contains(testing::Gt(0))) << file.path() << " at " << size;
  }
}

}  // namespace
}  // namespace engine
