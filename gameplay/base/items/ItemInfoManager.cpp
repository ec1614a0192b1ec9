/*
 * Checks that an item is a random box with complete table data, then asks for its info panel by
 * message; a missing target or row is logged and nothing opens.
 */
#include "gameplay/base/items/ItemInfoManager.hpp"

#include "framework/registry/PanelMessageID.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/LogUtils.hpp"
#include "gameplay/base/items/ItemModel.hpp"

namespace gameplay {

void ItemInfoManager::ShowItemInfo(int itemID, engine::Object* target) {
  if (!target) return framework::LogUtils::Error("no target for item", itemID);
  const records::ItemConfig* item = framework::ItemConfigModel::Instance().GetConfigByID(itemID);
  if (!item) return framework::LogUtils::Error("unknown item", itemID);
  if (!ItemModel::Instance().IsOfType(itemID, records::ItemType::RandomBox)) return;
  // The message carries the item's row, not the box's, so a missing box row is reported here.
  if (!framework::RandomBoxConfigModel::Instance().GetConfigByID(itemID))
    return framework::LogUtils::Error("no random box row for item", itemID);
  framework::Send(framework::PanelMessageID::ItemInfoPanel_Open, item, target);
}

}  // namespace gameplay
