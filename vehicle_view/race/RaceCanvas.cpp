#include "vehicle_view/race/RaceCanvas.hpp"

#include "engine/ui/elements/Canvas.hpp"
#include "engine/ui/elements/Image.hpp"
#include "engine/ui/elements/Screen.hpp"
#include "engine/ui/elements/Text.hpp"
#include "vehicle_sim/ai/QVAI_Resources.hpp"

namespace vehicle_view {

using namespace engine;  // NOLINT: used throughout

void RaceCanvas::AfterFrame() {
  if (Canvas* canvas = GetObject().Get<Canvas>()) canvas->Use(CanvasScale::For(Screen::Of(GetWorld()).size));
}

void RaceCanvas::OpenRanking(size_t cars) {
  const auto kit = GetWorld().Get<Resources>().Load<vehicle_sim::QVAI_Resources>(vehicle_sim::QVAI_Resources::kPath);
  rankingHeader_ = ranking ? ranking->Find("RankingHeader") : nullptr;
  if (!kit || !rankingHeader_) return;
  while (rankingLines_.size() < cars) {
    Object* line = vehicle_sim::InstantiateTemplate(GetWorld(), kit->QVAI_RankingLine, rankingHeader_->Parent());
    if (!line) return;
    rankingLines_.emplace_back(line);
  }
  Run(ShowRankingEnumerator());
}

/// The rows slide out from under the header while everything scales down to its final size.
Task RaceCanvas::ShowRankingEnumerator() {
  constexpr int kFrames = 10;
  for (int frame = 0; frame <= kFrames && rankingHeader_; ++frame) {
    const float progress = static_cast<float>(frame) / kFrames;
    const Vec3 scale = Vec3::kOne * (2 - progress);
    const Element& header = *rankingHeader_->Get<Element>();
    rankingHeader_->SetLocalScale(scale);
    for (size_t i = 0; i < rankingLines_.size(); ++i) {
      const float down = header.Size().y * (1 + static_cast<float>(i) * progress);
      rankingLines_[i]->Get<Element>()->SetAnchoredPosition(header.AnchoredPosition() - Vec2{0, down});
      rankingLines_[i]->SetLocalScale(scale);
    }
    co_await NextFrame();
  }
}

void RaceCanvas::ShowRanking(const std::vector<vehicle_sim::RankingLine>& lines) {
  Resources& resources = GetWorld().Get<Resources>();
  for (size_t i = 0; i < std::min(lines.size(), rankingLines_.size()); ++i) {
    const vehicle_sim::RankingLine& line = lines[i];
    Object& shown = *rankingLines_[i];
    shown.Get<Image>()->color = line.color;
    const std::pair<const char*, std::string> texts[] = {{"PosNumber", std::to_string(line.posNumber)},
                                                         {"CarNumber", line.carNumber},
                                                         {"LapNumber", std::to_string(line.lapNumber)},
                                                         {"Gap", line.gap},
                                                         {"BestLap", line.bestLap},
                                                         {"PilotName", line.pilotName},
                                                         {"TeamName", line.teamName},
                                                         {"Pt", std::to_string(line.pt)}};
    for (const auto& [name, text] : texts) shown.Find(name)->Get<Text>()->text = text;
    for (const auto& [name, path] : {std::pair{"PilotFlag", line.pilotFlag}, {"TeamLogo", line.teamLogo}})
      shown.Find(name)->Get<Image>()->picture = path.empty() ? nullptr : resources.Load<Sprite>(path);
  }
}

}  // namespace vehicle_view
