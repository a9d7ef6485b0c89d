#include "component/widget/city/speed_up.h"

#include "component/screen/texture_manager.h"
#include "game/proxy/legion/legion_help_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/button.h"

SpeedUpWay nextSpeedUp(BuildingPos pos) {
  const auto& role = proxy<RoleProxy>();
  int left = proxy<BuildingProxy>().getBuildingUpReTime(pos);
  if (left <= role.getFreeTime()) return SpeedUpWay::FREE;
  // Despite its name, isBuildingHelped() is true as long as nobody has been asked.
  bool canAsk = role.hasLegion() && proxy<LegionHelpProxy>().isBuildingHelped(pos);
  return canAsk ? SpeedUpWay::LEGION_HELP : SpeedUpWay::PAID;
}

void showSpeedUp(Button& button, SpeedUpWay way) {
  std::string look = way == SpeedUpWay::FREE ? "images/newGui1/BtnBigGreed" : "images/newGui1/BtnBigYellow";
  int text = 8403;                                  // 加速
  if (way == SpeedUpWay::FREE) text = 8404;         // 免费完成
  if (way == SpeedUpWay::LEGION_HELP) text = 8405;  // 同盟帮助

  button.setText(TextWords::get(text));
  TextureManager::updateButtonNormal(button, look + "1.png");
  TextureManager::updateButtonPressed(button, look + "2.png");
}

bool speedUpFree(BuildingPos pos) {
  Building now = proxy<BuildingProxy>().getBuildingInfo(pos);
  if (!now || now->levelTime <= 0) {  // done by now
    say(Words::changedMeanwhile);
    return true;
  }

  SpeedUpWay way = nextSpeedUp(pos);
  if (way == SpeedUpWay::FREE) proxy<BuildingProxy>().speedUpUpgrade(pos, {SpeedUp::FREE});
  if (way == SpeedUpWay::LEGION_HELP) proxy<BuildingProxy>().askLegionForHelp(pos);
  return way != SpeedUpWay::PAID;
}
