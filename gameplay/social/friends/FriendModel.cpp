/*
 * Keeps the friend lists and the chat history in step with the player's record. When the record is
 * replaced, both lists are copied from it anew. When the game is entered, the history is read from
 * its file, joined with the lines that arrived while the player was offline, and written back.
 * Later changes save the whole history at once, unless mayOverwriteChatFile_ forbids it.
 */
#include "gameplay/social/friends/FriendModel.hpp"

#include "framework/bus/MessageIds.hpp"
#include "framework/cloud/FileManager.hpp"
#include "framework/constants/GameConst.hpp"
#include "framework/utils/HashUtils.hpp"
#include "framework/utils/LogUtils.hpp"
#include "framework/utils/NumberUtils.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/base/player/PlayerMessageID.hpp"
#include "records/OrderedMap.hpp"
#include "records/Parse.hpp"

namespace gameplay {

static std::string ChatSaveFolder() {
  return framework::AppConst::DataFolder.string() + "/Message/";
}

void FriendModel::AddListener() {
  framework::Listen<&FriendModel::LoadLocalChatInfo>(framework::GamePlayMessageID::EnterGameSuccess, this);
  framework::Listen<&FriendModel::OnPlayerDataReplaced>(PlayerMessageID::PlayerDataReplaced, this);
}

// ---- friends and requests ----

void FriendModel::OnPlayerDataReplaced() {
  RefreshFriendList();
  RefreshRequestList();
}

void FriendModel::RefreshFriendList() {
  FriendInfoList.clear();
  for (const auto& entry : CurrentPlayer().friendsdata().friendmap().infomap()) FriendInfoList.push_back(entry.value());
  framework::Send(framework::ModuleMessageID::RefreshFriendList);
}

// Joins three lists of the record in a fixed order: requests to add, requests to confirm, requests
// to delete.
void FriendModel::RefreshRequestList() {
  const records::FriendsData& data = CurrentPlayer().friendsdata();
  AllFriendRequestInfo.clear();
  for (const auto* list :
       {&data.friendaddrequestlist(), &data.friendaddconfirmrequestlist(), &data.frienddeleterequestlist()})
    AllFriendRequestInfo.insert(AllFriendRequestInfo.end(), list->infolist().begin(), list->infolist().end());
  framework::Send(framework::ModuleMessageID::RefreshFriendRequestList);
}

// Null means that the user isn't a friend. The pointer leads into the player's record, so use it
// at once and don't store it.
const records::FriendInfo* FriendModel::FindFriend(uint64_t userID) const {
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
  label.marks = true;
  switch (state) {
    case records::Offline: return show("Offline", HexColorConst::ButtonTextLightGrey);
    case records::OnlineIdle: return show("Online", HexColorConst::LightGreen);
    case records::OnlineRacing: return show("Racing", HexColorConst::LightRed);
    // A state without a case of its own leaves the label empty.
    default: return show("", HexColorConst::LightGreen);
  }
}

// ---- chat history ----

const records::ChatInfoList& FriendModel::ChatWith(uint64_t userID) const {
  return records::ValueOf(localChatInfoMap_.infomap(), userID);
}

// Saving is left to the callers: AppendChatInfo does it after its line, LoadLocalChatInfo once
// after the whole merge.
records::ChatInfoList& FriendModel::EditChatWith(uint64_t userID) {
  return *records::EntryOf(*localChatInfoMap_.mutable_infomap(), userID).mutable_value();
}

// Sends no RefreshChatList, unlike clearing and loading.
void FriendModel::AppendChatInfo(uint64_t otherUserID, const records::ChatInfo& line) {
  *EditChatWith(otherUserID).add_infolist() = line;
  SaveLocalChatInfo();
}

// The history is cleared first because that may still write an empty file, which then goes with
// the folder. In the other order the save could leave a file behind.
void FriendModel::DeleteAllChatFiles() {
  ClearLocalChatInfo();
  std::error_code ignored;
  std::filesystem::remove_all(ChatSaveFolder(), ignored);
}

void FriendModel::ClearLocalChatInfo() {
  localChatInfoMap_.Clear();
  SaveLocalChatInfo();
  framework::Send(framework::ModuleMessageID::RefreshChatList);
}

// The name depends on the current player, so a history must be saved while the player it was
// loaded for is still current. For user 42 it is the hash of "42ChatInfoMap".
std::string FriendModel::GetChatInfoFileName() const {
  return framework::HashUtils::MD5(std::to_string(CurrentPlayer().id()) + "ChatInfoMap");
}

// Reading empties the history in memory, so the offline lines can be added only afterwards. They
// are saved right away, as the merge removes them from the record.
void FriendModel::LoadLocalChatInfo() {
  ReadChatFile();
  MergeOfflineChats();
  SaveLocalChatInfo();
  framework::Send(framework::ModuleMessageID::RefreshChatList);
}

void FriendModel::ReadChatFile() {
  localChatInfoMap_.Clear();
  // Set anew at each load: a damaged file of one user mustn't keep the next user's history from
  // being saved.
  mayOverwriteChatFile_ = true;
  try {
    const auto bytes = framework::FileManager::Instance().LoadByte(ChatSaveFolder(), GetChatInfoFileName());
    // A missing file is no damage: the history starts empty and may be saved.
    if (!bytes || records::Parse(*bytes, localChatInfoMap_)) return;
  } catch (const std::exception& error) {
    framework::LogUtils::Warning(error.what());
  }
  // A file that can't be read or parsed is moved aside, so that the next save doesn't destroy it.
  // If canonical fails, it returns an empty path and the rename fails as well. Then saving stays
  // off until the next load.
  const std::string path = ChatSaveFolder() + GetChatInfoFileName();
  std::error_code renameError;
  const std::string damaged = std::filesystem::canonical(path, renameError);  // a link to it stays
  std::filesystem::rename(damaged, damaged + ".damaged", renameError);
  mayOverwriteChatFile_ = !renameError;
  engine::Log(engine::LogLevel::Warning, "the chat history " + path + " can't be read; starting an empty one");
}

void FriendModel::MergeOfflineChats() {
  records::PlayerData* player = PlayerDataModel::Instance().Data();
  if (!player) return;
  // The server repeats lines whose delivery it couldn't confirm.
  for (const auto& entry : player->friendsdata().offlinechatinfomap().infomap()) {
    auto& lines = *EditChatWith(entry.key()).mutable_infolist();
    // Only lines stored before the merge are compared, so two equal lines within the offline batch
    // are both kept. With 3 stored lines and 2 offline ones, one of them already stored, the list
    // ends with 4. The iterators are fetched again for each line because Add may move the
    // elements.
    const int storedCount = lines.size();
    for (const records::ChatInfo& line : entry.value().infolist()) {
      const auto isSameLine = [&](const records::ChatInfo& stored) {
        return stored.fromuserid() == line.fromuserid() && stored.createtimestamp() == line.createtimestamp() &&
               stored.chatcontent() == line.chatcontent();
      };
      if (std::none_of(lines.begin(), lines.begin() + storedCount, isSameLine)) *lines.Add() = line;
    }
  }
  // Cleared so that another load of the same record finds nothing to merge. The check keeps
  // mutable_friendsdata from creating an empty message.
  if (player->has_friendsdata()) player->mutable_friendsdata()->clear_offlinechatinfomap();
}

void FriendModel::SaveLocalChatInfo() const {
  if (!mayOverwriteChatFile_) return;
  try {
    framework::FileManager::Instance().SaveBytes(ChatSaveFolder(), GetChatInfoFileName(),
                                                 localChatInfoMap_.SerializeAsString());
  } catch (const std::exception& error) {  // the next save writes the whole history again
    engine::Log(engine::LogLevel::Warning, std::string("the chat history can't be saved: ") + error.what());
  }
}

}  // namespace gameplay
