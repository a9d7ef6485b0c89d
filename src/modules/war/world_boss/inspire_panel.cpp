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

int InspirePanel::levelOf(int skill) const {
  return proxy<WorldBossProxy>().getInspireLevelByType(module<WorldBossModule>().activityId(), skill);
}

void InspirePanel::onShowHandler() {
  std::vector<Row> offered;
  for (auto& [type, level] : proxy<WorldBossProxy>().getInspireDataById(module<WorldBossModule>().activityId()))
    if (Row row = ConfigDataManager::find(ConfigData::InspireConfig, type)) offered.push_back(row);
  fillRows(find("list"), offered, &InspirePanel::drawLine);
}

void InspirePanel::drawLine(InspireRow& line, const Row& inspire) {
  int id = inspire.num("ID");
  line.show(inspire, levelOf(id));
  offerOn(line.levelUp, this, &InspirePanel::nextLevelOffer, id);
}

std::optional<Offer> InspirePanel::nextLevelOffer(int id) const {
  int activity = module<WorldBossModule>().activityId();
  int level = levelOf(id);
  if (proxy<WorldBossProxy>().getStateById(activity) == WorldBossInfo::OVER) return {};
  Row inspire = ConfigDataManager::find(ConfigData::InspireConfig, id);
  int price = InspireRow::priceOf(inspire, level);
  return Offer{.key = {activity, id},
               .level = level,
               .gold = price,
               .content = TextWords::get(280102, price),  // 是否花费{}元宝提升一级？
               .onYes = handler([id] { proxy<WorldBossProxy>().buyInspire(id); }),
               .whyNot = level >= inspire.num("maxlv") ? 280101 : 0};  // 该鼓舞已达最高等级
}

void InspirePanel::updateView() {
  say(280103);  // 鼓舞成功，全军士气大振！
  onShowHandler();
}
