#include "modules/war/world_boss/inspire_panel.h"

#include "component/screen/texture_manager.h"
#include "component/widget/trade/ui_recharge.h"
#include "framework/config_data_manager.h"
#include "game/game_ui.h"
#include "game/text_words.h"

namespace {

int priceOf(const Row& inspire, int level) { return inspire.num("goldneed") * (level + 1); }

}  // namespace

InspirePanel::InspirePanel(const PanelPlace& place) : BasicPanel(place) { setTitle(TextWords::get(280100)); }

int InspirePanel::levelOf(const Row& inspire) const {
  return proxy<WorldBossProxy>().getInspireLevelByType(module<WorldBossModule>().activityId(), inspire.num("ID"));
}

void InspirePanel::onShowHandler() {
  std::vector<Row> offered;
  for (auto& [type, level] : proxy<WorldBossProxy>().getInspireDataById(module<WorldBossModule>().activityId()))
    if (Row row = ConfigDataManager::find(ConfigData::InspireConfig, type)) offered.push_back(row);
  rows(find("list"), offered, &InspirePanel::drawLine);
}

void InspirePanel::drawLine(Line& line, const Row& inspire, int) {
  int level = levelOf(inspire);
  bool isHighest = level >= inspire.num("maxlv");
  TextureManager::updateImageView(line.icon, "images/otherIcon/" + std::to_string(inspire.num("icon")) + ".png");
  line.name.setText(std::string(inspire.text("name")) + " Lv." + std::to_string(level));
  line.info.setText(std::string(inspire.text("info")));
  line.price.setText(isHighest ? "" : std::to_string(priceOf(inspire, level)));
  line.root.find("gold")->setVisible(!isHighest);
  onTap(line.levelUp, &InspirePanel::sendLevelUpReq, inspire);
}

void InspirePanel::sendLevelUpReq(const Row& inspire) {
  int level = levelOf(inspire);
  if (level >= inspire.num("maxlv")) return GameUi::current().showSysMessage(TextWords::get(280101));
  int price = priceOf(inspire, level);
  UIRecharge::ask(price, {.content = TextWords::get(280102, price), .onOk = handler(this, [type = inspire.num("ID")] {
                                                                      proxy<WorldBossProxy>().buyInspire(type);
                                                                    })});
}

void InspirePanel::updateView() {
  GameUi::current().showSysMessage(TextWords::get(280103));
  onShowHandler();
}
