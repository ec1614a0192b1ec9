/*
 * Measures cars in a fixed set of manoeuvres and prints one table row for each, beside the
 * expected figures where the tables have them. Candidates pairs each name with a factory, so that
 * a car can be built afresh in whichever world needs it. The column table drives both the header
 * and the rows. On request, the first chosen car is built once more with audio, and Plot drives it
 * through a script, logging every step.
 */
#include <algorithm>
#include <cstdio>
#include <cstdlib>

#include "engine/audio/Wav.hpp"
#include "engine/core/RunProgram.hpp"
#include "engine/storage/Files.hpp"
#include "tests/Paddock.hpp"
#include "vehicle_sim/testing/DriveMetrics.hpp"
#include "vehicle_sim/testing/PlainCar.hpp"
#include "vehicle_view/sound/VehicleSounds.hpp"
#include "workshop/Commands.hpp"

namespace workshop {

namespace {

using vehicle_sim::DriveMetrics;
using vehicle_sim::ProvingGround;
using vehicle_sim::QVC_Main;

/// Creates the car with audio, and a listener behind it.
QVC_Main& CreateWithAudio(engine::World& world, const std::function<QVC_Main&(engine::World&)>& make) {
  // The sound systems come before the car, so they are already in the world while its parts are
  // created.
  world.AddSystem<engine::Sound>(world, engine::Mixer::Output::Recording);
  world.AddSystem<vehicle_view::VehicleSounds>(world);
  QVC_Main& car = make(world);
  engine::Object& camera = world.Create("QVS Camera", &car.GetObject());
  camera.SetLocalPosition({0, 2, -5});
  camera.Add<engine::AudioListener>();
  car.activeQVSCamera = camera;
  return car;
}

/// Runs through the gears, a corner, hard braking and a drop; writes a telemetry plot and the audio beside it.
bool Plot(ProvingGround& ground, const std::string& file) {
  engine::Mixer& mixer = ground.GetWorld().Get<engine::Sound>().GetMixer();
  // Throws away what was recorded so far, so the audio starts together with the first row of
  // telemetry.
  mixer.TakeRecording();
  const std::string samples = file + ".csv";
  std::FILE* out = std::fopen(samples.c_str(), "w");
  if (!out) return false;
  std::fputs("time,speed,revs,gear,spin,slide,height\n", out);
  float time = 0;
  // Runs at every simulation step and adds a row. It refers to Plot's local variables, so the
  // ground must not be driven after Plot returns unless the hook is replaced first.
  ground.onStep = [&] {
    const QVC_Main& car = ground.Car();
    const vehicle_sim::GenericWheelHit& hit = car.qvc_wheels.back()->wheelHit;
    // One step is 0.02 s, so the ten seconds of full throttle below make 500 rows. Speed is turned
    // from m/s into km/h: 20 is logged as 72.
    time += 0.02f;
    std::fprintf(out, "%.2f,%.2f,%.0f,%d,%.3f,%.3f,%.4f\n", time, ground.ForwardSpeed() * 3.6f, car.engineRPM,
                 car.currentGear, hit.forwardSlip, hit.sidewaysSlip, ground.Position().y);
  };
  ground.pedals = 1;
  ground.Drive(10);
  ground.steer = 1;
  ground.Drive(2);
  ground.steer = 0;
  ground.pedals = -1;
  ground.DriveUntil([&] { return ground.ForwardSpeed() < 0.1f; });
  ground.pedals = 0;
  engine::Object& car = ground.Car().GetObject();
  // Lifts the standing car by 0.6 m; the three seconds that follow record its fall and how the
  // suspension settles.
  car.SetPosition(car.Position() + engine::Vec3{0, 0.6f, 0});
  ground.Drive(3);
  // Closing flushes the buffered rows, which the script below must find in the file.
  std::fclose(out);
  const std::string wav = engine::ToWav(mixer.TakeRecording(), 2, engine::Mixer::kRecordingRate);
  if (!engine::WriteFile(file + ".wav", wav)) return false;
  const bool isDrawn =
      engine::RunProgram({"tools/plot_drive.py", samples, file}, "", std::chrono::minutes(1)).has_value();
  // The telemetry is only an intermediate file and goes whether or not the plot was drawn.
  std::remove(samples.c_str());
  return isDrawn;
}

// One figure of the table: where to find it in DriveMetrics and how to print it. The factor
// converts units, so a rest error of 0.0042 m is printed as 4.2 mm.
struct Column {
  const char* head;
  const char* unit;
  float DriveMetrics::*metric;
  int decimals;
  float factor = 1;
};
constexpr Column kColumns[] = {{"0-60", "mph, s", &DriveMetrics::timeTo60Mph, 2},
                               {"0-100", "s", &DriveMetrics::timeTo100Kph, 2},
                               {"0-200", "s", &DriveMetrics::timeTo200Kph, 2},
                               {"top", "km/h", &DriveMetrics::topSpeed, 0},
                               {"100-0", "m", &DriveMetrics::brakingDistance, 1},
                               {"coast", "km/h", &DriveMetrics::coast, 1},
                               {"80", "g", &DriveMetrics::grip80, 2},
                               {"140", "g", &DriveMetrics::grip140, 2},
                               {"drop", "", &DriveMetrics::rebound, 2},
                               {"rest", "mm", &DriveMetrics::restError, 1, 1000},
                               {"slalom", "km/h", &DriveMetrics::slalom, 0},
                               {"sway", "mm", &DriveMetrics::sway, 1, 1000},
                               {"lean", "deg", &DriveMetrics::lean, 2}};

// A car that can be built on demand. The row with its expected figures is null for the plain test
// cars, and PrintRow then leaves those columns out.
struct Candidate {
  std::string name;
  ProvingGround::CarFactory make;
  const records::VehiclePerformanceConfig* row = nullptr;
};

/// The game's cars, and the test car with both suspension models.
std::vector<Candidate> Candidates(tests::Paddock& paddock) {
  // The factories keep references to the paddock and its table rows and are called after this
  // function has returned, so the paddock must outlive the list.
  std::vector<Candidate> all;
  for (const records::VehicleConfig& config : paddock.Tables().Of<records::VehicleConfig>().List())
    all.push_back({config.prefabname(),
                   [&](engine::World& world) -> QVC_Main& { return paddock.Car(world, config.prefabname()); },
                   paddock.Tables().Of<records::VehiclePerformanceConfig>().GetConfigByID(config.id())});
  all.push_back({"Plain", vehicle_sim::PlainCar()});
  all.push_back({"Plain_builtin", vehicle_sim::PlainCar(vehicle_sim::SuspensionType::QVSFrictionsBuiltinSuspension)});
  return all;
}

void PrintHeader() {
  // Two passes over the same columns, first for the heads and then for the units. The widths, 17
  // for the name and 6 for a figure, must match those in PrintRow.
  for (const auto line : {&Column::head, &Column::unit}) {
    std::printf("%-17s", "");
    for (const Column& column : kColumns) std::printf(" %6s", column.*line);
    std::puts(line == &Column::head ? "         expected" : "    0-60    top");
  }
}

void PrintRow(const Candidate& car, const DriveMetrics& metrics) {
  std::printf("%-17s", car.name.c_str());
  // The star in the format takes the number of decimals from the column. The member access binds
  // tighter than the product, so the metric is read first and then scaled.
  for (const Column& column : kColumns) std::printf(" %6.*f", column.decimals, metrics.*column.metric * column.factor);
  if (car.row) std::printf("  %6.1f %6.0f", car.row->zeroto60(), static_cast<double>(car.row->maxspeed()));
  std::puts("");
}

}  // namespace

int DriveCars(Words words) {
  std::vector<std::string> names;
  std::string plot;
  CommandLine line("./lab drive");
  line.AddArguments("CAR", "default: all", names);
  line.Add({"--plot", "FILE.png", "plots the first car's telemetry and records its audio", CommandLine::Text(plot)});
  line.ParseOrExit(words);
  tests::Paddock paddock;
  std::vector<Candidate> cars = Candidates(paddock);
  // A misspelt name stops the command here, before time is spent on measuring. It also means that
  // the list can't be empty after the filter below.
  for (const std::string& name : names)
    if (std::ranges::count(cars, name, &Candidate::name) == 0)
      throw std::runtime_error("There is no car " + name + ".");
  if (!names.empty())
    std::erase_if(cars, [&](const Candidate& car) { return std::ranges::count(names, car.name) == 0; });
  PrintHeader();
  for (const Candidate& car : cars)
    PrintRow(car, DriveMetrics::Measure(paddock.Resources(), car.make, paddock.Types()));
  if (plot.empty()) return 0;
  // The list keeps its own order, not that of the arguments, so front() is the first chosen car in
  // the table.
  ProvingGround ground(
      paddock.Resources(), [&](engine::World& world) -> QVC_Main& { return CreateWithAudio(world, cars.front().make); },
      paddock.Types());
  if (!Plot(ground, plot)) throw std::runtime_error(plot + " can't be plotted");
  return 0;
}

}  // namespace workshop
