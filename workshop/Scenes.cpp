/*
 * Starts a headless host, enters the scene named on the command line and lets the host run with
 * scene.png as its capture file.
 */
#include "engine/host/Host.hpp"
#include "workshop/Commands.hpp"

namespace workshop {

/// Renders a scene as the game would, with physics and UI.
int DrawScene(Words words) {
  engine::HostOptions options;
  options.headless = true;
  options.capture = "scene.png";
  std::string name = "StartBox";
  CommandLine line("./lab scene");
  // The help text is put together before parsing, while `name` still holds the default.
  line.AddArgument("NAME", "a template in Scenes; default: " + name, CommandLine::Text(name));
  options.AddTo(line);
  line.ParseOrExit(words);

  engine::ComponentTypes types;
  engine::Host::AddTypes(types);
  engine::Host host(options, types);
  engine::World& world = host.GetWorld();
  const auto scene = world.Get<engine::Resources>().Load<engine::Template>("Scenes/" + name);
  // A scene that doesn't load ends the command with exit code 1 before the host has run.
  if (!scene) return 1;
  world.EnterScene(scene->Root());
  return host.Run();
}

}  // namespace workshop
