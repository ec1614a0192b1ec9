#pragma once
#include <vector>

#include "engine/ui/elements/Text.hpp"
#include "framework/registry/Feature.hpp"
#include "records/PBData.pb.h"

namespace gameplay {

/// The player's friends and pending requests, and the chat history. The server keeps no history: it is a protobuf file
/// per user on this device.
class FriendModel : public framework::ModelSingleton<FriendModel> {
 public:
  void AddListener() override;

  const records::FriendInfo* FindFriend(uint64_t userID) const;
  records::GameStateType GetFriendGameState(uint64_t userID) const;  ///< a stranger counts as online
  void SetGameStateDisplay(engine::Text& label, records::GameStateType state) const;
  void RefreshFriendList();
  void RefreshRequestList();

  // The selection is a user ID and is looked up at each use, as the record and the history are replaced at a re-login.
  void SelectChatUser(uint64_t userID) { selectedUserID_ = userID; }
  const records::FriendInfo* CurrentSelectFriendInfo() const { return FindFriend(selectedUserID_); }
  const records::ChatInfoList& CurrentChatInfo() const { return ChatWith(selectedUserID_); }

  const records::ChatInfoList& ChatWith(uint64_t userID) const;  ///< oldest line first
  void AppendChatInfo(uint64_t otherUserID, const records::ChatInfo& line);
  const records::ChatInfoMap& LocalChatInfoMap() const { return localChatInfoMap_; }
  void ClearLocalChatInfo();
  void DeleteAllChatFiles();  ///< of every user of this device
  std::string GetChatInfoFileName() const;

  std::vector<records::FriendInfo> FriendInfoList;  ///< a snapshot; use GetFriendGameState for the current state
  std::vector<records::FriendRequestInfo> AllFriendRequestInfo;

 private:
  void OnPlayerDataReplaced();
  void LoadLocalChatInfo();
  void ReadChatFile();
  void MergeOfflineChats();
  void SaveLocalChatInfo() const;
  records::ChatInfoList& EditChatWith(uint64_t userID);

  records::ChatInfoMap localChatInfoMap_;
  uint64_t selectedUserID_ = 0;
  bool mayOverwriteChatFile_ = true;
};

}  // namespace gameplay
