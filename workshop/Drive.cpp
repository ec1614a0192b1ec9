#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "engine/audio/Wav.hpp"
#include "engine/storage/Files.hpp"
#include "tests/Paddock.hpp"
#include "vehicle_sim/testing/ProvingGround.hpp"
#include "vehicle_view/sound/VehicleSounds.hpp"
#include "workshop/Commands.hpp"

namespace workshop {

namespace {

using vehicle_sim::DriveFigures;
using vehicle_sim::ProvingGround;
using vehicle_sim::QVC_Main;

/// Somebody stands behind the car and listens.
QVC_Main& Hear(engine::World& world, const std::function<QVC_Main&(engine::World&)>& make) {
  world.AddSystem<engine::Sound>(world, engine::Mixer::Output::Recording);
  world.AddSystem<vehicle_view::VehicleSounds>(world);
  QVC_Main& car = make(world);
  engine::Object& camera = world.Create("QVS Camera", &car.GetObject());
  camera.SetLocalPosition({0, 2, -5});
  camera.Add<engine::AudioListener>();
  car.activeQVSCamera = camera;
  return car;
}

/// A drive through the gears, a bend, hard braking and a jump, as a picture, and as a sound beside it.
bool Plot(ProvingGround& ground, const std::string& file) {
  engine::Mixer& mixer = ground.GetWorld().Get<engine::Sound>().GetMixer();
  mixer.TakeRecording();
  const std::string samples = file + ".csv";
  std::FILE* out = std::fopen(samples.c_str(), "w");
  if (!out) return false;
  std::fputs("time,speed,revs,gear,spin,slide,height\n", out);
  float time = 0;
  ground.onStep = [&] {
    const QVC_Main& car = ground.Car();
    const vehicle_sim::GenericWheelHit& hit = car.qvc_wheels.back()->wheelHit;
    std::fprintf(out, "%.2f,%.2f,%.0f,%d,%.3f,%.3f,%.4f\n", time += 0.02f, ground.SpeedAhead() * 3.6f, car.engineRPM,
                 car.currentGear, hit.forwardSlip, hit.sidewaysSlip, ground.Place().y);
  };
  ground.pedals = 1;
  ground.Drive(10);
  ground.steer = 1;
  ground.Drive(2);
  ground.steer = 0;
  ground.pedals = -1;
  ground.DriveUntil([&] { return ground.SpeedAhead() < 0.1f; });
  ground.pedals = 0;
  engine::Object& car = ground.Car().GetObject();
  car.SetPosition(car.Position() + engine::Vec3{0, 0.6f, 0});
  ground.Drive(3);
  std::fclose(out);
  const std::string wav = engine::ToWav(mixer.TakeRecording(), 2, engine::Mixer::kRecordingRate);
  if (!engine::WriteFile(file + ".wav", wav)) return false;
  const bool drawn = std::system(("tools/plot_drive.py '" + samples + "' '" + file + "'").c_str()) == 0;
  std::remove(samples.c_str());
  return drawn;
}

}  // namespace

int DriveCars(Words words) {
  std::vector<std::string> names;
  std::string plot;
  for (size_t i = 0; i < words.size(); ++i) {
    if (words[i] == "--plot" && i + 1 < words.size())
      plot = words[++i];
    else
      names.push_back(words[i]);
  }
  tests::Paddock paddock;
  const char* const kHead[] = {"0-100", "0-200", "top", "100-0", "80", "140", "drop", "rest", "slalom"};
  const char* const kUnit[] = {"s", "s", "km/h", "m", "g", "g", "", "mm", "km/h"};
  for (const auto& line : {kHead, kUnit}) {
    std::printf("%-17s", "");
    for (int i = 0; i < 9; ++i) std::printf(" %6s", line[i]);
    std::puts("");
  }
  int driven = 0;
  for (const records::VehicleConfig& row : paddock.Tables().Of<records::VehicleConfig>().List()) {
    const std::string& name = row.prefabname();
    if (!names.empty() && std::find(names.begin(), names.end(), name) == names.end()) continue;
    const auto make = [&](engine::World& world) -> QVC_Main& { return paddock.Car(world, name); };
    const DriveFigures f = DriveFigures::Measure(paddock.Resources(), make, paddock.Types());
    std::printf("%-17s %6.2f %6.2f %6.0f %6.1f %6.2f %6.2f %6.2f %6.1f %6.0f\n", name.c_str(), f.to100, f.to200,
                f.topSpeed, f.brake100, f.grip80, f.grip140, f.rebound, f.restError * 1000, f.slalom);
    if (!plot.empty() && driven == 0) {
      ProvingGround ground(
          paddock.Resources(), [&](engine::World& world) -> QVC_Main& { return Hear(world, make); }, paddock.Types());
      if (!Plot(ground, plot)) return std::fprintf(stderr, "%s can't be drawn\n", plot.c_str()), 1;
    }
    ++driven;
  }
  return driven > 0 ? 0 : (std::fputs("There is no such car.\n", stderr), 1);
}

}  // namespace workshop
