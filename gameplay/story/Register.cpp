#include "gameplay/FeatureList.hpp"
#include "gameplay/story/ChapterProxy.hpp"
#include "gameplay/story/SelectChapter.hpp"
#include "gameplay/story/StoryRace.hpp"

namespace gameplay {

void RegisterStory(FeatureList& features) {
  features.Provide<ChapterProxy, StoryRaceModule, SelectChapterModule>();
}

}  // namespace gameplay
