#include "modules/war/world_boss/inspire_panel.h"

#include "component/widget/offer_button.h"
#include "framework/config_data_manager.h"
#include "game/say.h"
#include "game/text_words.h"

InspirePanel::InspirePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(280100));  // 鼓舞士气
  listen(AppEvent::PROXY_WORLDBOSS_UPDATE_INSPIREVIEW, &InspirePanel::updateView);
  listen(AppEvent::PROXY_WORLDBOSS_BOSS_DIED, &InspirePanel::onBossGone);
}

int InspirePanel::levelOf(int inspireId) const {
  return proxy<WorldBossProxy>().getInspireLevelByType(module<WorldBossModule>().activityId(), inspireId);
}

void InspirePanel::onShowHandler() {
  std::vector<Row> offered;
  for (auto& [type, level] : proxy<WorldBossProxy>().getInspireDataById(module<WorldBossModule>().activityId()))
    if (Row row = ConfigDataManager::find(ConfigData::InspireConfig, type)) offered.push_back(row);
  fillRows(find("list"), offered, &InspirePanel::drawLine);
}

void InspirePanel::drawLine(InspireRow& line, const Row& inspire) {
  int inspireId = inspire.num("ID");
  line.show(inspire, levelOf(inspireId));
  offerOn(line.levelUp, this, &InspirePanel::nextLevelOffer, inspireId);
}

std::optional<Offer> InspirePanel::nextLevelOffer(int inspireId) const {
  int activityId = module<WorldBossModule>().activityId();
  int level = levelOf(inspireId);
  if (proxy<WorldBossProxy>().getStateById(activityId) == WorldBossInfo::OVER) return {};
  Row inspire = ConfigDataManager::find(ConfigData::InspireConfig, inspireId);
  int price = InspireRow::priceOf(inspire, level);
  return Offer{.key = {activityId, inspireId},
               .level = level,
               .gold = price,
               .content = TextWords::get(280102, price),  // 是否花费{}元宝提升一级？
               .onYes = handler([inspireId] { proxy<WorldBossProxy>().buyInspire(inspireId); }),
               .whyNot = level >= inspire.num("maxlv") ? 280101 : 0};  // 该鼓舞已达最高等级
}

void InspirePanel::updateView() {
  say(280103);  // 鼓舞成功，全军士气大振！
  onShowHandler();
}
