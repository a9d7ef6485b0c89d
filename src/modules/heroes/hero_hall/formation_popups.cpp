#include "modules/heroes/hero_hall/formation_popups.h"

#include <fmt/format.h>

#include "framework/config_data_manager.h"
#include "game/game_ui.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

Row kindOf(int id) { return ConfigDataManager::find(ConfigData::FormationsConfig, id); }

Row levelOf(int id, int level) {
  return ConfigDataManager::find(ConfigData::FormationLvConfig, {{"FormationID", id}, {"lv", level}});
}

LevelledArt levelledFormation(int id) {
  int level = std::max(1, proxy<HeroProxy>().getFormationById(id));
  Row now = levelOf(id, level);
  return {.key = {id},
          .picture = fmt::format("images/heroFormation/{}.png", id),
          .name = std::string(kindOf(id).text("name")),
          .info = std::string(now.text("info")),
          .level = level,
          .now = now,
          .next = levelOf(id, level + 1)};
}

}  // namespace

HeroFormationLvUpPanel::HeroFormationLvUpPanel(const PanelPlace& place)
    : LevelUpPopup(place, TextWords::get(Words::formation), 290018) {  // {}不足，是否花费{}元宝购买{}并提升阵法？
  listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &HeroFormationLvUpPanel::refresh);
  listen(AppEvent::PROXY_HEROZF_UPDATE_VIEW, &HeroFormationLvUpPanel::onUpdateView);
}

void HeroFormationLvUpPanel::setSubject(int id) {
  formationId_ = id;
  draw(levelledFormation(id), handler(this, [id] { proxy<HeroProxy>().raiseFormation(id); }));
}

bool HeroFormationLvUpPanel::isAtTop(int id) {
  return proxy<HeroProxy>().getFormationById(id) >= kindOf(id).num("lvmax");
}

void HeroFormationLvUpPanel::refresh() {
  if (isAtTop(formationId_)) return hide();
  setSubject(formationId_);
}

void HeroFormationLvUpPanel::onUpdateView() {
  if (isAtTop(formationId_)) GameUi::current().showSysMessage("阵法已升至满级");
  refresh();
}

HeroFormationCheckPanel::HeroFormationCheckPanel(const PanelPlace& place)
    : TopLevelPopup(place, TextWords::get(Words::formation)) {}
void HeroFormationCheckPanel::setSubject(int id) { draw(levelledFormation(id)); }
