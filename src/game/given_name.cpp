#include "game/given_name.h"

#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/filter_word_manager.h"
#include "game/say.h"
#include "game/sdk_manager.h"

NameFault faultOf(std::string_view name, const NameLength& length) {
  bool isPlain = std::ranges::all_of(StringUtils::separate(name), &FilterWordManager::isAllowed);
  if (!isPlain || !StringUtils::checkStringValid(name)) return NameFault::SIGN;
  if (!StringUtils::checkStringSize(name, length.least, length.most)) return NameFault::LENGTH;
  return FilterWordManager::wordFilter(name) == name ? NameFault::NONE : NameFault::BANNED;
}

bool mayBeNamed(std::string_view name, const NameLength& length) {
  constexpr int wrongSign = 205;
  const std::string typed(name);
  const bool isDrawn = SDKManager::filterEmoji(typed) == typed;
  const NameFault fault = isDrawn ? faultOf(name, length) : NameFault::SIGN;
  if (fault == NameFault::SIGN) say(wrongSign);
  if (fault == NameFault::LENGTH) say(length.advice);
  if (fault == NameFault::BANNED)  // as the server would
    GameUi::current().showSysMessage(
        std::string(ConfigDataManager::find(ConfigData::ErrorCodeConfig, {{"code", "20008-2"}}).text("info")));
  return fault == NameFault::NONE;
}
