#include "component/widget/army/map_attack.h"

#include "component/widget/player/ui_command.h"
#include "game/modules/army.h"
#include "game/proxy/player/item_buff_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"

bool MapAttack::hasEnergyOrSay() {
  if (proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_crusadeEnergy) > 0) return true;
  UICommand::showWaysToMore(CommandKind::CRUSADE_ENERGY);
  return false;
}

bool MapAttack::mayLeaveCityOrSay() {
  bool isDetained = proxy<ItemBuffProxy>().isHaveCitySkillBuff();
  if (isDetained) say(291010);  // 您已被城主扣押，暂时无法出征
  return !isDetained;
}

bool MapAttack::isInReachOrSay(int resLevel) {
  const int highestTaken = proxy<RoleProxy>().getRoleAttrInt(PlayerPowerDefine::POWER_ResLevel);
  const bool isInReach = resLevel <= highestTaken + 1;
  if (!isInReach) say(8711, resLevel - 1);  // 请先攻占一个{}级资源点
  return isInReach;
}

bool MapAttack::isUnprotectedOrSay(const WorldTileInfo& tile) {
  if (tile.resProtect == 1) say(291000);  // 该资源点处于保护之中
  return tile.resProtect != 1;
}

TeamOpen MapAttack::targetAt(const WorldTileInfo& tile) {
  TeamOpen target{.target = TeamOpen::Target::WORLD, .tile = tile.place(), .legionName = tile.legionName};
  if (const auto& city = tile.buildingInfo) {
    target.owner = city->playerId;
    target.otherCityStr = city->name;
  } else {
    target.otherCityStr = tile.resInfo.config().text("name");
    target.isPlayerRes = tile.isPlayerRes;
    target.subBattleType = WorldProxy::getSubBattleType(tile.resInfo.level);
  }
  return target;
}

void MapAttack::attackCity(const TeamOpen& target, const Handler<void()>& onGo) {
  if (!hasEnergyOrSay()) return;
  const bool hasTruce = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_notFightState) > 0;
  if (!hasTruce) return chooseTeam(target, onGo);

  // 您正处于免战之中，攻打其他玩家将解除免战，是否继续？
  GameUi::current().showMessageBox(
      {.content = TextWords::get(4019), .onOk = handler([target, onGo] { chooseTeam(target, onGo); })});
}

void MapAttack::chooseTeam(const TeamOpen& target, const Handler<void()>& onGo) {
  GameUi::current().openModule(Modules::TeamModule, target);
  onGo();
}
