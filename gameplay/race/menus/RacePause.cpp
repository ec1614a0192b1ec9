/*
 * Fills the pause menu from the race's models at each refresh and wires its buttons. Both ways of
 * closing go through the module's OnCloseClick, which closes the panel and then resumes the race.
 * Leaving the race goes straight to RaceSceneSystem instead, and the settings open by a message.
 */
#include "gameplay/race/menus/RacePause.hpp"

#include "framework/ResourcesManager.hpp"
#include "framework/launch/GameLaunchManager.hpp"
#include "framework/registry/PanelMessageID.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/race/flow/RaceSceneModel.hpp"
#include "gameplay/race/flow/RaceSceneSystem.hpp"

namespace gameplay {

void RacePausePanel::Awake() {
  OnClick(backgroundCloseButton, [this] { Module.OnCloseClick(); });
  OnClick(closeButton, [this] { Module.OnCloseClick(); });
  OnClick(settingsButton, [] { framework::Send(framework::PanelMessageID::SettingsPanel_Open); });
  OnClick(exitRaceButton, [] { RaceSceneSystem::Instance().ExitRaceScene(); });
}

void RacePausePanel::RefreshPanel(const MessageParams& /*parameters*/) {
  const std::string player = PlayerDataModel::Instance().GetSelfUIDDisplay();  // empty without a login
  versionText->text = framework::GetVersionDisplay() + (player.empty() ? "" : "  UID: NO." + player);

  const RaceSceneModel& race = RaceSceneModel::Instance();
  const records::RaceEventConfig* event = race.CurrentRaceEventConfig;
  // A null event gives a null track, so past the early return below both pointers can be used
  // without another check.
  const auto* track = event ? framework::LevelMapConfigModel::Instance().GetConfigByID(event->levelmapid()) : nullptr;
  trackImage->GetObject().SetActive(track != nullptr);
  if (!track) return;
  trackImage->picture = framework::ResourcesManager::Instance().LoadSprite("Sprites/TrackMap/" + track->prefabname());
  // A CurrentLap of 0 still reads "lap 1". Free drive gets no total.
  trackText->text = track->displayname() + ", lap " + std::to_string(std::max(race.CurrentLap(), 1));
  if (!race.IsFreeDrive) trackText->text += " of " + std::to_string(event->lapcount());
}

void RacePauseModule::OnCloseClick() {
  PanelModule::OnCloseClick();
  RaceSceneSystem::Instance().RaceResume();
}

}  // namespace gameplay
