#include "component/widget/social/shield_chat_panel.h"

#include "component/screen/node_utils.h"
#include "component/widget/ui_head_img.h"
#include "game/text_words.h"
#include "game/words.h"

ShieldChatPanel::ShieldChatPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(913));  // 屏蔽名单
  listen(AppEvent::PROXY_SHIELDCHAT_INFO, &ShieldChatPanel::onBlocked);
}

void ShieldChatPanel::onShowHandler() {
  find<ListView>("blocked").showWaiting();
  setText("countTxt", "");
  proxy<ChatProxy>().onShieldPlayerListReq(blockedIn_);
}

void ShieldChatPanel::onBlocked(const BlockedPlayers& blocked) {
  if (blocked.where != blockedIn_) return;
  setText("countTxt", fmt::format("{}/{}", blocked.players.size(), BlockedPlayers::most));
  fillRows(find("blocked"), blocked.players, &ShieldChatPanel::draw);
}

void ShieldChatPanel::draw(Line& row, const BlockedPlayer& player) {
  UIHeadImg::on(row.head).updateData({.icon = player.iconId, .playerId = player.playerId});
  row.name.setText(player.name);
  row.level.setText(player.level > 0 ? TextWords::get(Words::level, player.level) : "");
  NodeUtils::alignNodeL2R({&row.name, &row.level}, 8);
  onGuardedTap(row.clear, &ShieldChatPanel::onClear, player.playerId);
}

void ShieldChatPanel::onClear(Id playerId) { proxy<ChatProxy>().removeShieldReq(blockedIn_, playerId); }
