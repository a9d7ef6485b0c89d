#include "modules/legion/combat/ui_battle_activity_panel.h"

#include "component/screen/texture_manager.h"
#include "framework/color_utils.h"
#include "game/battle_door.h"
#include "game/text_words.h"

void UIBattleActivityPanel::updateData(std::vector<ServerActivityInfo> activities) {
  fillRows(getPanelRoot().as<ListView>(), std::move(activities), &UIBattleActivityPanel::drawBattle);
}

void UIBattleActivityPanel::drawBattle(Battle& row, const ServerActivityInfo& activity) {
  bool isClosed = activity.state == ServerActivityInfo::CLOSED;
  TextureManager::updateImageView(row.scene, fmt::format("bg/activity/{}.png", activity.icon));
  row.name.setText(activity.name);
  row.info.setText(activity.info);
  row.state.setText(TextWords::get(isClosed ? 280137 : 280138));  // 未开启 / 进行中
  row.state.setColor(isClosed ? ColorUtils::wordColorDark04 : ColorUtils::wordColorDark03);

  int badgeCount = hasBadges_ ? proxy<BattleActivityProxy>().getRedPointNum(activity.activityId) : 0;
  row.dot.show(badgeCount);

  onTap(row.root, &UIBattleActivityPanel::onBattle, activity.type);
}

void UIBattleActivityPanel::onBattle(ServerAction kind) { BattleDoor::open(kind); }
