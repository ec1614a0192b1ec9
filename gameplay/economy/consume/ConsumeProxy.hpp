#pragma once
#include "gameplay/base/connection/ServerProxy.hpp"
#include "records/Enumerations.hpp"

namespace gameplay {

/// Pays with a currency or a bag item. The new balances and the goods arrive as pushes before the answer.
class ConsumeProxy : public ServerProxy<ConsumeProxy> {
 public:
  /// Returns whether a request was sent. If the player is short, this opens the out-of-currency offer instead and
  /// neither callback runs.
  bool ConsumeItem(records::ConsumeModuleType moduleType, int associatedConfigID, framework::Callback successCallback,
                   FailureCallback failedCallback);
};

}  // namespace gameplay
