#include <cstdio>

#include "engine/host/Host.hpp"
#include "workshop/Commands.hpp"

namespace workshop {

/// Draws a scene as the game would show it, with its physics and interface.
int DrawScene(Words words) {
  engine::HostOptions options;
  options.headless = true;
  options.capture = "scene.png";
  std::string name = "StartBox";
  engine::CommandLine line;
  options.AddTo(line);
  if (!words.empty() && !words[0].starts_with("--")) name = words[0], words = words.subspan(1);
  if (const std::string fault = line.Read(words); !fault.empty()) return std::fprintf(stderr, "%s\n", fault.c_str()), 1;

  engine::ComponentTypes types;
  engine::Host::AddTypes(types);
  engine::Host host(options, types);
  engine::World& world = host.GetWorld();
  const auto scene = world.Get<engine::Resources>().Load<engine::Template>("Scenes/" + name);
  if (!scene) return 1;
  world.EnterScene(scene->Root());
  return host.Run();
}

}  // namespace workshop
