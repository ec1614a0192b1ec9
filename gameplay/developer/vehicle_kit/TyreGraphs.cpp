/*
 * Paints tyre behaviour as square pictures: grip over temperature or pressure, one wheel's
 * combined grip, and friction force over slip. Each of the four drawing methods sets up a new
 * graph with its two axes, adds titles and marker lines, and draws the curve last. The curves are
 * sampled through callbacks into the simulation's own formulas, so they follow those formulas when
 * they change. The character picture that the constructor loads is the only state, and the graphs
 * only read settings from the tyre and the car.
 */
#include "gameplay/developer/vehicle_kit/TyreGraphs.hpp"

#include "engine/core/Text.hpp"
#include "gameplay/developer/vehicle_kit/KitView.hpp"

namespace gameplay {

using vehicle_sim::QVC_Main;
using vehicle_sim::QVC_TireType;

namespace {

using Graph = QVC_InspectorGraphic;

constexpr int kGripGraphSize = 380;  // px
constexpr int kFrictionGraphSize = 350;
constexpr engine::Color kTitleColor{0.75f, 0.75f, 0.75f, 0.75f};
constexpr engine::Color kValueColor{0.85f, 0.85f, 0.85f, 0.85f};
constexpr engine::Color kRangeColor{0.7f, 0, 0, 0.7f};
constexpr engine::Color kGripColor{0, 0, 0.8f, 0.8f};
constexpr Graph::TextStyle kGripText{.fontSize = 0.35f, .spacing = 0.1f, .color = kValueColor};
constexpr Graph::TextStyle kFrictionText{.fontSize = 0.3f, .spacing = 0.1f, .color = kValueColor};

// Puts the start of an axis on a multiple of 0.1: 1.234 becomes 12.34, then 12, then 1.2.
float RoundToTenth(float value) {
  return std::nearbyint(value * 10) / 10;
}

void DrawTitles(Graph& graph, std::string_view title, float y) {
  const float middle = graph.Size() / 2;
  graph.DrawString(title, Graph::Alignment::Center, {middle, y}, {0.3f, 0.2f, kTitleColor});
  graph.DrawString("GRIP", Graph::Alignment::Center, {24, middle}, {0.3f, 0.3f, kTitleColor, true});
}

/// A vertical line with a name and a value above it.
void MarkValue(Graph& graph, float value, std::string_view name, const std::string& text) {
  const float x = graph.PixelX(value);
  graph.DrawVertical(x, kValueColor);
  graph.DrawString(name, Graph::Alignment::Center, {x, graph.Size() - 18}, kGripText);
  graph.DrawString(text, Graph::Alignment::Center, {x, graph.Size() - 34}, kGripText);
}

void MarkGrip(Graph& graph, float grip, const std::string& text) {
  const float y = graph.PixelY(grip);
  graph.DrawHorizontal(y, kGripColor);
  graph.DrawString(text, Graph::Alignment::Right, {Graph::kBorder, y - 3}, kGripText);
  graph.DrawString("grip", Graph::Alignment::Right, {Graph::kBorder, y - 21}, kGripText);
}

void MarkFrictionLimits(Graph& graph, const vehicle_sim::Q3DW_GenericWheelFrictionCurve& shape) {
  // The names and values get their own positions because the static and asymptote slips can lie
  // close together. Their values are shifted 10 pixels left and right to stay readable.
  const auto markSlip = [&](float slip, std::string_view name, float nameY, engine::Vec2 valueOffset,
                            const engine::Color& color) {
    const float x = graph.PixelX(slip);
    // Three neighbouring columns make the line three pixels wide.
    for (const float column : {x - 1, x, x + 1}) graph.DrawVertical(column, color);
    graph.DrawString(name, Graph::Alignment::Center, {x, nameY}, kFrictionText);
    graph.DrawString(kit::Shortest(slip), Graph::Alignment::Center, engine::Vec2{x, 0} + valueOffset, kFrictionText);
  };
  markSlip(shape.extremumSlip, "ext.slip", graph.Size() - 18, {0, graph.Size() - 32}, kValueColor);
  markSlip(shape.staticSlip, "static slip", -2, {-10, 30}, kRangeColor);
  markSlip(shape.asymptoteSlip, "asym.slip", -2, {10, 30}, kRangeColor);

  const auto markForce = [&](float force, std::string_view name, Graph::Alignment alignment, float x) {
    const float y = graph.PixelY(force);
    graph.DrawHorizontal(y, kGripColor);
    graph.DrawString(kit::Shortest(force), alignment, {x, y - 2}, kFrictionText);
    graph.DrawString(name, alignment, {x, y - 18}, kFrictionText);
  };
  // The two forces are labelled at opposite sides of the picture, so their texts stay apart even
  // when the values are nearly equal.
  markForce(shape.extremumValue, "ext.val", Graph::Alignment::Right, Graph::kBorder);
  markForce(shape.asymptoteValue, "asym.val", Graph::Alignment::Left, graph.Size() - Graph::kBorder - 8);
}

}  // namespace

TyreGraphs::TyreGraphs(engine::Resources& resources)
    : charTable_(resources.Load<engine::Picture>(vehicle_sim::KitAssets(resources).cameras->qvs_SpriteCharTable)) {}

Graph TyreGraphs::Temperature(const QVC_TireType& type) const {
  // The target lies in the middle of the axis: a target of 90 gives a range from -10 to 190.
  Graph graph(kGripGraphSize,
              {.start = std::nearbyint(type.targetTemperature - 100), .range = 200, .linesDistance = 20},
              {.start = 0.5f, .range = 1, .linesDistance = 0.1f, .decimals = 1}, charTable_);
  DrawTitles(graph, "TEMPERATURE", 2);
  MarkValue(graph, type.targetTemperature, "target", kit::Shortest(type.targetTemperature) + "°C");
  MarkGrip(graph, type.gripAtTargetTemperature, kit::Shortest(type.gripAtTargetTemperature));
  graph.DrawCurve([&](float celsius) { return QVC_Main::CalculateGripFromTemperature(type, celsius); }, kCurveColor);
  return graph;
}

Graph TyreGraphs::Pressure(const QVC_TireType& type) const {
  // Leaves a margin outside both edges. Ranges of 0.3 each give a span of 0.96, so the axis
  // reaches about 0.48 to either side of the target.
  const float span = (type.highPressureRange + type.lowPressureRange) * 1.6f;
  Graph graph(
      kGripGraphSize,
      {.start = RoundToTenth(type.targetPressure - span / 2), .range = span, .linesDistance = 0.1f, .decimals = 1},
      {.start = 0.85f, .range = 0.15f, .linesDistance = 0.01f, .decimals = 2}, charTable_);
  DrawTitles(graph, "PRESSURE", 2);
  MarkValue(graph, type.targetPressure, "target", kit::Shortest(type.targetPressure) + " bar");
  // Both ranges are stored as distances from the target, so the low one is negated to land below
  // it.
  for (const auto& [name, offset] : {std::pair{"high", type.highPressureRange}, {"low", -type.lowPressureRange}}) {
    const float x = graph.PixelX(type.targetPressure + offset);
    graph.DrawVertical(x, kRangeColor);
    graph.DrawString(name, Graph::Alignment::Center, {x, -3}, kGripText);
  }
  MarkGrip(graph, type.gripPressureReductionAtEdge, kit::Shortest(type.gripPressureReductionAtEdge));
  graph.DrawCurve([&](float bar) { return QVC_Main::CalculateGripFromPressure(type, bar); }, kCurveColor);
  return graph;
}

// The index is used for both the wheel and its saved state, so the two lists must have the same
// order. The tyre type comes from the caller and isn't compared with the wheel's own.
Graph TyreGraphs::Product(const QVC_TireType& type, const QVC_Main& car, size_t wheel) const {
  const vehicle_sim::QVC_Wheel& tyre = *car.qvc_wheels.at(wheel);
  const vehicle_sim::QVC_WheelSettings& state = car.qvcVS.qvcWheelSettings.at(wheel);
  Graph graph(kGripGraphSize, {.start = RoundToTenth(state.tireTemperature - 150), .range = 300, .linesDistance = 50},
              {.start = 0.5f, .range = 0.7f, .linesDistance = 0.1f, .decimals = 1}, charTable_);
  DrawTitles(graph, "TEMPERATURE", 2);
  MarkValue(graph, state.tireTemperature, "", kit::Rounded(state.tireTemperature, 0.1f) + "°C");
  // This is the grip that the simulation last stored, while the curve is worked out anew. The
  // curve should cross this line at the present temperature.
  const float grip = tyre.tireIntegrityPressureTemperatureGripReductor;
  MarkGrip(graph, grip, engine::FormatFixed(grip, 2));
  graph.DrawCurve(
      [&](float celsius) {
        // The amount of air stays fixed along the curve, so each temperature has its own pressure.
        // The chamber volume comes from the wheel's own axle, as front and rear can differ.
        const float bar = QVC_Main::GetTirePressure(tyre.Axle().Suspension_ChamberVolume, state.tireAirMol, celsius);
        return QVC_Main::CalculateGripFromProduct(type, celsius, bar) * tyre.tireIntegrityGripReductor;
      },
      kCurveColor);
  return graph;
}

Graph TyreGraphs::Friction(const vehicle_sim::Q3DW_GenericWheelFrictionCurve& shape) const {
  constexpr float kForceRange = 10000;  // N; doubled for a curve that wouldn't fit
  const float forceRange =
      std::max(shape.extremumValue, shape.asymptoteValue) < kForceRange ? kForceRange : 2 * kForceRange;
  Graph graph(kFrictionGraphSize, {.range = 5, .linesDistance = 1, .decimals = 1},
              {.range = forceRange, .linesDistance = forceRange / 10}, charTable_);
  DrawTitles(graph, "SLIP", 5);
  MarkFrictionLimits(graph, shape);
  vehicle_sim::QVS_WheelFrictionCurve curve;
  curve.SetShape(shape);
  // Set after the shape, which has a stiffness of its own. At 1 the curve shows the plain forces
  // and agrees with the marked limits.
  curve.Stiffness() = 1;
  graph.DrawCurve([&](float slip) { return curve.Evaluate(slip); }, kCurveColor);
  return graph;
}

}  // namespace gameplay
