#include "server/Settings.hpp"

#include "engine/storage/Files.hpp"

namespace server {

void ReadSettingsFile(const std::filesystem::path& file, Settings& settings, engine::Report& report) {
  const std::optional<std::string> text = engine::ReadFile(file);
  if (!text) return report.lines.push_back("can't read the settings in " + file.string());
  report.file = file;
  engine::Loader loader{report};
  engine::FieldsOf<Settings>().Read(&settings, engine::ParseYaml(*text, report), loader);
}

Settings ReadSettings(const std::vector<std::string>& words, engine::Report& report) {
  Settings settings;
  engine::Loader loader{report};
  const engine::FieldList& fields = engine::FieldsOf<Settings>();
  for (size_t i = 0; i < words.size(); i += 2) {
    if (!words[i].starts_with("--") || i + 1 == words.size()) {
      report.lines.push_back("'" + words[i] + "' should be --name and a value");
      break;
    }
    engine::Value entry;
    if (words[i] == "--settings") {
      ReadSettingsFile(words[i + 1], settings, report);
      continue;
    }
    report.file = "command line";
    if (words[i + 1].starts_with('[')) entry = engine::ParseYaml(words[i + 1], report);
    if (entry.kind == engine::Value::kNone) entry.kind = engine::Value::kText, entry.text = words[i + 1];
    entry.key = words[i].substr(2);
    if (!fields.ReadOne(&settings, entry, loader)) report.lines.push_back("there is no setting " + words[i]);
  }
  return settings;
}

std::string DescribeSettings() {
  static constexpr std::pair<const char*, const char*> kMeanings[] = {
      {"address", "where to listen; 0.0.0.0 lets other devices in, best through an encrypted tunnel"},
      {"port", "0 takes any"},
      {"anyFreePort", "when the port is taken"},
      {"data", "folder of the database"},
      {"tables", "folder of the compiled tables; else those beside the program"},
      {"durable", "waits for the disk before each answer; without, a power cut loses the last seconds"},
      {"logCommands", "one line for each; faults are logged in any case"},
      {"startCars", "a new player's cars"},
      {"startCash", "and balances"},
      {"startCoin", ""},
      {"startSpin", ""},
      {"startVehicleTuningToken", ""},
      {"minAndroidVersion", "1.4, for example: older apps must update"},
      {"minIosVersion", ""},
      {"maxConnections", "beyond it, silent ones make room for new ones"},
      {"refuseShortRaces", "race times that no car reaches; for load tests, say false"},
      {"gameMaster", "lets every player use the developers' tools"},
      {"mailCommand", "sends check codes: called with the address alone, reads the mail"},
      {"socialCommand", "reads an access token and prints whose it is: the network's user ID"},
  };
  const Settings defaults;
  std::string text;
  for (const auto& [name, meaning] : kMeanings) {
    const engine::Field* field = engine::FieldsOf<Settings>().Find(name);
    engine::Value value;
    field->type->write(field->In(&defaults), value);
    const std::string shown = value.items.empty() ? value.text : "[" + value.items[0].text + "]";
    std::string line = "  --" + std::string(name) + " " + shown;
    line.resize(std::max<size_t>(line.size(), 32), ' ');
    text += line + "  " + meaning + "\n";
  }
  return text;
}

}  // namespace server
