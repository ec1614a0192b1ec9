#pragma once
#include "server/CommandContext.hpp"

namespace server {

constexpr int kMaxFriends = 100;
constexpr int kMaxMails = 50;
// Size limits that keep the whole record within one frame.
constexpr size_t kMaxNickNameLength = 32;  // letters
constexpr size_t kMaxNickNameBytes = 2 * kMaxNickNameLength;
constexpr size_t kMaxGreetingLength = 60;  // as in the game's input field
constexpr size_t kMaxGreetingBytes = 4 * kMaxGreetingLength;
constexpr size_t kMaxMailTitleBytes = 60;
constexpr size_t kMaxMailTextBytes = 400;
constexpr size_t kMaxMailboxBytes = 16000;
constexpr size_t kMaxCloudSaveBytes = 12 * 1024;
constexpr size_t kMaxRecordBytes = 60000;

/// A new player's initial record.
StoredPlayer NewPlayer(const Game& game, int64_t user, const std::string& name);

/// The public profile that other players see.
records::FriendInfo FriendInfoOf(Game& game, const records::PlayerData& player);

/// Adds as many offline chat lines to `view` as fit into one frame, preferring the newest.
void AddOfflineChats(const records::ChatInfoMap& chats, records::PlayerData& view);

/// Removes the first `count` of the `sent` lines from the store.
void EraseSentChats(const std::vector<SentChat>& sent, size_t count, records::ChatInfoMap& chats);

/// Nothing records whom a player has asked, so a deleted account's friend requests are removed on the receiver's side.
void EraseRequestsOfDeletedAccounts(Game& game, records::PlayerData& player);

/// Ends all of the player's friendships and notifies the former friends.
void RemoveAllFriends(CommandContext& context);

}  // namespace server
