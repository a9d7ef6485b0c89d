#include "component/widget/city/haste.h"

#include "component/screen/texture_manager.h"
#include "game/proxy/legion/legion_help_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/button.h"

Haste hasteOf(BuildingPos pos) {
  const auto& role = proxy<RoleProxy>();
  if (proxy<BuildingProxy>().getBuildingUpReTime(pos.buildingType, pos.index) <= role.getFreeTime()) return Haste::FREE;
  bool canAsk = role.hasLegion() && proxy<LegionHelpProxy>().isBuildingHelped(pos.index, pos.buildingType);
  return canAsk ? Haste::LEGION_HELP : Haste::PAID;
}

void showHaste(Button& button, Haste haste) {
  std::string look = haste == Haste::FREE ? "images/newGui1/BtnBigGreed" : "images/newGui1/BtnBigYellow";
  button.setText(TextWords::get(haste == Haste::FREE ? 8404 : haste == Haste::LEGION_HELP ? 8405 : 8403));
  TextureManager::updateButtonNormal(button, look + "1.png");
  TextureManager::updateButtonPressed(button, look + "2.png");
}

bool hasten(BuildingPos pos) {
  Building now = proxy<BuildingProxy>().getBuildingInfo(pos.buildingType, pos.index);
  if (!now || now->levelTime <= 0) return say(Words::changedMeanwhile), true;  // done by now
  Haste haste = hasteOf(pos);
  if (haste == Haste::FREE) proxy<BuildingProxy>().speedUpUpgrade(pos, {});
  if (haste == Haste::LEGION_HELP) proxy<BuildingProxy>().askLegionForHelp(pos);
  return haste != Haste::PAID;
}
