#include "framework/scenes/LanguageManager.hpp"

#include "framework/Settings.hpp"
#include "framework/tables/ConfigTables.hpp"
#include "framework/utils/LogUtils.hpp"

namespace framework {

std::string LanguageManager::GetString(const std::string& key) const {
  const records::LanguageCommonConfig* row = ConfigTables().Of<records::LanguageCommonConfig>().GetConfigByKey(key);
  if (!row) {
    LogUtils::Error("语言表对应配置不存在，languageKey: ", key);
    return "";
  }
  switch (CurrentSettings().Language()) {
    case LanguageType::Chinese: return row->chinese();
    case LanguageType::French: return row->french();
    case LanguageType::German: return row->german();
    case LanguageType::Spanish: return row->spanish();
    case LanguageType::Indonesian: return row->indonesian();
    case LanguageType::Portuguese: return row->portuguese();
    default: return row->english();
  }
}

}  // namespace framework
