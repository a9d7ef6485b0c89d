#include "modules/war/world_boss/inspire_panel.h"

#include "component/widget/fit_popup.h"
#include "framework/config_data_manager.h"
#include "game/say.h"
#include "game/text_words.h"

InspirePanel::InspirePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(280100));
  listen(AppEvent::PROXY_WORLDBOSS_UPDATE_INSPIREVIEW, &InspirePanel::updateView);
}

int InspirePanel::levelOf(int skill) const {
  return proxy<WorldBossProxy>().getInspireLevelByType(module<WorldBossModule>().activityId(), skill);
}

void InspirePanel::onShowHandler() {
  std::vector<Row> offered;
  for (auto& [type, level] : proxy<WorldBossProxy>().getInspireDataById(module<WorldBossModule>().activityId()))
    if (Row row = ConfigDataManager::find(ConfigData::InspireConfig, type)) offered.push_back(row);
  ListView& list = find("list");
  rows(list, offered, &InspirePanel::drawLine);
  fitPopup(list);
}

void InspirePanel::drawLine(InspireRow& line, const Row& inspire) {
  InspireRow::Step next{inspire.num("ID"), levelOf(inspire.num("ID"))};
  line.show(inspire, next.level);
  onTap(line.levelUp, &InspirePanel::onLevelUp, next);
}

void InspirePanel::onLevelUp(const InspireRow::Step& step) {
  if (step.level >= ConfigDataManager::find(ConfigData::InspireConfig, step.id).num("maxlv")) return say(280101);
  Question::ask(this, &InspirePanel::nextLevel, step);
}
std::optional<Offer> InspirePanel::nextLevel(const InspireRow::Step& step) const {
  int activity = module<WorldBossModule>().activityId(), id = step.id, level = step.level;
  Row inspire = ConfigDataManager::find(ConfigData::InspireConfig, id);
  bool isOver = proxy<WorldBossProxy>().getStateById(activity) == WorldBossInfo::OVER;
  if (isOver || level != levelOf(id) || level >= inspire.num("maxlv")) return {};
  int price = InspireRow::priceOf(inspire, level);
  return Offer{.of = {activity, id, level},
               .gold = unasked(price),
               .content = TextWords::get(280102, price),
               .onYes = handler([id] { proxy<WorldBossProxy>().buyInspire(id); })};
}

void InspirePanel::updateView() {
  say(280103);
  onShowHandler();
}
