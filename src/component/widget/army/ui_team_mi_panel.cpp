#include "component/widget/army/ui_team_mi_panel.h"

#include "component/screen/basic_module.h"
#include "component/widget/army/team_facts.h"
#include "component/widget/army/ui_fight_dialog_panel.h"
#include "component/widget/army/ui_war_book_fight.h"
#include "component/widget/offer_button.h"
#include "component/widget/player/ui_command.h"
#include "game/audio_manager.h"
#include "game/game_config.h"
#include "game/modules/gear.h"
#include "game/proxy/army/fight_loss.h"
#include "game/proxy/army/team.h"
#include "game/proxy/army/team_proxy.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/proxy/player/item_buff_proxy.h"
#include "game/proxy/world/world_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/core/whole.h"

UITeamMiPanel::UITeamMiPanel(BasicPanel& host, Node& place)
    : BasicComponent(place), host_(host), board_(host, find("board")) {
  board_.onChange = handler(this, &UITeamMiPanel::showSums);
  onTap(find("equipBtn"), &UITeamMiPanel::onEquip);
  for (const char* name : {"maxFightBtn", "protectBtn", "fightBtn"}) host.exposeToGuide(name, find(name));
  MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, &UITeamMiPanel::onRoleChanged));
}

void UITeamMiPanel::show(const TeamTask& task) {
  task_ = task;
  marchSeconds_ = 0;
  find("protectBtn")->setVisible(bool(task.onSave));
  find("fightBtn")->setVisible(bool(task.onFight));
  find("signUpBtn")->setVisible(bool(task.onSign));
  if (!task.saveText.empty()) setText("protectBtn", task.saveText);

  board_.wireTeamButtons(getPanelRoot(), task.offersMaxLoad, task.lordCity);
  board_.show(task.team);
}

void UITeamMiPanel::onEquip() { GameUi::current().openModule(Modules::EquipModule); }

void UITeamMiPanel::setSolidertime(int seconds) {
  marchSeconds_ = seconds;
  showSums();
}

void UITeamMiPanel::showSums() {
  const TeamSlots& team = board_.team().slots();
  const Team::Sums sums = board_.team().sums();

  offerOn(find("protectBtn"), this, &UITeamMiPanel::orderOffer, Order{team, task_.onSave});
  offerOn(find("signUpBtn"), this, &UITeamMiPanel::orderOffer, Order{team, task_.onSign});
  offerOn(find("fightBtn"), this, &UITeamMiPanel::orderOffer, Order{team, handler(this, &UITeamMiPanel::onFight)});

  TeamFacts facts{
      .fight = toWhole<int64_t>(sums.fight), .men = sums.men, .maxMen = sums.maxMen, .firstAttack = sums.firstAttack};
  facts.target = task_.target;
  if (task_.offersMaxLoad) facts.load = sums.load;
  if (marchSeconds_ > 0) facts.time = proxy<ConsigliereProxy>().getMarchTime(marchSeconds_, board_.team().adviser());
  if (task_.march && task_.march->target == TeamOpen::Target::WORLD) {
    facts.food = sums.food;
    facts.isFed = isFed();
  }
  if (task_.showsLossOf != 0) facts.loss = FightLoss::of(task_.showsLossOf, task_.subBattleType);

  facts.write(find("facts"));
  showStronger(find("strongerTxt"), board_.team(), task_.lordCity == 0 && find("maxFightBtn")->isVisible());
  UIWarBookFight::on(find("ownBook")).updateUIBySelfData(team);
}

std::optional<Offer> UITeamMiPanel::orderOffer(const Order& order) const {
  auto carryOut = [this, order] {
    if (board_.isReadyOrSay(order.team)) order.call(order.team);
  };
  return Offer{
      .key = {"team"}, .level = board_.team().sums().men, .areCostsOnPage = true, .onYes = handler(this, carryOut)};
}

// ---- off to fight

bool UITeamMiPanel::isFed() const {
  return proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_food) >= board_.team().sums().food;
}

void UITeamMiPanel::onRoleChanged(const RoleInfoChange& change) {
  if (change.has(PlayerPowerDefine::POWER_food)) board_.notifyWhenSeen();
}

bool UITeamMiPanel::canMarchOrSay() const {
  const auto& role = proxy<RoleProxy>();
  const auto& marches = proxy<MarchProxy>();
  if (!task_.march || task_.march->target != TeamOpen::Target::WORLD) return true;

  if (role.getRoleAttrValue(PlayerPowerDefine::POWER_crusadeEnergy) <= 0) {
    UICommand::askToBuy(CommandKind::CRUSADE_ENERGY);
    return false;
  }

  int refusal = 0;
  if (!isFed()) {
    refusal = 341;  // 粮食不足，无法出征
  } else if (marches.isTeammateRes(*task_.march)) {
    refusal = 342;  // 不能攻打自己或盟友占领的资源点
  } else if (marches.isMarchLimitReached()) {
    refusal = 7073;  // 行军队列已满
  } else if (role.getBoomState().isLow) {
    refusal = 371;  // 繁荣度过低，无法出征
  }
  if (refusal != 0) say(refusal);
  return refusal == 0;
}

// Whether the attack ends the player's own protection (a truce or a newcomer's), and he hasn't agreed to that yet. An
// attack on another player's city or resource point ends it, one on the guards of a resource point doesn't.
bool UITeamMiPanel::endsProtection() const {
  if (!task_.march || task_.march->target != TeamOpen::Target::WORLD) return false;

  const bool hasTruce = proxy<ItemBuffProxy>().isHaveProtectBuff();
  const bool isNewcomer = proxy<ItemBuffProxy>().isHaveNewRoleBuff();

  const WorldTile tile = task_.march->tile;
  // Somebody may have taken the resource point since the player came here.
  const bool isPlayerRes = task_.march->isPlayerRes || proxy<WorldProxy>().tile(tile).isPlayerRes;
  if (isPlayerRes) return hasTruce || isNewcomer;

  bool isCity = task_.march->subBattleType == 0;
  const bool hasAgreed = hasTruce;  // before the player came here (MapAttack::attackCity)
  return isCity && isNewcomer && !hasAgreed;
}

void UITeamMiPanel::onFight(const TeamSlots& team) {
  if (!canMarchOrSay()) return;
  if (endsProtection() && UIFightDialogPanel::isOn())
    return host_.module().show<UIFightDialogPanel>(handler(this, &UITeamMiPanel::onConfirmed, team));

  // Only the guards of a resource point come as a surprise: whoever attacks a city or a town expects losses.
  if (task_.subBattleType == 0 || FightLoss::of(task_.showsLossOf, task_.subBattleType).percent == 0)
    return sendTeam(team);
  Question::ask(this, &UITeamMiPanel::attackOffer, team);
}

std::optional<Offer> UITeamMiPanel::attackOffer(const TeamSlots& team) {
  if (!host_.isOpen() || !hasTeam(team)) return {};
  return Offer{.key = {task_.target, endsProtection()},
               .areCostsOnPage = true,
               .content = TextWords::get(7078),  // 本次战斗会有伤亡，是否出战？
               .onYes = handler(this, &UITeamMiPanel::sendTeam, team),
               .gameSettingKey = std::string(GameConfig::RESOURCELOSTCONFIRM)};
}

void UITeamMiPanel::onConfirmed(const TeamSlots& team) {
  if (!host_.isOpen() || !hasTeam(team)) return say(Words::changedMeanwhile);
  sendTeam(team);
}

void UITeamMiPanel::sendTeam(const TeamSlots& team) {
  AudioManager::playEffect("yx03");
  proxy<TeamProxy>().onFightUpdatePveTeam(task_.battleType, team);
  task_.onFight(team);
}
