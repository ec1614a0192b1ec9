/*
 * Implements the script steps for panels, bus messages, scenes and popups. AddGameSteps registers
 * each one with its least number of arguments, which is why the functions read args[0] unchecked.
 * The waiting steps return false until their condition holds and note in context.actual what they
 * found instead; the others act once and return true. An unknown scene or popup, or an unknown
 * panel in `wait gone`, throws.
 */
#include "app/GameSteps.hpp"

#include <algorithm>

#include "engine/host/UiQuery.hpp"
#include "framework/bus/MessageCenter.hpp"
#include "framework/popups/PopupMessageManager.hpp"
#include "framework/scenes/AppSceneManager.hpp"
#include "framework/screens/PanelAnimation.hpp"
#include "framework/screens/UICanvasManager.hpp"
#include "framework/tables/ConfigTables.hpp"

namespace app {
namespace {

using namespace framework;
using Context = engine::Script::Context;

/// The objects of all panels: open, hidden or closing.
std::vector<const engine::Object*> PanelObjects() {
  const UICanvasManager& canvas = UICanvasManager::Instance();
  std::vector<const engine::Object*> objects;
  // Before there is a canvas the loop doesn't run and the list is empty. Children without a
  // PanelRoot are left out, which IsOpen relies on.
  for (size_t layer = 0; canvas.Canvas() && layer < NamesOf(PanelLayer{}).size(); ++layer)
    for (const auto& object : canvas.GetPanelLayer(static_cast<PanelLayer>(layer)).Children())
      if (object->Get<PanelRoot>()) objects.push_back(object.get());
  return objects;
}

// Takes only objects from PanelObjects, since it uses their PanelRoot without a check. The
// pointers are tested before use, so a panel without an animation counts as not open.
bool IsOpen(const engine::Object& object) {
  const auto& panel = object.Get<PanelRoot>()->panel;
  return object.IsActive() && panel && panel->IsOnCanvas() && panel->panelAnimation && panel->panelAnimation->IsOpen();
}

bool IsPanelOpen(Context& context) {
  // Built anew on each call, so it names the panels open at the latest try.
  context.actual = "open panels:";
  for (const engine::Object* object : PanelObjects()) {
    if (!IsOpen(*object)) continue;
    if (object->name == context.args[0]) return true;
    context.actual += " " + object->name;
  }
  return false;
}

bool PanelTemplateExists(const std::string& name) {
  const std::filesystem::recursive_directory_iterator files(engine::PackagedFolder() / "Prefabs/UIModule");
  // Searches all subfolders: "MainMenuPanel" needs a file "MainMenuPanel.yaml" at some depth.
  return std::any_of(begin(files), end(files),
                     [&](const auto& file) { return file.path().filename() == name + ".yaml"; });
}

bool IsPanelGone(Context& context) {
  const std::string& name = context.args[0];
  // A misspelt name would always be gone.
  if (context.frame == 0 && !PanelTemplateExists(name)) throw std::runtime_error("there is no panel " + name);
  context.actual = "the panel, still on the screen";
  // PanelObjects includes closing panels, so one that fades out holds the step up until it is no
  // longer visible. A panel that was never opened passes at once.
  return std::ranges::none_of(PanelObjects(), [&](const engine::Object* object) {
    return object->name == name && (IsOpen(*object) || engine::UiQuery::IsVisible(*object));
  });
}

// Also drops everything sent before the match, so successive waits follow the order of sending.
// After A, B, A, C, waiting for B leaves A and C; a second wait for B then needs a new message. A
// miss removes nothing.
bool ConsumeMessage(std::vector<std::string>& sent, Context& context) {
  const auto found = std::ranges::find(sent, context.args[0]);
  context.actual = sent.empty() ? "nothing was sent" : "the last one was " + sent.back();
  if (found == sent.end()) return false;
  sent.erase(sent.begin(), found + 1);
  return true;
}

bool SendMessage(Context& context) {
  Send(context.args[0]);
  return true;
}

records::SceneID SceneNamed(const std::string& name) {
  for (const records::SceneConfig& scene : SceneConfigModel::Instance().List()) {
    const auto id = static_cast<records::SceneID>(scene.sceneid());
    // Compares the enumeration's own name, exactly and with its case; only scenes that have a row
    // in the table can be found.
    if (records::NameOf(id) == name) return id;
  }
  throw std::runtime_error("there is no scene " + name + " in the tables");
}

bool EnterScenes(Context& context) {
  // Each name is looked up just before its request, so an unknown second name throws when the
  // first scene has already been requested.
  for (const std::string& name : context.args) AppSceneManager::Instance().EnterScene(SceneNamed(name));
  return true;
}

bool ShowPopup(Context& context) {
  const std::string& kind = context.args[0];
  // Only the text comes from the script; a warning and a dialog get fixed titles.
  const std::string text = context.Text(1);
  PopupMessageManager& popups = PopupMessageManager::Instance();
  if (kind == "tip")
    popups.ShowTip(text);
  else if (kind == "warning")
    popups.ShowWarning("Warning", text);
  else if (kind == "dialog")
    popups.ShowDialog("Question", text);
  else
    throw std::runtime_error("there is no popup '" + kind + "'");
  return true;
}

}  // namespace

void AddGameSteps(engine::Host& host, std::vector<std::string>& sentMessages) {
  engine::Script& script = host.GetScript();
  script.Add({"wait panel", "NAME", "until that panel is open: neither hidden nor closing", 1, IsPanelOpen});
  script.Add({"wait gone", "NAME", "until that panel is hidden or closed, and has faded out", 1, IsPanelGone});
  // std::ref makes the step work on the caller's list. A plain argument would be copied here, and
  // the step would never see a message sent later. The list must therefore live as long as the
  // step can run.
  script.Add({"wait message", "ID", "until it was sent on the bus", 1,
              std::bind_front(ConsumeMessage, std::ref(sentMessages))});
  script.Add({"send", "ID", "sends a bus message without parameters", 1, SendMessage});
  script.Add({"enter", "SCENE...", "requests scene changes, all in one frame", 1, EnterScenes});
  script.Add({"show", "tip|warning|dialog TEXT", "opens a popup, to see how a text fits", 2, ShowPopup});
}

}  // namespace app
