#include "game/state_text.h"

#include "framework/config_data_manager.h"
#include "game/text_words.h"
#include "platform/core/log.h"

std::string stateText(int first, int state) {
  constexpr int most = 100;
  if (state > -most && state < most && ConfigDataManager::find(ConfigData::TextWords, first + state))
    return TextWords::get(first + state);
  logger::error("没有状态文本：起始编号{}，状态{}", first, state);
  return {};
}
