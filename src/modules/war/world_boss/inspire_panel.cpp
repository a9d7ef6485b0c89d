#include "modules/war/world_boss/inspire_panel.h"

#include "component/widget/trade/ui_recharge.h"
#include "framework/config_data_manager.h"
#include "game/say.h"
#include "game/text_words.h"

InspirePanel::InspirePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(280100));
  listen(AppEvent::PROXY_WORLDBOSS_UPDATE_INSPIREVIEW, &InspirePanel::updateView);
}

int InspirePanel::levelOf(const Row& inspire) const {
  return proxy<WorldBossProxy>().getInspireLevelByType(module<WorldBossModule>().activityId(), inspire.num("ID"));
}

void InspirePanel::onShowHandler() {
  std::vector<Row> offered;
  for (auto& [type, level] : proxy<WorldBossProxy>().getInspireDataById(module<WorldBossModule>().activityId()))
    if (Row row = ConfigDataManager::find(ConfigData::InspireConfig, type)) offered.push_back(row);
  rows(find("list"), offered, &InspirePanel::drawLine);
}

void InspirePanel::drawLine(InspireRow& line, const Row& inspire) {
  line.show(inspire, levelOf(inspire));
  onTap(line.levelUp, &InspirePanel::sendLevelUpReq, inspire);
}

void InspirePanel::sendLevelUpReq(const Row& inspire) {
  int level = levelOf(inspire);
  if (level >= inspire.num("maxlv")) return say(280101);
  int price = InspireRow::priceOf(inspire, level);
  UIRecharge::ask(price,
                  {.content = TextWords::get(280102, price),
                   .onOk = handler(this, [id = inspire.num("ID")] { proxy<WorldBossProxy>().buyInspire(id); })},
                  handler(this, &InspirePanel::sendLevelUpReq, inspire));
}

void InspirePanel::updateView() {
  say(280103);
  onShowHandler();
}
