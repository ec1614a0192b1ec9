#include "tracks/BuildTrack.hpp"

#include "engine/storage/Files.hpp"
#include "tracks/LevelMapFile.hpp"
#include "tracks/MapPicture.hpp"
#include "tracks/Marks.hpp"

namespace tracks {

namespace {

template <class T>
T ReadYamlFile(const std::filesystem::path& file, Report& report) {
  report.file = file.filename().string();
  T drawing;
  const std::optional<std::string> text = ReadFile(file);
  if (!text) {
    report.Add(0, "there is no such file");
    return drawing;
  }
  Loader loader{.report = report};
  FieldsOf<T>().Read(&drawing, ParseYaml(*text, report), loader);
  return drawing;
}

/// A cube of 1 m.
const Planter::Prop kCube{.bounds = {{-0.5f, 0, -0.5f}, {0.5f, 1, 0.5f}}};

/// Returns a cached lookup of models. A cube stands in for one that can't be read, so that all faults are found at
/// once.
Planter::Props CachedPropLoader(const std::filesystem::path& content, Report& report) {
  auto known = std::make_shared<std::map<std::string, Planter::Prop>>();
  return [content, &report, known](const std::string& model) {
    const auto [found, isNew] = known->emplace(model, kCube);
    Planter::Prop& prop = found->second;
    if (!isNew) return prop;
    std::string path = model;
    if (path.starts_with("Surroundings/")) path[0] = 's';  // packaged path to source path
    const std::optional<std::string> bytes = ReadFile(content / (path + ".glb"));
    Report faults{path + ".glb", {}};
    const Asset<ModelFile> file = bytes ? ModelFile::Read(*bytes, faults) : nullptr;
    report.lines.insert(report.lines.end(), faults.lines.begin(), faults.lines.end());
    if (!file || file->nodes.empty() || !file->nodes[0].mesh) {
      if (faults.Ok()) report.Add(0, "there is no model " + model);
      return prop;
    }
    prop.bounds = file->nodes[0].mesh->GetBounds();
    float nearer = 0;
    for (const ModelFile::Node& node : file->nodes) {  // its levels of detail; see Scatter
      if (node.name.ends_with("card")) prop.cardFrom = nearer;
      if (node.name != "shadow") nearer = std::strtof(node.name.c_str(), nullptr);
    }
    return prop;
  };
}

BuiltTrack Build(const std::string& name, const TrackDrawing& drawing, const Surroundings& surroundings,
                 const Planter::Props& props, Report& report) {
  BuiltTrack built;
  for (const std::string& ground : {surroundings.land.ground, surroundings.vergeGround, surroundings.apronGround})
    if (!surroundings.FindGround(ground)) report.Add(0, "the surroundings have no ground '" + ground + "'");
  const Lap lap(drawing, report);
  if (!report.Ok()) return built;
  const Sides sides(drawing, surroundings, lap, report);
  if (!report.Ok()) return built;
  const Corridor corridor(lap, sides, surroundings);
  const Land land(drawing, surroundings, lap, sides, corridor, report);
  if (!report.Ok()) return built;

  const RacePath path(lap);
  const Planter planter(drawing, surroundings, lap, sides, corridor, land, props);
  if (!report.Ok()) return built;
  const AmbientOcclusion occlusion = [&](const Vec3& position) { return planter.LightAt(position); };
  TrackModel model;
  corridor.Draw(path.Line(), occlusion, model);
  land.Draw(occlusion, model);

  const std::vector<Pose> grid = PlaceGrid(path, model.solid);
  AddRoadMarkings(lap, grid, model.ground);
  if (!surroundings.lamps.empty())
    for (TrackMesh* mesh : {&model.ground, &model.fixtures})
      mesh->Tint([&](const Vec3& position) { return planter.LampLightAt(position); });

  const std::string folder = "tracks/" + name + "/";
  built.files[folder + "Ground.glb"] = model.ground.ToGlb();
  built.files[folder + "Fixtures.glb"] = model.fixtures.ToGlb();
  built.files[folder + "Solid.glb"] = model.solid.ToGlb(true);
  built.files[folder + "Map.glb"] = BuildMinimap(lap, sides).ToGlb();
  built.files["Prefabs/GameSystem/LevelMap/" + name + ".yaml"] =
      WriteLevelMap("Tracks/" + name, drawing, lap, sides, corridor, path, grid, planter, model.solid) +
      WriteReverbZones(drawing, lap);
  built.files["Sprites/TrackMap/" + name + ".png"] = DrawMap(lap, 512)->ToPng();
  built.length = lap.Length();
  built.seconds = path.Seconds();
  for (size_t i = 0; i < lap.Count(); ++i) built.width += lap.At(i).half * 2 / static_cast<float>(lap.Count());
  built.isClockwise = lap.IsClockwise();
  built.triangles = model.ground.Triangles() + model.fixtures.Triangles();
  return built;
}

}  // namespace

BuiltTrack BuildTrack(const std::filesystem::path& content, const std::string& name, Report& report) {
  const auto drawing = ReadYamlFile<TrackDrawing>(content / "tracks" / (name + ".yaml"), report);
  if (!report.Ok()) return {};
  auto surroundings = ReadYamlFile<Surroundings>(content / "surroundings" / (drawing.surroundings + ".yaml"), report);
  if (!report.Ok()) return {};
  Loader loader{.report = report};
  if (drawing.differs.kind == Value::kMap) FieldsOf<Surroundings>().Read(&surroundings, drawing.differs, loader);
  if (!report.Ok()) return {};
  report.file = name;
  return Build(name, drawing, surroundings, CachedPropLoader(content, report), report);
}

BuiltTrack BuildTrack(const std::string& name, const TrackDrawing& drawing, const Surroundings& surroundings,
                      Report& report) {
  return Build(
      name, drawing, surroundings, [](const std::string&) { return kCube; }, report);
}

}  // namespace tracks
