/*
 * Adds the story mode's proxy and its two modules to the feature list in one call.
 */
#include "gameplay/FeatureList.hpp"
#include "gameplay/menu/story/ChapterProxy.hpp"
#include "gameplay/menu/story/SelectChapter.hpp"
#include "gameplay/menu/story/StoryRace.hpp"

namespace gameplay {

void RegisterMenuStory(FeatureList& features) {
  features.Provide<ChapterProxy, StoryRaceModule, SelectChapterModule>();
}

}  // namespace gameplay
