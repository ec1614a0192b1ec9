#pragma once
#include <string>

#include "records/PBData.pb.h"

/// What the longer entries of the game-master panel do. Those that return a bool return false if they did nothing,
/// because their input is invalid.
namespace gameplay::game_master {

void ShowSerializedInfo(const std::string& title, const std::string& content);
void ShowRecord(const std::string& title, const google::protobuf::Message& record);
void ShowSafeArea();
/// Deletes the key/value store, the caches and the chats. Saved games, the client ID and the key stay.
void ClearClientData();

void ChangeBalance(records::GMCommandType command, records::PropertyType type, const std::string& amount,
                   const std::string& resultTitle);
void ShowSampleNotification();
void ShowSampleNotificationSeries();
void ShowSampleExperienceReward();
void ShowSampleCurrencyReward();

void SetCheckInDays(const std::string& days);
void SetCheckInGroup(const std::string& groupID);
bool SetCheckInDate(const std::string& date);  ///< yyyyMMdd
bool FeedAchievement(const std::string& type, const std::string& amount);
void ResetAchievements();
bool AddFriend(const std::string& userID);
void RevealCar(int vehicleID);
bool ClaimOutOfPropertyAd();

}  // namespace gameplay::game_master
