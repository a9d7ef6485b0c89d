#include "modules/heroes/hero_train/hero_train_module.h"

#include "game/modules/heroes.h"
#include "game/say.h"
#include "game/words.h"
#include "modules/heroes/hero_train/hero_strategics_popups.h"
#include "modules/heroes/hero_train/hero_train_panel.h"

HeroTrainModule::HeroTrainModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<HeroTrainPanel, HeroStrategicsUpPanel, HeroStrategicsCheckPanel>();
  listen(AppEvent::PROXY_HERO_UPDATE_INFO, &HeroTrainModule::onHeroUpdate);
}

bool HeroTrainModule::mayOpenOrSay(const ExtraMsg& extraMsg) {
  if (const HeroTrainOpen* open = extraMsg.get(Modules::HeroTrainModule)) {
    isLineup_ = open->isLineup;
    heroDbId_ = open->heroDbId;
    if (!hero()) say(Words::changedMeanwhile);  // he was given away meanwhile
    return hero();
  }

  // A jump names no hero: the one who was trained last is shown again, if there is one.
  if (!hero()) chooseHero();
  if (!hero()) say(290087);  // 还没有武将，可以去酒馆寻访
  return hero();
}

// The first of the lineup or, without a lineup, one who waits for a post.
void HeroTrainModule::chooseHero() {
  const auto& heroes = proxy<HeroProxy>();
  for (int post = 1; post <= HeroProxy::ITEM_COUNT; ++post) {
    if (const HeroInfo* first = heroes.getHeroInfoWithPos(post)) {
      heroDbId_ = first->heroDbId;
      return;
    }
  }

  const std::vector<HeroInfo> waiting = heroes.getUnAddHero();
  if (waiting.empty()) return;
  isLineup_ = false;
  heroDbId_ = waiting.front().heroDbId;
}

void HeroTrainModule::setHero(int64_t heroDbId) {
  heroDbId_ = heroDbId;
  callIfShown(&HeroTrainPanel::checkHeroLv);
}

void HeroTrainModule::onHeroUpdate() {
  if (!hero()) hideSelf();  // he was given away elsewhere
}
