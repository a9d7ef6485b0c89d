#include "modules/war/world_boss/world_boss_panel.h"

#include "component/screen/node_utils.h"
#include "component/widget/events/ui_rank_panel.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_tip.h"
#include "framework/string_utils.h"
#include "framework/time_utils.h"
#include "framework/timer_manager.h"
#include "game/global_config.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/events/activity_rank_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/start/system_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/war/world_boss/inspire_panel.h"
#include "modules/war/world_boss/world_boss_team_set_panel.h"
#include "platform/scene/effect.h"

namespace {

std::string timeText(int text, int64_t seconds) {
  return TextWords::get(text, TimeUtils::getStandardFormatTimeString6(seconds));
}

}  // namespace

WorldBossPanel::WorldBossPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("worldBoss");
  frame().setBgType(ModulePanelBgType::BATTLE);
  frame().setCloseMultiBtn();                       // leads straight back to the city
  setText("down/autoLab", TextWords::get(280173));  // 自动讨伐

  onTap(find("down/tipsBtn"), &WorldBossPanel::showTips);
  onTap(find("down/setBtn"), &WorldBossPanel::showTeamPanel);
  onTap(find("down/inspireBtn"), &WorldBossPanel::sendInspireReq);
  onTap(find("down/rankBtn"), &WorldBossPanel::showRankPanel);
  autoCB_.onChange(handler(this, &WorldBossPanel::autoBattle));
  exposeToGuide("attackBtn", find("down/attackBtn"));

  showFightOver();
  descPanel_.setVisible(false);  // until the server has sent how the last fight ended

  listen(AppEvent::PROXY_WORLDBOSS_SHOW_VIEW, &WorldBossPanel::showView);
  listen(AppEvent::PROXY_WORLDBOSS_UPDATE_BOSSINFO, &WorldBossPanel::updateView);
  listen(AppEvent::PROXY_WORLDBOSS_SHOW_MYATTACK, &WorldBossPanel::showMyAttack);
  listen(AppEvent::PROXY_WORLDBOSS_UPDATE_AUTOBATTLE, &WorldBossPanel::updateAutoBattleState);
  listen(AppEvent::PROXY_WORLDBOSS_UPDATE_RANKVIEW, &WorldBossPanel::updateRankView);
  listen(AppEvent::PROXY_WORLDBOSS_BOSS_DIED, &WorldBossPanel::bossDied);
  listen(AppEvent::PROXY_WORLDBOSS_CANCEL_COLDDOWN, &WorldBossPanel::update);
}

const WorldBossInfo* WorldBossPanel::currentBoss() const {
  return proxy<WorldBossProxy>().getBossInfoById(module<WorldBossModule>().activityId());
}

void WorldBossPanel::watchBoss() {
  isBossKnown_ = false;
  attacks_.stop();
  coolLab_.setVisible(false);
  find<Effect>("awaited").load(currentBoss() ? "" : "shared/awaited");
  proxy<SystemProxy>().enterScene(GlobalConfig::WORLD_BOSS);
  proxy<WorldBossProxy>().askBoss(module<WorldBossModule>().activityId());
  proxy<WorldBossProxy>().watch(true);  // this, and not enterScene(), makes the server send everybody's attacks
}

void WorldBossPanel::hideModuleHandler() {
  attacks_.stop();
  figure_.setTalking(false);
  moveGround(false);
  closeRanks();
  proxy<WorldBossProxy>().watch(false);
  proxy<SystemProxy>().leaveScene(GlobalConfig::WORLD_BOSS);
}

// ---- what there is to see

void WorldBossPanel::showView(const ResultAnswer& answer) {
  find<Effect>("awaited").load("");
  if (answer.rs == 0) return initView();
  // There is no boss.
  showFightOver();
  setKillInfo({});
  setText("down/numLab", "0");
}

void WorldBossPanel::initView() {
  const WorldBossInfo* boss = currentBoss();
  if (!boss) return;
  isBossKnown_ = true;
  updateOwnResult(*boss);
  updateAutoBattleState();
  if (boss->state == WorldBossInfo::OVER) {
    showFightOver();
    setKillInfo(boss->killerName);
  } else {
    showBoss(*boss);
  }
  update();
}

void WorldBossPanel::showFightOver() {
  descPanel_.setVisible(true);
  infoPanel_.setVisible(false);
  sparks_.setVisible(false);
  figure_.hide();
  attacks_.reset();
  moveGround(false);
  for (const char* button : {"down/attackBtn", "down/inspireBtn"}) NodeUtils::setEnable(find(button), false);
}

void WorldBossPanel::showBoss(const WorldBossInfo& boss) {
  bool isFighting = boss.state == WorldBossInfo::FIGHTING;
  descPanel_.setVisible(false);
  infoPanel_.setVisible(true);
  sparks_.setVisible(isFighting);
  figure_.show(boss);
  figure_.setTalking(isFighting);
  showHealth(boss);
  moveGround(true);
  for (const char* button : {"down/attackBtn", "down/inspireBtn"}) NodeUtils::setEnable(find(button), true);
}

void WorldBossPanel::showHealth(const WorldBossInfo& boss) {
  const BossBars bars = health_.show(boss);
  figure_.setSmoking(bars.left == 1);
}

void WorldBossPanel::moveGround(bool on) {
  Node& ground = find("ground");
  if (on) {
    ground.resume();
  } else {
    ground.pause();
  }
}

void WorldBossPanel::updateOwnResult(const WorldBossInfo& boss) {
  offerOn(find("down/attackBtn"), this, &WorldBossPanel::attackOffer);
  setText("down/numLab", StringUtils::formatNumberByK(double(boss.myDamage)));
  // 排名：{}
  const std::string rank = boss.myRank > 0 ? TextWords::get(280140, boss.myRank) : TextWords::get(Words::notRanked);
  setText("down/descLab", rank);
}

// Names the player who has emptied each of the boss's health bars.
void WorldBossPanel::setKillInfo(const std::vector<std::string>& killers) {
  static constexpr const char* bars[] = {"一", "二", "三", "四", "五", "头目"};
  for (size_t i = 0; i < kills_.size(); ++i) {
    kills_[i].bar.setText(fmt::format("击杀敌军{}：", bars[i]));
    kills_[i].killer.setText(i < killers.size() ? killers[i] : "未被击杀");
  }
}

void WorldBossPanel::update() {
  const WorldBossInfo* boss = currentBoss();
  if (!isBossKnown_ || !boss) return;

  const auto& bosses = proxy<WorldBossProxy>();
  bool isFighting = boss->state == WorldBossInfo::FIGHTING;
  int64_t secondsLeft = isFighting ? bosses.getEndTime(boss->activityId) : bosses.getStartTime(boss->activityId);
  timeLab_.setVisible(secondsLeft > 0);
  timeLab_.setText(timeText(isFighting ? 280132 : 280131, secondsLeft));  // 剩余{} / {}后开战

  // The boss runs on while the fight lasts.
  const int fightTime = boss->endActivityTime;  // of the whole fight, in seconds
  if (isFighting && fightTime > 0 && secondsLeft > 0) {
    figure_.setProgress(1 - float(secondsLeft) / float(fightTime));
  } else {
    figure_.setProgress(0);
  }

  int64_t restLeft = bosses.getColdDown(boss->activityId);
  coolLab_.setVisible(restLeft > 0);
  coolLab_.setText(timeText(280133, restLeft));  // 休整{}
}

// ---- attacks

void WorldBossPanel::updateView(const std::vector<BossHitInfo>& hits) {
  const WorldBossInfo* boss = currentBoss();
  if (!isBossKnown_ || !boss) return;
  updateOwnResult(*boss);
  if (boss->state == WorldBossInfo::OVER) return;
  showHealth(*boss);
  const bool showsOwn = boss->autoFight == 1;  // attacks that the player orders himself are shown by sendAttackReq()
  attacks_.startAction(hits, showsOwn);
}

bool WorldBossPanel::canActOrSay() const {
  if (isBossKnown_ && currentBoss()) return WorldBossProxy::isOpenOrSay();
  say(280179);  // 魔王尚未到来，请稍候
  return false;
}

int WorldBossPanel::whyNoAttack(const WorldBossInfo& boss) const {
  if (boss.state == WorldBossInfo::PREPARING) return 280179;             // 魔王尚未到来，请稍候
  if (boss.autoFight == 1) return 280127;                                // 自动讨伐中，无需手动攻击
  if (attacks_.isAttacking()) return 280180;                             // 部队正在进攻途中
  return proxy<TeamProxy>().hasMen(SavedTeam::WORLD_BOSS) ? 0 : 280126;  // 讨伐部队没有士兵，请先设置
}

// Offers an attack or, during the rest after the last one, the end of that rest.
std::optional<Offer> WorldBossPanel::attackOffer() {
  const WorldBossInfo* boss = currentBoss();
  if (!boss || boss->state == WorldBossInfo::OVER) return {};

  Offer offer{
      .key = {boss->activityId}, .onYes = handler(this, &WorldBossPanel::sendAttackReq), .whyNot = whyNoAttack(*boss)};
  const int64_t restLeft = proxy<WorldBossProxy>().getColdDown(boss->activityId);
  if (restLeft > 0) {
    offer.gold = TimeUtils::getTimeCost(restLeft);
    offer.content = TextWords::get(280128, restLeft, offer.gold);  // 部队休整还需{}秒，是否花费{}元宝立即结束？
    offer.onYes = handler([] { proxy<WorldBossProxy>().cancelColdDown(); });
    offer.sayWhenFree = Words::restOver;
  }
  return offer;
}

void WorldBossPanel::sendAttackReq() {
  if (canActOrSay() && proxy<WorldBossProxy>().attack())
    attacks_.showOwnAttack({.icon = currentBoss()->teamIcon, .name = proxy<RoleProxy>().getRoleName()});
}

void WorldBossPanel::showMyAttack(const ResultAnswer& answer) {
  attacks_.onAnswer(answer.rs == 0);
  if (const WorldBossInfo* boss = currentBoss()) updateOwnResult(*boss);
  update();
}

// The check box shows what the server has granted. Until it answers, it shows what the server was asked for.
void WorldBossPanel::autoBattle(bool on) {
  constexpr int leastVip = 6;
  updateAutoBattleState();
  if (!canActOrSay()) return;

  const int vipLevel = proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_vipLevel);
  if (vipLevel < leastVip) return say(280125);                                      // VIP6可开启自动讨伐
  if (on && !proxy<TeamProxy>().hasMen(SavedTeam::WORLD_BOSS)) return say(280126);  // 讨伐部队没有士兵，请先设置

  if (on) {
    askForAutoBattle(true);
  } else {
    Question::ask(this, &WorldBossPanel::stopAutoBattleOffer);
  }
}

std::optional<Offer> WorldBossPanel::stopAutoBattleOffer() {
  const WorldBossInfo* boss = currentBoss();
  if (!boss || boss->autoFight != 1) return {};
  return Offer{.key = {boss->activityId},
               .content = TextWords::get(280124),  // 是否停止自动讨伐？
               .onYes = handler(this, &WorldBossPanel::askForAutoBattle, false)};
}

void WorldBossPanel::askForAutoBattle(bool on) {
  if (proxy<WorldBossProxy>().setAutoBattle(on)) {
    autoCB_.setSelected(on);
  } else {
    updateAutoBattleState();
  }
}

void WorldBossPanel::updateAutoBattleState() {
  const WorldBossInfo* boss = currentBoss();
  autoCB_.setSelected(boss && boss->autoFight == 1);
}

void WorldBossPanel::bossDied(const AppEvent::BossEnd& end) {
  figure_.setTalking(false);
  moveGround(false);
  sparks_.setVisible(false);
  attacks_.stop();
  updateAutoBattleState();

  if (module().isShown<UIRankPanel>()) sendRankInfoReq();  // for the final ranks
  if (const WorldBossInfo* boss = currentBoss()) health_.show(*boss);

  if (end.isKill && !figure_.isThere()) return;  // the screen already shows how the fight has ended
  if (end.isKill) {
    figure_.die(handler(this, &WorldBossPanel::initView));
  } else {
    initView();
  }
}

// ---- ranks, and the ways from here

void WorldBossPanel::showRankPanel() {
  constexpr double pause = 300'000;  // ms
  if (!isBossKnown_) return;
  opensRanks_ = true;
  sendRankInfoReq();
  TimerManager::add(pause, handler(this, &WorldBossPanel::sendRankInfoReq));
}

void WorldBossPanel::updateRankView(const BossRanks& ranks) {
  const WorldBossInfo* boss = currentBoss();
  if (!boss) return;

  RankPanelData data{.activityRankInfos = std::vector<ActivityRankInfo>(),
                     .myRankInfo = {.rank = boss->myRank, .rankValue = boss->myDamage},
                     .rankID = ranks.rankId,
                     .titleText = TextWords::get(280130)};  // 伤害
  for (const BossRankInfo& player : ranks.ranks) {
    data.activityRankInfos->push_back(
        {.rank = player.rank, .name = player.name, .level = player.level, .rankValue = player.damage});
  }

  const bool opensPanel = opensRanks_;
  opensRanks_ = false;
  if (opensPanel) {
    module().show<UIRankPanel>(data);
    module().getPanel<UIRankPanel>().setCloseCallBack(handler(this, &WorldBossPanel::closeRanks));
  } else {
    module().callIfShown(&UIRankPanel::setSubject, data);
  }
}

void WorldBossPanel::closeRanks() {
  opensRanks_ = false;
  TimerManager::remove(handler(this, &WorldBossPanel::sendRankInfoReq));
}

void WorldBossPanel::sendInspireReq() {
  if (canActOrSay()) module().show<InspirePanel>();
}

void WorldBossPanel::showTeamPanel() {
  if (canActOrSay()) module().show<WorldBossTeamSetPanel>(currentBoss()->name);
}

void WorldBossPanel::showTips() {
  constexpr int firstRule = 280106, lastRule = 280121;
  UITip::showTexts(firstRule, lastRule, Words::notice);
}
