/*
 * Connects the player's data to the server in three ways. Whole records, fetched or pushed,
 * replace the one in PlayerDataModel; pushed balances go entry by entry to PropertyManager; and
 * CloudSaveManager gets a link through which it reaches the saved data and sends single values.
 * Answers and pushes that report a failure change nothing.
 */
#include "gameplay/base/player/PlayerDataProxy.hpp"

#include "framework/cloud/CloudSaveManager.hpp"
#include "gameplay/base/player/PlayerDataModel.hpp"
#include "gameplay/base/player/PlayerMessageID.hpp"
#include "gameplay/base/player/PropertyManager.hpp"

namespace gameplay {

namespace {

using framework::CloudSaveValue;

void OnFetchPlayerData(const protocol::FetchPlayerData_Server2Client& answer) {
  if (!ServerProxyBase::Succeeded(answer)) return;
  // The record has to be replaced first, so that the amounts and the listeners of
  // PlayerDataReplaced work with the new one.
  PlayerDataModel::Instance().SetPlayerData(answer.playerdata());
  PropertyManager::Instance().ShowRecordedAmounts();
  framework::Send(PlayerMessageID::PlayerDataReplaced);
}

protocol::CloudSave_Client2Server CloudSaveRequest(const std::string& key, const CloudSaveValue& value) {
  protocol::CloudSave_Client2Server request;
  request.set_key(key);
  // The variant's index doubles as the type sent to the server, so the alternatives of
  // CloudSaveValue must keep the order of CloudSaveValueType. If they drift apart, std::get below
  // throws.
  request.set_valuetype(static_cast<records::CloudSaveValueType>(value.index()));
  switch (request.valuetype()) {
    case records::Bool: request.set_valuebool(std::get<bool>(value)); break;
    case records::Int: request.set_valueint(std::get<int32_t>(value)); break;
    case records::Long: request.set_valuelong(std::get<int64_t>(value)); break;
    case records::Float: request.set_valuefloat(std::get<float>(value)); break;
    default: request.set_valuestring(std::get<std::string>(value)); break;
  }
  return request;
}

// Gives nothing for a failed answer or an unknown type, and the link's stored callback is then not
// called.
std::optional<CloudSaveValue> StoredValue(const protocol::CloudSave_Server2Client& answer) {
  if (!ServerProxyBase::Succeeded(answer)) return {};
  switch (answer.valuetype()) {
    case records::Bool: return answer.valuebool();
    case records::Int: return answer.valueint();
    case records::Long: return answer.valuelong();
    case records::Float: return answer.valuefloat();
    case records::String: return answer.valuestring();
    default: return {};
  }
}

}  // namespace

void PlayerDataProxy::AddListener() {
  // The same handler serves the push and the answer to FetchPlayerData, so both replace the record
  // in the same way.
  ListenToPush<protocol::FetchPlayerData_Server2Client>(OnFetchPlayerData);
}

void PlayerDataProxy::FetchPlayerData() {
  protocol::FetchPlayerData_Client2Server request;
  request.set_userid(CurrentPlayer().basicdata().id());
  Request<protocol::FetchPlayerData_Server2Client>(request, OnFetchPlayerData);
}

void PropertyProxy::AddListener() {
  ListenToPush<protocol::SyncProperty_Server2Client>([](const auto& push) {
    if (!Succeeded(push)) return;
    for (const auto& entry : push.propertyvalue())
      PropertyManager::Instance().SetCurrentProperty(static_cast<records::PropertyType>(entry.key()), entry.value());
  });
}

void CloudSaveProxy::Init() {
  framework::CloudSaveLink link;
  // Looks the record up at each call instead of keeping a pointer, since SetPlayerData replaces
  // the record. Before the first login there is none, and the result is null.
  link.data = [] {
    records::PlayerData* player = PlayerDataModel::Instance().Data();
    return player ? player->mutable_cloudsavedata() : nullptr;
  };
  link.send = [](const std::string& key, const CloudSaveValue& value, framework::CloudSaveLink::Stored stored) {
    // Holds its own copy of the stored callback, because the answer arrives after the send has
    // returned.
    const auto onAnswer = [stored](const protocol::CloudSave_Server2Client& answer) {
      // Reports the value from the answer, not the one that was sent.
      if (const std::optional<CloudSaveValue> saved = StoredValue(answer)) stored(*saved);
    };
    Request<protocol::CloudSave_Server2Client>(CloudSaveRequest(key, value), onAnswer);
  };
  framework::CloudSaveManager::Instance().Connect(std::move(link));
}

}  // namespace gameplay
