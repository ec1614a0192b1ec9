// Tests of tessellation, gradients, text layout and SVG rasterization.
#include <gmock/gmock.h>

#include <ctime>
#include <fstream>
#include <sstream>

#include "engine/math/Numbers.hpp"
#include "engine/ui/UiStage.hpp"
#include "engine/ui/elements/CanvasGroup.hpp"
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Text.hpp"
#include "engine/ui/paint/Brush.hpp"
#include "engine/ui/paint/SvgDrawing.hpp"
#include "engine/ui/text/Direction.hpp"
#include "engine/ui/text/Utf8.hpp"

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

TEST(Paint, ParsesGradients) {
  const struct {
    const char* text;
    Vec2 position;  ///< normalized position in a square
    const char* color;
  } cases[] = {
      {"FF0000", {0.5f, 0.5f}, "FF0000"},           {"000000 > FFFFFF", {0.3f, 0.2f}, "333333"},
      {"90deg 000000 > FFFFFF", {1, 0}, "FFFFFF"},  {"FF0000 | 00FF00", {0, 0.51f}, "00FF00"},
      {"FF0000 50% > 00FF00", {0, 0.4f}, "FF0000"}, {"45deg 000000 > FFFFFF", {1, 0}, "FFFFFF"},
  };
  Report report;
  Loader loader{.report = report};
  for (const auto& [text, position, color] : cases) {
    Brush brush;
    ASSERT_TRUE(Codec<Brush>::Read({Value::kText, 1, "", text, {}}, brush, loader)) << text;
    EXPECT_EQ(brush.At(position, {100, 100}).ToHex(), color) << text;
  }
  Brush brush;
  for (const char* wrong : {"redd", "FF0000 > ", "up FF0000 > 00FF00"})
    EXPECT_FALSE(Codec<Brush>::Read({Value::kText, 1, "", wrong, {}}, brush, loader)) << wrong;
}

/// Turns the vertices in the right half of the screen green.
class Greener : public VertexColorModifier {
 public:
  FIELDS(Greener)
  void Recolor(std::span<UiPainter::ColoredVertex> vertices) override {
    for (UiPainter::ColoredVertex& vertex : vertices)
      if (vertex.position.x > 960) vertex.color = {0, 1, 0, vertex.color.a};
  }
};

TEST(Paint, SimplifiesOpacityGroups) {
  // "(" begins a group of half opacity, "[" an invisible one, ")" ends either, and a digit is a square at that column.
  const std::pair<std::string, std::string> cases[] = {
      {"(1)", "50(1)"},           {"1()2[3)4", "111"},       {"((1))", "25(1)"},     {"(([1)))", ""},
      {"(1)(3)", "50(11)"},       {"(1)(1)", "50(1)50(1)"},  {"((1)(3))", "25(11)"}, {"(1(2))", "50(150(1))"},
      {"(1)2(3)", "50(1)150(1)"}, {"(1)((3))", "50(1)25(1)"}};
  for (const auto& [steps, expected] : cases) {
    UiPainter painter;
    painter.Clear();
    for (const char step : steps) {
      if (step == '(' || step == '[') painter.BeginGroup(step == '(' ? 0.5f : 0.001f);
      if (step == ')') painter.EndGroup();
      if (std::isdigit(step))
        painter.Fill(RoundBox{{static_cast<float>(step - '0') * 10, 0, 10, 10}}, Brush(Color{1, 1, 1, 1}));
    }
    std::string drawn;
    for (const UiPainter::Command& command : painter.Commands()) {
      if (command.kind == UiPainter::Command::kBeginGroup)
        drawn += std::to_string(RoundToInt(command.amount * 100)) + "(";
      if (command.kind == UiPainter::Command::kEndGroup) drawn += ")";
      drawn.append((command.end - command.first) / 6, '1');
    }
    EXPECT_EQ(drawn, expected) << steps;
  }
}

TEST(Paint, AppliesGroupOpacityAndVertexColorModifiers) {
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
      const auto fraction = [&](int i) { return static_cast<float>(vertex.color[i]) / 255; };
      found.push_back(Color{fraction(0), fraction(1), fraction(2), fraction(3)}.ToHex());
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

TEST(Paint, NestedGroupsBarsAndListsAreDrawnInPlace) {
  const auto display = Display::Headless(1920, 1080);
  UiStage stage(Screen(), "/nowhere", display.get());
  stage.Show(R"(
Element: {}
/Outer_CanvasGroup: {alpha: 0.5, left: 1010, top: 290, size: 100, Image: {fill: FF0000},
  /Inner_CanvasGroup: {alpha: 0.5, size: 50, Image: {fill: 0000FF}, /Child_Image: {size: 50, fill: 0000FF}}}
/Bar_Image: {left: 0, top: 0, size: 100, Image: {fill: FF0000, fillAmount: 0.5}}
/List: {left: 200, top: 0, size: 50, clip: true, /Row_Image: {left: 0, top: 0, size: 100, fill: FF0000}}
)");
  stage.Frame();
  const Asset<Picture> picture = display->Capture();
  const auto colorAt = [&](int x, int y) {
    const Pixel pixel = picture->Get(x, display->Height() - 1 - y);
    return std::array{pixel.r / 10, pixel.g / 10, pixel.b / 10};  // coarse, against rounding
  };
  EXPECT_EQ(colorAt(1060, 340), (std::array{6, 0, 6}));
  for (const auto& [x, y] : {std::pair(1012, 292), {1107, 387}}) EXPECT_EQ(colorAt(x, y), (std::array{12, 0, 0}));
  for (const auto& [x, y] : {std::pair(1007, 340), {1112, 340}, {1060, 287}, {1060, 392}})
    EXPECT_EQ(colorAt(x, y), (std::array{0, 0, 0}));
  for (const int left : {0, 200}) {
    EXPECT_EQ(colorAt(left + 48, 25), (std::array{25, 0, 0}));
    EXPECT_EQ(colorAt(left + 52, 25), (std::array{0, 0, 0}));
  }
}

TEST(Paint, APictureWithoutAreaNeedsNoTexture) {
  UiStage stage;
  Object& shown = stage.Show("Element: {}\n/Card_Image: {size: 100}\n");
  Object& card = *shown.Find("Card_Image");
  constexpr int kTooLargeForTheAtlas = 2000;  // its scaled size decides
  card.Get<Image>()->picture = std::make_shared<Sprite>(std::make_shared<Picture>(4, 4));
  const auto drawsPicture = [&](float side) {
    card.Get<Element>()->SetSize({side, side});
    stage.Frame();
    return std::ranges::any_of(stage.world.Get<Ui>().Paint().Commands(),
                               [](const UiPainter::Command& command) { return command.picture != nullptr; });
  };
  EXPECT_TRUE(drawsPicture(kTooLargeForTheAtlas));
  EXPECT_FALSE(drawsPicture(0));
}

TEST(Paint, RightToLeftTextWrapsInReadingOrder) {
  TextStyle style;
  style.fonts.main = TextFont();
  const std::string text = "אב גד";
  const TextBlock block = TextBlock::LayOut(text, style, 1, TextBlock::LayOut(text, style, 1, 0).size.x - 2);
  ASSERT_EQ(block.lines.size(), 2u);
  std::vector<uint32_t> byteOffsets;
  for (const auto& glyph : block.glyphs) byteOffsets.push_back(glyph.byteOffset);
  EXPECT_THAT(byteOffsets, testing::ElementsAre(2, 0, 4, 7, 5));
  EXPECT_LT(block.glyphs[0].pen.x, block.glyphs[1].pen.x);
}

TEST(Paint, RightToLeftNamesKeepTheirPlaceInASentence) {
  TextStyle style;
  style.fonts.main = TextFont();
  const auto order = [&](const std::string& text) {
    std::string letters;  // from left to right
    for (const auto& glyph : TextBlock::LayOut(text, style, 1, 0).glyphs) {
      size_t offset = glyph.byteOffset;
      AppendUtf8(letters, DecodeUtf8(text, offset));
    }
    return letters;
  };
  const std::pair<std::string, const char*> cases[] = {
      {Isolated("אב") + " is here", "בא is here"},
      {"Here is אב.", "Here is בא."},
      {"אב ab", "ab בא"},  // the first letter decides
      {"אב 12 גד", "דג 12 בא"},
      {"ab\nאב", "abבא"},
      {Isolated("Anna") + " is here", "Anna is here"},
  };
  for (const auto& [text, shown] : cases) EXPECT_EQ(order(text), shown) << text;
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
  EXPECT_THAT(lines("a 00000000000", 95), ElementsAre(2, 5, 5, 1));      // an overlong word is broken
  EXPECT_THAT(lines("2<size=20>/6</size> <i>a<b", 0), ElementsAre(10));  // invalid tags stay literal

  UiStage stage;
  Object& shown = stage.Show(
      "Element: {}\n/A_Text: {size: [300, 40], shrink: 10}\n/B_Text: {wrap: true, size: [200, 80], shrink: 10}");
  for (const char* name : {"A_Text", "B_Text"}) {
    Text& text = *shown.Find(name)->Get<Text>();
    text.style = style;
    text.text = "A sentence that is far too long for its place, whatever one does";
    const Vec2 available = text.GetElement().Size();
    const Vec2 size = text.GetLayout(available, 1).size;
    EXPECT_LE(size.x, available.x + 1) << name;
    EXPECT_LE(size.y, available.y + 1) << name;
  }
}

TEST(Paint, AGiantLetterIsLeftOutAtOnce) {
  constexpr float kPixels = 20'000;
  Atlas atlas(1);
  const uint32_t letter = TextFont()->Shape("W", false).front().glyph;
  const std::clock_t start = std::clock();
  EXPECT_EQ(TextFont()->Glyph(atlas, letter, kPixels, 0).size.x, 0);
  EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC / 10);
}

TEST(Paint, ReportsInvalidFiles) {
  const struct {
    const char* svg;
    const char* error;
  } cases[] = {
      {"<svg viewBox=\"0 0 24 24\"><path d=\"M1 1h5v5z\" fill=\"#fff\"/></svg>", ""},
      {"<svg></svg>", "icon.svg:1: there is nothing to draw"},
      {"<svg>\n<path d=\"M1 1h\"/></svg>", "icon.svg:2: a path lacks a number at ''"},
      {"<svg>\n\n<path d=\"M1 1 k5\"/></svg>", "icon.svg:3: a path has the unknown command k"},
      {"<svg><path d=\"M0 0h1z 1\"/></svg>", "icon.svg:1: a path has a number after Z"},
      {"<svg><path d=\"L1 1\"/></svg>", "icon.svg:1: a path must begin with M"},
      {"<svg>\n<g transform=\"scale(2)\"><circle r=\"3\"/></g></svg>",
       "icon.svg:2: the attribute transform is not supported"},
      {"<svg><circle r=\"3\"/><text>A</text></svg>", "icon.svg:1: <text> is not supported"},
  };
  for (const auto& [svg, error] : cases) {
    Report report{"icon.svg", {}};
    SvgDrawing::Read(svg, report);
    EXPECT_EQ(report.Ok() ? "" : report.lines.front(), error);
  }
  Report report{"x.ttf", {}};
  EXPECT_FALSE(Font::Read("no font", report));
  EXPECT_EQ(report.lines.size(), 1u);
}

TEST(Paint, DrawsSvgElementsLikeTheEquivalentPath) {
  const auto render = [](const std::string& body) {
    Report report;
    const SvgDrawing drawing = SvgDrawing::Read("<?xml?><svg stroke=\"currentColor\">" + body + "</svg>", report);
    EXPECT_THAT(report.lines, testing::IsEmpty()) << body;
    return drawing.Render(24, 24, 0);
  };
  const std::pair<const char*, const char*> cases[] = {
      {R"(<line x1="2" x2="20" y2="9"/>)", R"(<path d="M2 0L20 9"/>)"},
      {R"(<polyline points="2,2 20,2 9,20"/>)", R"(<path d="M2 2H20L9 20"/>)"},
      {R"(<polygon points="2,2 20,2 9,20"/><!-- a > <b> -->)", R"(<path d="M2 2H20L9 20z"/>)"},
      {R"(<path d="M2 2h9v9zv18"/>)", R"(<path d="M2 2h9v9zM2 2v18"/>)"},
      {R"(<g stroke-width="6"><path d="M2 4h20"/></g><path d="M2 20h20"/>)",
       R"(<path stroke-width="6" d="M2 4h20"/><path d="M2 20h20"/>)"},
  };
  for (const auto& [element, path] : cases) {
    EXPECT_THAT(render(element), testing::Contains(testing::Gt(0))) << element;
    EXPECT_EQ(render(element), render(path)) << element;
  }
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
