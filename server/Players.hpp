#pragma once
#include "server/Turn.hpp"

namespace server {

constexpr int kMostFriends = 100;
constexpr int kMostRequests = 50;  // waiting for one player
constexpr int kMostMails = 50;
// Of texts, in bytes. The whole record must fit into one frame.
constexpr size_t kLongestName = 32, kLongestGreeting = 60, kLongestMailTitle = 60, kLongestMailText = 400;
constexpr size_t kLargestMailbox = 16000, kLargestCloudSave = 12 * 1024;
constexpr size_t kLargestRecord = 60000;

/// The record that a player begins with.
StoredPlayer NewPlayer(const Game& game, int64_t user, const std::string& name);

/// What others see of a player.
records::FriendInfo CardOf(Game& game, const records::PlayerData& player);

/// Adds offline chat lines to a record that goes out, the newest first, as long as it fits into its frame. Gives those
/// that didn't fit.
records::ChatInfoMap AddOfflineChats(const records::ChatInfoMap& chats, records::PlayerData& seen);

/// Ends all friendships of a player; the friends learn of it.
void LeaveFriends(Turn& turn);

}  // namespace server
