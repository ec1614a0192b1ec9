#include "server/Settings.hpp"

#include "engine/storage/Files.hpp"

namespace server {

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
      const std::optional<std::string> text = engine::ReadFile(words[i + 1]);
      if (!text) report.lines.push_back("can't read the settings in " + words[i + 1]);
      report.file = words[i + 1];
      fields.Read(&settings, engine::ParseYaml(text.value_or(""), report), loader);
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
  const Settings defaults;
  std::string text;
  for (const engine::Field& field : engine::FieldsOf<Settings>()) {
    engine::Value value;
    field.type->write(field.In(&defaults), value);
    const std::string shown = value.kind == engine::Value::kList ? engine::ToYaml(value) : value.text + "\n";
    text += "  --" + std::string(field.name) + " " + shown;
  }
  return text;
}

}  // namespace server
