#include "gameplay/economy/consume/ConsumeProxy.hpp"

#include "gameplay/base/player/PropertyManager.hpp"
#include "gameplay/economy/consume/ConsumeModel.hpp"
#include "gameplay/economy/consume/OutOfPropertyManager.hpp"

namespace gameplay {

bool ConsumeProxy::ConsumeItem(records::ConsumeModuleType moduleType, int associatedConfigID,
                               framework::Callback successCallback, FailureCallback failedCallback) {
  const ConsumeModel& model = ConsumeModel::Instance();
  const std::optional<ConsumeCost> cost = model.GetConsumeItemIDAndAmount(moduleType, associatedConfigID);
  if (!cost) {
    if (failedCallback) failedCallback("This offer is not available.");
    return false;
  }
  if (const int64_t shortfall = model.GetShortfall(cost->itemID, cost->amount); shortfall > 0) {
    OutOfPropertyManager::Instance().ShowOutOfProperty(cost->itemID, shortfall);
    return false;
  }

  protocol::ConsumeItem_Client2Server request;
  request.set_consumemoduletype(static_cast<int>(moduleType));
  request.set_associatedconfigid(associatedConfigID);
  const auto onSuccess = [successCallback = std::move(successCallback)] {
    PropertyManager::Instance().RefreshAllProperty(true);
    if (successCallback) successCallback();
  };
  Request(request, Outcome<protocol::ConsumeItem_Server2Client>(onSuccess, std::move(failedCallback)));
  return true;
}

}  // namespace gameplay
