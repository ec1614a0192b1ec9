/*
 * Draws the pictures of the cars in content/cars: contact sheets for comparing them, or the
 * preview.png that each car keeps in its folder. DrawCars reads the options, checks the names
 * against the folders and hands the chosen cars to one of three drawing functions. Each of those
 * makes a single CarStudio and calls Show for every car and level of detail before shooting it.
 * The sheets rely on a fixed number of pictures per car, which keeps their columns aligned.
 */
#include <algorithm>
#include <cstdio>
#include <filesystem>

#include "engine/storage/Files.hpp"
#include "workshop/CarStudio.hpp"
#include "workshop/Commands.hpp"
#include "workshop/EnvironmentSheets.hpp"
#include "workshop/Sheet.hpp"

namespace workshop {

using namespace engine;  // NOLINT

namespace {

namespace fs = std::filesystem;
using enum CarStudio::Detail;
using enum CarStudio::Lighting;
using Names = std::vector<std::string>;

const fs::path kFolder = "content/cars";
const Color kWall = *Color::FromHex("3A3D44");
constexpr CarStudio::Side kFront = {-38, 9};
constexpr CarStudio::Side kSide = {-90, 4};
constexpr CarStudio::Side kRear = {-145, 12};

Names AllCars() {
  Names names;
  for (const auto& entry : fs::directory_iterator(kFolder))
    if (entry.is_directory()) names.push_back(entry.path().filename().string());
  // Directory order is unspecified; sorting keeps the sheet's rows in the same order from run to
  // run.
  std::sort(names.begin(), names.end());
  return names;
}

// Reads the three coordinates of cameras/driver in the car's points.yaml. They serve as world
// coordinates in ShootFrom because the studio leaves the car at the origin, unturned. Fewer than
// three entries, or text that isn't a number, throws.
Vec3 CockpitCameraPosition(const std::string& name) {
  Report report;
  const Value points = ParseYaml(ReadFile(kFolder / name / "points.yaml").value(), report);
  const std::vector<Value>& eye = points.Find("cameras")->Find("driver")->items;
  return {std::stof(eye.at(0).text), std::stof(eye.at(1).text), std::stof(eye.at(2).text)};
}

void DrawMenuPictures(const Names& names) {
  // MenuPicture halves this, so thumbnails are 640 by 340.
  CarStudio studio(1280, 680);
  for (const std::string& name : names) {
    studio.Show(name, Full, Hall);
    WriteFile(kFolder / name / "preview.png", studio.MenuPicture().ToPng());
  }
}

void DrawContactSheet(const Names& names, const std::string& file) {
  CarStudio studio(480, 240);
  std::vector<Asset<Picture>> pictures;
  for (const std::string& name : names) {
    studio.Show(name, Full, Hall);
    for (const CarStudio::Side& side : {kFront, kSide, kRear}) pictures.push_back(studio.Shoot(side, kWall));
    // Show replaces the whole stage, so the light model comes after the last shot of the full one.
    // Its front view is the fourth picture, which makes one row per car.
    studio.Show(name, Opponent, Hall);
    pictures.push_back(studio.Shoot(kFront, kWall));
  }
  WriteSheet(file, pictures, 4);
}

/// The player's views of a car: garage, chase and cockpit.
void DrawCloseSheet(const Names& names, const std::string& file) {
  CarStudio studio(960, 540);
  std::vector<Asset<Picture>> pictures;
  for (const std::string& name : names) {
    studio.Show(name, Full, Hall);
    for (const CarStudio::Side& side : {kFront, kRear}) pictures.push_back(studio.Shoot(side, kWall));
    studio.Show(name, Full, Day);
    // Five metres behind the car's origin, looking forward and over it.
    pictures.push_back(studio.ShootFrom({0, 1.7f, -5}, 14));
    pictures.push_back(studio.ShootFrom(CockpitCameraPosition(name), 6));
    studio.Show(name, Opponent, Day);
    for (const CarStudio::Side& side : {kFront, kRear}) pictures.push_back(studio.Shoot(side, kWall));
  }
  // Six pictures per car in two columns make three rows: garage, then chase and cockpit, then the
  // opponent model.
  WriteSheet(file, pictures, 2);
}

}  // namespace

int DrawCars(Words words) {
  Names names;
  std::string out = "cars.png";
  bool close = false;
  bool menu = false;
  CommandLine line("./lab cars");
  line.AddArguments("NAME", "default: all cars, and one more sheet per environment", names);
  line.AddFlag("--close", "close-ups: garage, chase and cockpit views", close);
  line.AddFlag("--menu", "writes each car's menu thumbnail, preview.png, instead", menu);
  line.Add({"--out", "FILE.png", "the contact sheet", CommandLine::Text(out)});
  line.ParseOrExit(words);
  const Names all = AllCars();
  // Every name is checked before anything is drawn, so a typo in the last one leaves no files half
  // done.
  for (const std::string& name : names)
    if (std::ranges::count(all, name) == 0) throw std::runtime_error("There is no car '" + name + "'.");

  const Names& wanted = names.empty() ? all : names;
  // Takes precedence over --close, and --out goes unused.
  if (menu) {
    DrawMenuPictures(wanted);
    return 0;
  }
  if (close)
    DrawCloseSheet(wanted, out);
  else
    DrawContactSheet(wanted, out);
  std::printf("%s: %zu cars\n", out.c_str(), wanted.size());
  // Only the plain run over all cars adds these; they go into the folder of the contact sheet.
  if (names.empty() && !close) DrawEnvironmentSheets(fs::path(out).parent_path());
  return 0;
}

}  // namespace workshop
