#include "modules/war/battle/battle_result_panel.h"

#include <fmt/core.h>

#include "component/screen/basic_module.h"
#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/audio_manager.h"
#include "game/battle_type.h"
#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/module_jump_manager.h"
#include "game/modules/heroes.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/promotion_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/skill_proxy.h"
#include "game/proxy/player/strength.h"
#include "game/proxy/war/battle_proxy.h"
#include "platform/scene/action.h"

namespace {

constexpr float kStatisticsY = 330, kStatisticsYAboveRewards = 418;
constexpr float kStatisticsDelay = 1.5f, kStarsDelay = 0.8f, kStarPause = 0.2f, kLightDelay = 0.1f;  // s

// A defeat shows advice. Only in a few kinds of fights does it show the statistics, as a victory does.
bool givesAdvice(int type) {
  constexpr int withStatistics[] = {BattleType::legion, BattleType::arena, BattleType::world_def, BattleType::qunxiong};
  return std::ranges::count(withStatistics, type) == 0;
}

}  // namespace

BattleResultPanel::BattleResultPanel(const PanelPlace& place) : BattleResultBase(place) {
  onTap(newLostShow_.find("wineBtn"), &BattleResultPanel::openTavern);
  onTap(newLostShow_.find("soiderClubBtn"), &BattleResultPanel::openBarracks);
}

void BattleResultPanel::setSubject(const BattleReport& report) {
  const BattleRecord& battle = report.battle;
  bool won = report.rc == BattleReport::LEFT_WON;
  bool isArmyGone = !won && report.failed == 1;
  bool advises = !won && givesAdvice(battle.type);

  const bool isInFirstGuide = proxy<RoleProxy>().getRoleName().empty() || GameConfig::run().isNewPlayer;
  showReplayButton(report, !isInFirstGuide);
  AudioManager::playEffect(won ? "battle_win" : "battle_lose");

  victory_.setVisible(won);
  defeat_.setVisible(!won);
  failTxt_.setVisible(isArmyGone);  // 部队全军覆没
  statistics_.setVisible(!advises);
  defeat_.find("helmet")->setVisible(!advises && !isArmyGone);
  newLostShow_.setVisible(advises);
  encouragement_.setVisible(!isArmyGone);

  auto rewards = BattleProxy::getWinnings(report);
  showRewards(rewards);
  statistics_.setY(rewards.empty() ? kStatisticsY : kStatisticsYAboveRewards);

  if (advises) flushNewLose();
  for (const char* button : {"wineBtn", "soiderClubBtn"})  // hidden under a guide, which leads the player elsewhere
    newLostShow_.find(button)->setVisible(!GameUi::current().isStartGuide());

  rollStatistics(battle);
  victory_.stopActions();
  if (won) playStars(battle.reward.star);
  playAction(won ? "battle_win" : "battle_lose");
}

void BattleResultPanel::rollStatistics(const BattleRecord& battle) {
  struct {
    Text& text;
    int target;
    const char* unit;
  } counts[] = {{numTxt_, battle.totalSoldierNum, ""},
                {loseTxt_, battle.loseSoldierPercent, "%"},
                {dodgeTxt_, battle.dodgePercent, "%"},
                {critTxt_, battle.critPercent, "%"}};

  statistics_.stopActions();
  for (auto& count : counts) {
    count.text.setText(std::string("0") + count.unit);
    auto roll = handler(this, [&text = count.text, target = count.target, unit = std::string(count.unit)] {
      auto showNumber = handler(&text, [&text, unit](const std::string& number) { text.setText(number + unit); });
      StringUtils::rollToTargetNum(showNumber, target);
    });
    statistics_.run(act::after(kStatisticsDelay, roll));
  }
}

// ---- stars

void BattleResultPanel::playStars(int count) {
  for (int star = 1; star <= 3; ++star) {
    victory_.find("starImg" + std::to_string(star))->setVisible(false);
    if (star > count) continue;
    const float delay = kStarsDelay + kStarPause * float(star - 1);
    victory_.run(act::sequence(act::delay(delay), act::call(handler(this, &BattleResultPanel::playStar, star)),
                               act::delay(kLightDelay),
                               act::call(handler(this, &BattleResultPanel::setStarLight, star))));
  }
}

void BattleResultPanel::playStar(int star) {
  victory_.find("starImg" + std::to_string(star))->setVisible(true);
  playAction("xing_" + std::to_string(star));
  AudioManager::playEffect("yx_PutStar");
}

void BattleResultPanel::setStarLight(int star) {
  Node& ground = victory_.find("starImg" + std::to_string(star) + "_bg");
  Effects::play("rgb-xing", victory_, {.once = true}).setPosition(ground.position());
}

// ---- advice

double BattleResultPanel::fillAdvice(Advice& advice, int fightValueId) {
  Row row = ConfigDataManager::find(ConfigData::FightvalueConfig, fightValueId);
  double percent = Strength::percent(row.num("type"));
  advice.name.setText(row.text("name"));
  advice.have.setText(Strength::advice(row));
  advice.num.setVisible(false);
  advice.bar.setPercent(float(percent));
  advice.percent.setText(fmt::format("{:.1f}%", percent));
  return percent;
}

void BattleResultPanel::flushNewLose() {
  enum { COMMAND_ROW = 1, SKILL_ROW = 2, SCIENCE_ROW = 6, TROOPS_ROW = 7 };  // of FightvalueConfig
  auto showOwned = [](Advice& advice, int itemId) {
    advice.num.setVisible(true);
    advice.num.setText(std::to_string(proxy<ItemProxy>().getItemNumByType(itemId)));
    NodeUtils::alignNodeL2R({&advice.have, &advice.num});
  };

  fillAdvice(advices_[0], COMMAND_ROW);
  showOwned(advices_[0], PromotionProxy::COMMAND_TOKEN);

  const double troopsPercent = fillAdvice(advices_[1], TROOPS_ROW);
  if (troopsPercent >= 100) {
    advices_[1].have.setText(ConfigDataManager::find(ConfigData::FightvalueConfig, TROOPS_ROW).text("info3"));
  } else {
    auto soldiers = Strength::strongestSoldiers();
    advices_[1].have.setText("最强制造兵:");
    advices_[1].num.setVisible(true);
    advices_[1].num.setText(fmt::format("{} 还缺{}", soldiers.name, soldiers.most - soldiers.num));
    NodeUtils::alignNodeL2R({&advices_[1].have, &advices_[1].num});
  }

  fillAdvice(advices_[2], SKILL_ROW);
  showOwned(advices_[2], SkillProxy::BOOK);
  fillAdvice(advices_[3], SCIENCE_ROW);

  encouragement_.stopActions();
  encouragement_.setOpacity(255);
  encouragement_.run(act::forever(act::sequence(act::fadeTo(0.5f, 50), act::fadeTo(0.5f, 255))));
}

void BattleResultPanel::openTavern() {
  module().hideSelf();
  GameUi::current().openModule(Modules::PubModule);
}

void BattleResultPanel::openBarracks() {
  module().hideSelf();
  ModuleJumpManager::jump(Strength::barracks, "BarrackRecruitPanel");
}
