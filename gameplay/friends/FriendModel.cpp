/*
 * Looks friends up in the current player's data and turns a game state into a coloured word on a
 * label. Nothing is cached here, so each lookup reads the data as it stands at that moment.
 */
#include "gameplay/friends/FriendModel.hpp"

#include "framework/constants/GameConst.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "gameplay/player/PlayerDataModel.hpp"
#include "records/OrderedMap.hpp"

namespace gameplay {

const records::FriendInfo* FriendModel::FindFriend(uint64_t userID) const {
  // Null means that the ID isn't in the friend map. Use the result at once, since it points into
  // the player's record.
  const auto* entry = records::Find(CurrentPlayer().friendsdata().friendmap().infomap(), userID);
  return entry ? &entry->value() : nullptr;
}

records::GameStateType FriendModel::GetFriendGameState(uint64_t userID) const {
  const records::FriendInfo* info = FindFriend(userID);
  return info ? info->gamestate() : records::OnlineIdle;
}

void FriendModel::SetGameStateDisplay(engine::Text& label, records::GameStateType state) const {
  using framework::HexColorConst;
  const auto show = [&](const char* word, std::string_view color) {
    label.text = framework::RichTextUtils::GetColoredString(word, std::string(color));
  };
  // The colour is part of the string, as rich text, so the label has to read marks.
  label.marks = true;
  switch (state) {
    case records::Offline: return show("Offline", HexColorConst::ButtonTextLightGrey);
    case records::OnlineIdle: return show("Online", HexColorConst::LightGreen);
    case records::OnlineRacing: return show("Racing", HexColorConst::LightRed);
    // An unlisted state blanks the label, so a reused one doesn't keep its old word.
    default: return show("", HexColorConst::LightGreen);
  }
}

}  // namespace gameplay
