#include "modules/war/battle/battle_boss_result_panel.h"

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "platform/scene/action.h"

void BattleBossResultPanel::setSubject(const BattleReport& report) {
  showReplayButton(report);
  showRewards(report.battle.reward.rewardInfo);
  labHurtNum_.setText(std::to_string(report.damage));
  NodeUtils::alignNodeL2R({&labHurt_, &labHurtNum_}, 8);
  NodeUtils::centerNodes({&labHurt_, &labHurtNum_}, mainPanel_.width());

  mainPanel_.stopActions();
  mainPanel_.setScale(0.4f);
  for (Node* button : std::initializer_list<Node*>{&replayBtn_, &exitBtn_}) {
    button->stopActions();
    button->setOpacity(0);
  }
  mainPanel_.run(act::sequence(act::scaleTo(0.15f, 1.2f), act::scaleTo(0.1f, 1),
                               act::call(handler(this, &BattleBossResultPanel::playEffects))));
}

void BattleBossResultPanel::playEffects() {
  for (Node* button : std::initializer_list<Node*>{&replayBtn_, &exitBtn_}) button->run(act::fadeIn(0.5f));

  auto addEffect = [this](std::string_view name, float aboveMiddle, int z) {
    Effect& effect = Effects::play(name, mainPanel_);
    effect.setPosition(mainPanel_.width() / 2, mainPanel_.height() / 2 + aboveMiddle);
    effect.setZ(z);
    return effect.weak_from_this();
  };

  if (glow_.expired()) glow_ = addEffect("rgb-tfzj-guang", 12, -1);
  if (auto lastTitle = title_.lock()) lastTitle->removeFromParent();  // of an earlier fight
  title_ = addEffect("rgb-tfzj-zi", 190, 100);
}
