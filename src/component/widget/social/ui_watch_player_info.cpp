#include "component/widget/social/ui_watch_player_info.h"

#include "component/screen/basic_module.h"
#include "component/screen/node_utils.h"
#include "component/widget/ui_head_img.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/game_ui.h"
#include "game/modules/player.h"
#include "game/modules/social.h"
#include "game/proxy/social/friend_proxy.h"
#include "game/proxy/social/mail_proxy.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/panel.h"

UIWatchPlayerInfo::UIWatchPlayerInfo(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(Words::playerInfo));
  setText("powerCaption", TextWords::get(Words::power));
  setText("legionCaption", TextWords::get(Words::legionOf));

  onGuardedTap(friendBtn_, &UIWatchPlayerInfo::onFriend);
  onGuardedTap(writeBtn_, &UIWatchPlayerInfo::onWrite);
  onGuardedTap(chatBtn_, &UIWatchPlayerInfo::onPrivateChat);
  onGuardedTap(shieldBtn_, &UIWatchPlayerInfo::onShield);
  onGuardedTap(reportBtn_, &UIWatchPlayerInfo::onReport);

  listen(AppEvent::PROXY_FRIEND_INFO_UPDATE, &UIWatchPlayerInfo::showFriendship);
  MsgCenter::addEventListener(AppEvent::PROXY_GET_CHATPERSON_INFO, handler(this, &UIWatchPlayerInfo::onPlayer));
}

void UIWatchPlayerInfo::ask(Id playerId, From from) {
  awaitedPlayer_ = playerId;
  awaitedFrom_ = from;
  proxy<ChatProxy>().watchPlayerInfoReq(playerId);
}

// The answer goes to all screens, and one behind this may have asked for the same player.
void UIWatchPlayerInfo::onPlayer(const PlayerBriefInfo& info) {
  if (info.playerId != awaitedPlayer_) return;
  awaitedPlayer_.reset();
  if (module().isInSight() && !isVisible()) module().show<UIWatchPlayerInfo>(info, awaitedFrom_);
}

void UIWatchPlayerInfo::setSubject(const PlayerBriefInfo& info, From from) {
  info_ = info;
  from_ = from;

  UIHeadImg::on(find("head")).updateData({.icon = info.iconId, .pendant = info.pendantId, .playerId = info.playerId});
  setText("rank", ConfigDataManager::find(ConfigData::MilitaryRankConfig, info.militaryRank).text("name"));
  setText("name", info.name);
  setText("lvTxt", TextWords::get(Words::level, info.level));
  setText("vipLab", "VIP" + std::to_string(info.vipLv));
  find("vipLab")->setVisible(info.vipLv > 0);

  Node& name = find("name");
  Node& level = find("lvTxt");
  Node& vip = find("vipLab");
  NodeUtils::alignNodeL2R({&name, &level, &vip}, 10);

  setText("powerTxt", StringUtils::formatNumberByK3(double(info.capacity)));
  setText("legionTxt", info.legion.empty() ? TextWords::get(Words::none) : info.legion);

  showFriendship();
  bool isOwn = info.playerId == proxy<RoleProxy>().getPlayerId();  // in a ranking the player may tap himself
  constexpr float withButtons = 330, withoutButtons = 250;
  find("buttons")->setVisible(!isOwn);
  getPanelRoot().setSize(getPanelRoot().width(), isOwn ? withoutButtons : withButtons);

  shieldBtn_.setVisible(from != From::OTHER);
  reportBtn_.setVisible(!isOwn && (from == From::WORLD_CHAT || from == From::PRIVATE_CHAT));

  Panel& buttons = find("buttons");
  float gap = from == From::OTHER ? 30 : 8;
  float width = -gap;
  for (auto& button : buttons.children())
    if (button->isVisible()) width += button->width() + gap;
  buttons.arrange(Arrange::Row, gap, (buttons.width() - width) / 2);
  moveFromUnderThumb(friendBtn_);
}

void UIWatchPlayerInfo::showFriendship() {
  // 删除好友 / 加为好友
  friendBtn_.setText(TextWords::get(proxy<FriendProxy>().isFriend(info_.playerId) ? 1109 : 1105));
}

void UIWatchPlayerInfo::onFriend() {
  if (proxy<FriendProxy>().changeFriendship(info_.playerId)) hide();
}

void UIWatchPlayerInfo::onWrite() {
  if (!MailProxy::mayWriteOrSay()) return;
  hide();
  GameUi::current().closeModule(Modules::ChatModule);  // the letter takes its place
  GameUi::current().openModule(Modules::MailModule, {.writeTo = {{info_.name}}});
}

void UIWatchPlayerInfo::onPrivateChat() {
  proxy<ChatProxy>().enterPrivate(info_.playerId);
  hide();
}

void UIWatchPlayerInfo::onShield() {
  if (!proxy<ChatProxy>().mayRequestOrSay()) return;
  proxy<ChatProxy>().onShieldPlayerReq(from_ == From::MAIL ? BlockedIn::MAIL : BlockedIn::CHAT, info_.playerId);
  hide();
}

void UIWatchPlayerInfo::onReport() {
  hide();
  GameUi::current().openModule(
      Modules::ReportModule,
      {.inWorldChat = from_ == From::WORLD_CHAT, .playerId = info_.playerId, .playerName = info_.name});
}
