#include "modules/war/battle/battle_enter_panel.h"

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/ui_icon.h"
#include "game/proxy/army/team.h"
#include "modules/war/battle/battle_const.h"

using namespace BattleConst;

void BattleEnterPanel::setSubject(const BattleLineup& lineup) {
  onSeen_ = lineup.onSeen;
  auto fighterAt = [&lineup](int slot) -> const Fighter* {
    for (const BattlePuppet& puppet : lineup.battle.puppets)
      if (puppet.attr.index == slot) return &puppet.attr;
    return nullptr;
  };

  for (auto [camp, name] : {std::pair{Left, "mainPanel/PanelL"}, std::pair{Right, "mainPanel/PanelR"}}) {
    Node& side = find(name);
    for (int post = 1; post <= Team::POSTS; ++post)
      renderHeroIcon(side.find("icon" + std::to_string(post)), fighterAt(camp * 10 + post));
    renderCounsellorIcon(side.find("captain"), fighterAt(adviserSlot(camp)));
  }
}

void BattleEnterPanel::renderHeroIcon(Node& place, const Fighter* fighter) {
  bool isHero = fighter && fighter->heroId > 0;
  place.setVisible(isHero);
  if (isHero) UIIcon::on(place).updateData({GamePowerConfig::Hero, fighter->heroId, 1}, {.showNum = false});
}

void BattleEnterPanel::renderCounsellorIcon(Sprite& place, const Fighter* adviser) {
  place.setVisible(adviser);
  if (adviser)
    TextureManager::updateImageView(place, "images/consigliereImg/" + std::to_string(adviser->modelList) + ".png");
}

void BattleEnterPanel::onShowHandler() {
  Node& main = find("mainPanel");
  playAction("Animation0");
  Effects::playInMiddle("rgb-duijue", main, {.once = true, .onComplete = handler(this, &BattleEnterPanel::onPlayed)});
}

void BattleEnterPanel::onPlayed() {
  hideAtOnce();
  std::exchange(onSeen_, {})();
}
