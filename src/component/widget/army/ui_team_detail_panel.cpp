#include "component/widget/army/ui_team_detail_panel.h"

#include "component/screen/basic_module.h"
#include "component/widget/army/soldier_slot.h"
#include "component/widget/army/team_facts.h"
#include "component/widget/army/ui_team_sleep_panel.h"
#include "component/widget/army/ui_war_book_fight.h"
#include "component/widget/badge.h"
#include "component/widget/heroes/hero_hall_room.h"
#include "component/widget/offer_button.h"
#include "component/widget/player/ui_command.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/audio_manager.h"
#include "game/battle_type.h"
#include "game/module_jump_manager.h"
#include "game/modules/army.h"
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/army/team.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/button.h"

namespace {

// Rows of AdventureConfig.
constexpr int kHuns = 1;        // 匈奴远征
constexpr int kExpedition = 4;  // 西域远征: its challenges aren't counted

// Fights with bandits (`kill`) and rebels.
bool isOnMap(int battleType) { return battleType == BattleType::kill || battleType == BattleType::rebels; }

// Who stands on a post: as the server has sent it or, if it hasn't, as the table has the group at first.
TeamSlot enemyAt(const SortieTarget& target, Row group, int post) {
  if (!target.posInfos.empty()) {
    const TeamSlot* found = lookUp(target.posInfos, post, &TeamSlot::post);
    return found ? *found : TeamSlot{post};
  }
  const auto& cell = group.cells<int>("position" + std::to_string(post));
  return cell.size() < 2 ? TeamSlot{post} : TeamSlot{post, cell[0], cell[1]};
}

std::optional<Offer> moreTimesOffer(int dungeon) {
  std::optional<int> price = proxy<DungeonProxy>().getTimesPrice(dungeon);
  if (!price) return {};
  return Offer{.key = {dungeon},
               .gold = *price,
               // 是否花费…元宝购买挑战次数？
               .content = TextWords::get(200105) + std::to_string(*price) + TextWords::get(200106),
               .onYes = handler([dungeon] { proxy<DungeonProxy>().buyTimes(dungeon); })};
}

}  // namespace

UITeamDetailPanel::UITeamDetailPanel(BasicPanel& host, Node& place)
    : BasicComponent(place), host_(host), board_(host, find("own")) {
  board_.facesRight = true;  // towards the enemy
  board_.onChange = handler(this, &UITeamDetailPanel::showOwn);

  opener.isOpen = handler(this, [this] { return host_.isOpen(); });
  opener.onCloseCallback = handler(this, [this] { host_.onClosePanelHandler(); });

  onTap(find("repairBtn"), &UITeamDetailPanel::onRepair);
  autoBattle_.onChange(handler(this, &UITeamDetailPanel::onAutoBattle));
  MsgCenter::addEventListener(AppEvent::BAD_SOLDIER_LIST_UPDATE, handler(this, &UITeamDetailPanel::showWounded));
  host.listen(AppEvent::PROXY_DUNGEON_BUY_TIMES, handler(this, &UITeamDetailPanel::onTimes));
  for (const char* name : {"maxFightBtn", "fightBtn"}) host.exposeToGuide(name, find(name));
}

// ---- what is shown

void UITeamDetailPanel::show(const SortieTarget& target) {
  target_ = target;
  proxy<TeamDetailProxy>().giveUpFight();  // an approval that is still on its way was for the last target

  setText("fightBtn", TextWords::get(target.isSweep ? Words::sweep : 124));  // 出战
  find("autoPanel")->setVisible(!target.isSweep);
  autoBattle_.setVisible(!target.isSweep);
  autoBattle_.setSelected(getSaveTrafficState() == 1);
  find("withoutHeroImg")->setVisible(!target.allowsHeroes);

  board_.wireTeamButtons(getPanelRoot());
  showWounded();
  showEnemy();
  board_.setWithoutHeroes(!target.allowsHeroes);

  // The guide has the player fill the empty posts.
  bool offersLast = TeamProxy::isPve(target.battleType) && !GameUi::current().isStartGuide();
  board_.show(offersLast ? proxy<TeamProxy>().getPveTeamInfo() : TeamSlots{});
}

void UITeamDetailPanel::showEnemy(const SortieTarget& target) {
  target_ = target;
  showEnemy();
}

void UITeamDetailPanel::showOwn() {
  offerOn(find("fightBtn"), this, &UITeamDetailPanel::sortieOffer, Arranged{board_.team().slots()});
  const Team::Sums sums = board_.team().sums();
  setText("ownFacts/fightTxt", StringUtils::formatNumberByK3(sums.fight));
  Text& men = find("ownFacts/menTxt");
  men.setText(std::to_string(sums.men) + "/" + std::to_string(sums.maxMen));
  // The heroes of empty posts count as power, so a team without soldiers looks strong enough.
  men.setColor(sums.men > 0 ? men.ownColor() : ColorUtils::wordRedColor);
  setText("ownFacts/firstTxt", std::to_string(sums.firstAttack));

  showStronger(find("strongerTxt"), board_.team(), find("maxFightBtn")->isVisible());
  UIWarBookFight::on(find("ownBook")).updateUIBySelfData(board_.team().slots());
}

void UITeamDetailPanel::showEnemy() {
  Row group = ConfigDataManager::find(ConfigData::MonsterGroupConfig, target_.monsterGroup);
  int men = 0;
  for (int post = 1; post <= Team::POSTS; ++post) {
    Node& widget = find("enemy/post" + std::to_string(post));
    SoldierSlot& slot = SoldierSlot::on(widget);
    TeamSlot enemy = enemyAt(target_, group, post);
    men += enemy.num;
    slot.setEnemy(true);
    if (enemy.isFilled()) {  // a monster looks like the soldiers whose kind is its model
      slot.showSoldier(ConfigDataManager::find(ConfigData::MonsterConfig, enemy.typeid_).num("model"),
                       {.count = enemy.num, .gleam = false});
    } else {
      slot.showEmpty(post);
    }
  }

  int64_t force = target_.force > 0 ? target_.force : group.num("force");
  setText("enemyFacts/fightTxt", StringUtils::formatNumberByK3(double(force)));
  setText("enemyFacts/menTxt", std::to_string(men));
  setText("enemyFacts/firstTxt", std::to_string(group.num("firstnum")));

  int level = group.num("warbooklv");
  Node& book = find("enemyBook");
  UIWarBookFight::on(book).updateUI({.warBookFightId = group.num("iswarbook"), .skillLevel = {level, level}});
  book.setVisible(group.num("iswarbook") != 0);

  FightLoss loss = target_.loss ? *target_.loss : FightLoss::of(target_.battleType, target_.subBattleType);
  find("lossPanel")->setVisible(target_.isShowLost);
  setText("lossPanel/labLoose", loss.label());
  Text& rate = find("lossPanel/looseTxt");
  rate.setText(loss.text());
  rate.setColor(loss.percent > 0 ? ColorUtils::wordRedColor : ColorUtils::wordGreenColor);
}

void UITeamDetailPanel::showWounded() {
  Badge{find("repairBtn/dotBg")}.show(int(proxy<SoldierProxy>().getBadSoldiersList().size()));
}

void UITeamDetailPanel::onRepair() {
  if (proxy<SoldierProxy>().getBadSoldiersList().empty()) return say(126);  // 没有需要治疗的伤兵
  ModuleJumpManager::jump(Modules::TeamModule, "TeamReparePanel");
}

int UITeamDetailPanel::getSaveTrafficState() const { return BattleProxy::isAutoBattle(target_.battleType, target_.id); }
void UITeamDetailPanel::onAutoBattle(bool on) { BattleProxy::setAutoBattle(target_.battleType, target_.id, on); }

// ---- off to fight

// Whoever wins a stage of a chapter, or of one of two adventures, may bring a hero home.
bool UITeamDetailPanel::givesHeroes() const {
  return target_.battleType == BattleType::level ||
         (target_.battleType == BattleType::explore && (dungeon().id == kHuns || dungeon().id == kExpedition));
}

bool UITeamDetailPanel::canPayOrSay() const {
  const auto& role = proxy<RoleProxy>();
  auto hasOrOffer = [&role](int energy, CommandKind kind) {
    bool isLeft = role.getRoleAttrValue(energy) > 0;
    if (!isLeft) UICommand::askToBuy(kind);
    return isLeft;
  };
  if (isOnMap(target_.battleType)) {
    if (role.getBoomState().isLow) {
      say(371);  // 繁荣度过低，无法出征
      return false;
    }
    if (!hasOrOffer(PlayerPowerDefine::POWER_crusadeEnergy, CommandKind::CRUSADE_ENERGY)) return false;
    if (target_.battleType != BattleType::rebels) return true;  // no march

    int refusal = 0;
    if (role.getRoleAttrValue(PlayerPowerDefine::POWER_food) < board_.team().sums().food) {
      refusal = 341;  // 粮食不足，无法出征
    } else if (proxy<MarchProxy>().isMarchLimitReached()) {
      refusal = 7073;  // 行军队列已满
    }
    if (refusal != 0) say(refusal);
    return refusal == 0;
  }

  if (target_.battleType == BattleType::level) return hasOrOffer(PlayerPowerDefine::POWER_energy, CommandKind::ENERGY);
  bool isCounted = target_.battleType == BattleType::explore && dungeon().id != kExpedition;
  if (!isCounted || proxy<DungeonProxy>().getTimes(dungeon()) > 0) return true;
  proxy<DungeonProxy>().askTimesPrice(dungeon().id);  // onTimes then offers them
  return false;
}

std::optional<Offer> UITeamDetailPanel::sortieOffer(const Arranged& arranged) {
  return Offer{.key = {"sortie"},
               .level = board_.team().sums().men,
               .areCostsOnPage = true,
               .onYes = handler(this, &UITeamDetailPanel::startSortie, arranged.team)};
}

void UITeamDetailPanel::startSortie(const TeamSlots& team) {
  if (target_.isSweep && target_.star < DungeonDetailInfo::STARS) return say(Words::sweepNeedsThreeStars);
  // Called if the player goes to make room for heroes instead.
  const Handler<void()> leave = handler(&host_.module(), &BasicModule::hideSelf);
  if (!target_.isSweep && givesHeroes() && !hasHeroHallRoomOrSay(leave)) return;

  if (!board_.isReadyOrSay(team) || !canPayOrSay()) return;
  if (target_.isSweep) {
    sweep(team);
  } else {
    fight(team);
  }
}

void UITeamDetailPanel::fight(const TeamSlots& team) {
  AudioManager::playEffect("yx03");
  // Without heroes each post holds fewer men: that isn't the team with which the player wants to go on.
  if (target_.allowsHeroes) proxy<TeamProxy>().onFightUpdatePveTeam(target_.battleType, team);

  if (onFight) return onFight(team);
  FightRequest request{.type = target_.battleType, .id = target_.id, .infos = team};
  if (target_.subBattleType != 0) request.extra = FightRequest::Extra{target_.subBattleType};
  proxy<TeamDetailProxy>().askToFight(request, opener);
}

// A rule of the game: no sweep begins before all the wounded are healed.
void UITeamDetailPanel::sweep(const TeamSlots& team) {
  if (proxy<SoldierProxy>().getBadSoldiersList().empty()) {
    return host_.module().show<UITeamSleepPanel>(
        FightRequest{.type = target_.battleType, .id = target_.id, .infos = team});
  }

  // 有伤兵需要治疗，是否前往？
  GameUi::current().showMessageBox(
      {.content = TextWords::get(7075), .onOk = handler(this, &UITeamDetailPanel::onRepair)});
}

// A running sweep buys challenges for itself.
void UITeamDetailPanel::onTimes(const ChallengeTimesAnswer& answer) {
  if (!answer.isGranted() || host_.module().isShown<UITeamSleepPanel>()) return;
  if (answer.dungeoId != dungeon().id) return;  // the player has gone on to another one
  if (answer.type == ChallengeTimes::ASK) return askToBuyTimes(host_, answer.dungeoId);
  say(Words::bought);
}

void UITeamDetailPanel::askToBuyTimes(BasicPanel& panel, int dungeon) {
  auto offer = [&panel, dungeon] { return panel.isOpen() ? moreTimesOffer(dungeon) : std::nullopt; };
  Question::ask(handler(&panel, offer));
}
