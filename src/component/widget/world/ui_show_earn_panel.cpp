#include "component/widget/world/ui_show_earn_panel.h"

#include "component/widget/item_look.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/proxy/war/emperor_city_proxy.h"
#include "game/text_words.h"

std::string UIShowEarnPanel::titleOf(int cityType) {
  return TextWords::get(cityType == CAMP ? 550027 : 550028);  // 占领增益 / 每小时产出
}

std::string UIShowEarnPanel::linesOf(const std::vector<int>& buffs, int cityType) {
  std::string lines;
  auto add = [&lines](const std::string& line) { lines += (lines.empty() ? "" : "\n") + line; };

  for (int id : buffs) {
    Row buff = ConfigDataManager::find(ConfigData::EmperorWarBuffConfig, id);
    if (cityType == CAMP) add(std::string(buff.text("buffInfo")));
    for (const RewardItem& item : EmperorCityProxy::getYields(buff))
      add(ItemLook::of(item).name + "  " + StringUtils::formatNumberByK3(double(item.num)) + "/H");
  }
  return lines;
}

void UIShowEarnPanel::setView(const std::vector<int>& buffs, int cityType, const std::string& tip) {
  setText("top/plate/name", titleOf(cityType));
  setText("linesTxt", linesOf(buffs, cityType));
  setText("tipTxt", cityType == CAMP ? tip : "");
}
