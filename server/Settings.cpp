/*
 * Fills the server's settings from a YAML file and from command line options, using the field list
 * of Settings for both. CommandLineFor makes one option per entry of a description table and
 * serves parsing as well as the help text. An option's value is wrapped as a YAML entry, so that
 * it passes through the same reader and the same checks as a file. Problems are collected in a
 * report instead of being thrown.
 */
#include "server/Settings.hpp"

#include "engine/cli/CommandLine.hpp"
#include "engine/storage/Files.hpp"

namespace server {

void ReadSettingsFile(const std::filesystem::path& file, Settings& settings, engine::Report& report) {
  const std::optional<std::string> text = engine::ReadFile(file);
  if (!text) return report.lines.push_back("can't read the settings in " + file.string());
  // Set before parsing, so that the report ties the problems found from here on to this file.
  report.file = file;
  engine::Loader loader{report};
  engine::FieldsOf<Settings>().Read(&settings, engine::ParseYaml(*text, report), loader);
}

namespace {

// Each name must be that of a field in Settings, because DefaultOf uses the field it finds without
// a check. A setting without an entry here gets no option and no help, though a file can still set
// it.
constexpr std::pair<const char*, const char*> kDescriptions[] = {
    {"address", "address to bind; 0.0.0.0 admits other devices, best through an encrypted tunnel"},
    {"port", "TCP port; 0 picks a free one"},
    {"anyFreePort", "falls back to a free port when the port is in use"},
    {"data", "database folder"},
    {"tables", "folder of the compiled tables; by default those beside the program"},
    {"durable", "syncs to disk before each response; without it, a power cut loses the last seconds"},
    {"logCommands", "logs one line per command"},
    {"startCars", "a new player's cars"},
    {"startCash", "a new player's cash"},
    {"startCoin", "a new player's coins"},
    {"startSpin", "a new player's spins"},
    {"startVehicleTuningToken", "a new player's tuning tokens"},
    {"minAndroidVersion", "older Android and desktop apps must update; for example 1.4"},
    {"minIosVersion", "older iOS apps must update"},
    {"maxConnections", "at this limit, connections that aren't in the game are dropped to admit new ones"},
    {"maxSharePerAddress", "percent of these connections that one IP address may hold; 100 behind a tunnel"},
    {"maxRequestsPerPlayer", "requests that one player may send in a minute; further ones wait"},
    {"maxRequestsPerAddress", "requests from one IP address in a minute; raise it behind a tunnel"},
    {"maxQueuedPerAddress", "slow logins or registrations that one IP address may queue; raise it behind a tunnel"},
    {"maxGuestsPerAddress", "new guests from one IP address in ten minutes; raise it behind a tunnel"},
    {"maxFriendRequestsPerAddress", "friend requests from one IP address in ten minutes; raise it behind a tunnel"},
    {"maxFriendRequestShare",
     "percent of a player's open friend requests that one IP address may hold; 100 behind a tunnel"},
    {"maxLogLinesPerAddress", "log lines that one IP address may cause in ten minutes; the others are only counted"},
    {"maxMailsPerAddress", "check codes that one IP address may have sent in ten minutes; raise it behind a tunnel"},
    {"maxMailsPerMailbox", "check codes sent to one mailbox in ten minutes, whatever follows a + in its name"},
    {"refuseShortRaces", "rejects impossibly short or overlapping race times; turn it off for load tests"},
    {"gameMaster", "lets every player use the developer commands"},
    {"mailCommand", "program that sends check codes: gets the address as its argument, the mail on stdin"},
    {"socialCommand", "program that reads an access token on stdin and prints the social network's user ID"},
};

// Writes the field of a fresh Settings as text, so values already read don't show up as defaults.
// The port gives 8888. Of a list only the first item is shown, which is enough for startCars,
// whose default is [1001].
std::string DefaultOf(const char* name) {
  const Settings defaults;
  const engine::Field* field = engine::FieldsOf<Settings>().Find(name);
  engine::Value value;
  field->type->write(field->In(&defaults), value);
  return value.items.empty() ? value.text : "[" + value.items[0].text + "]";
}

/// Sets one field through the same reader as a settings file, which reports invalid values itself.
void ReadSetting(const char* name, const std::string& text, Settings& settings, engine::Report& report) {
  report.file = "command line";
  engine::Value entry;
  // Only lists, such as [1001, 1002], are parsed as YAML. Other values are taken literally, so
  // that characters with a meaning in YAML need no quotes.
  if (text.starts_with('[')) entry = engine::ParseYaml(text, report);
  // Also reached when a list doesn't parse; the field's reader then gets the raw text.
  if (entry.kind == engine::Value::kNone) {
    entry.kind = engine::Value::kText;
    entry.text = text;
  }
  // Comes after the parsing, which replaces the whole entry.
  entry.key = name;
  engine::Loader loader{report};
  engine::FieldsOf<Settings>().ReadOne(&settings, entry, loader);
}

// The callbacks keep references to both arguments, which must therefore outlive the returned
// object.
engine::CommandLine CommandLineFor(Settings& settings, engine::Report& report) {
  engine::CommandLine line("tessavin-server");
  line.Add({"--settings", "FILE", "reads these settings from a YAML file", [&](const std::string& file) {
              ReadSettingsFile(file, settings, report);
              // True even if the file can't be read, since that is already in the report.
              return true;
            }});
  for (const auto& [name, description] : kDescriptions) {
    const std::string fallback = DefaultOf(name);
    // The default follows in parentheses, as in "TCP port; 0 picks a free one (8888)". Settings
    // that are empty by default get none.
    line.Add({std::string("--") + name, "VALUE", description + (fallback.empty() ? "" : " (" + fallback + ")"),
              [&settings, &report, field = name](const std::string& value) {
                ReadSetting(field, value, settings, report);
                return true;
              }});
  }
  return line;
}

}  // namespace

// Returns settings even after errors, with the affected fields possibly left at their defaults, so
// the caller has to look at the report before using them.
Settings ReadSettings(const std::vector<std::string>& args, engine::Report& report) {
  Settings settings;
  const std::string error = CommandLineFor(settings, report).Parse(args);
  if (!error.empty()) report.lines.push_back(error);
  return settings;
}

std::string DescribeSettings() {
  // Nothing is parsed here; the callbacks merely need something to refer to.
  Settings settings;
  engine::Report report;
  return CommandLineFor(settings, report).Help();
}

}  // namespace server
