#include "component/widget/social/ui_player_picker.h"

#include "component/widget/ui_head_img.h"
#include "framework/string_utils.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/social/friend_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

UIPlayerPicker::UIPlayerPicker(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(339));  // 选择玩家
  constexpr int recent = 4040;    // 最近
  for (int title : {Words::legion, recent, Words::friends, Words::favourites}) {
    Node& tab = tabs_.add(TextWords::get(title));
    exposeToGuide("tabBtn" + std::to_string(tabs_.count()), tab);
  }

  tabs_.onSelected = handler(this, &UIPlayerPicker::showTab);
  onGuardedTap(allBtn_, &UIPlayerPicker::onAll);
  onGuardedTap(find("choosebtn"), &UIPlayerPicker::onSure);

  listen(AppEvent::PROXY_LEGION_INFO_UPDATE, &UIPlayerPicker::reload);
  listen(AppEvent::PROXY_LEGION_MEMBER_UPDATE, &UIPlayerPicker::reload);
  listen(AppEvent::PROXY_RECENT_CONTACTS, &UIPlayerPicker::reload);
  listen(AppEvent::PROXY_FRIEND_INFO_UPDATE, &UIPlayerPicker::reload);
}

void UIPlayerPicker::setSubject(const PlayerChoice& subject) {
  subject_ = subject;
  proxy<FriendProxy>().askRecentContacts();
  if (proxy<RoleProxy>().hasLegion()) proxy<LegionProxy>().askMineInfo();

  if (tabs_.selected() == LEGION) {
    showTab();
  } else {
    tabs_.select(LEGION);
  }
}

void UIPlayerPicker::showTab() {
  load();
  refresh();
}

void UIPlayerPicker::load() {
  players_.clear();
  const auto& friends = proxy<FriendProxy>();
  switch (tabs_.selected()) {
    case LEGION:
      if (!proxy<RoleProxy>().hasLegion()) break;
      for (const LegionMemberInfo& member : proxy<LegionProxy>().getOtherMembers())
        players_.push_back({member.id, member.name, member.iconId, member.pendantId, member.level, member.capacity});
      break;
    case RECENT:
      if (!friends.getRecentContacts()) break;
      for (const RecentContact& contact : *friends.getRecentContacts())
        players_.push_back({contact.playerId, contact.name, contact.iconId});
      break;
    case FRIENDS:
      for (const FriendInfo& friendInfo : friends.getFriends())
        players_.push_back({friendInfo.playerId, friendInfo.name, friendInfo.iconId, friendInfo.pendantId});
      break;
    // A player who has moved may be marked at both places. If he has a new name, too, both names are listed: the marks
    // don't tell which one is valid.
    default:
      for (const WorldCollectionInfo& city : friends.getWorldCollectionsByIsPerson(WorldCollectionInfo::CITY)) {
        if (std::ranges::count(players_, city.name, &Player::name) == 0)
          players_.push_back({city.playerId, city.name, city.iconId});
      }
  }
}

// A list that comes late or changes leaves the player's choice as it is.
void UIPlayerPicker::reload() {
  const auto before = players_;
  load();
  for (Player& player : players_) {
    auto same = std::ranges::find(before, player.name, &Player::name);
    player.isChosen = same != before.end() && same->isChosen;
  }
  refresh();
}

void UIPlayerPicker::refresh() {
  // The game lets the player choose all at once only in his legion.
  allBtn_.setVisible(subject_.isSeveral && tabs_.selected() == LEGION && !players_.empty());
  find("allBtn/img")->setVisible(std::ranges::all_of(players_, &Player::isChosen));

  if (isAwaited()) {
    list_.showWaiting();
  } else {
    fillRows(list_, players_, &UIPlayerPicker::draw);
  }
}

bool UIPlayerPicker::isAwaited() const {
  if (tabs_.selected() == RECENT) return !proxy<FriendProxy>().getRecentContacts();
  const bool isLegionLoaded = proxy<LegionProxy>().getMineJob() != 0;
  return tabs_.selected() == LEGION && proxy<RoleProxy>().hasLegion() && !isLegionLoaded;
}

void UIPlayerPicker::draw(Line& line, const Player& player) {
  UIHeadImg::on(line.head).updateData({.icon = player.icon, .pendant = player.pendant, .playerId = player.id});
  const bool hasInfo = player.level > 0;
  line.name.setText(hasInfo ? fmt::format("Lv.{} {}", player.level, player.name) : player.name);
  constexpr float aboveInfo = 16;
  line.name.setY(line.root.height() / 2 + (hasInfo ? aboveInfo : 0));

  const std::string power = StringUtils::formatNumberByK(double(player.capacity));
  line.info.setText(hasInfo ? TextWords::get(Words::powerOf, power) : "");
  line.mark.setVisible(player.isChosen);

  onGuardedTap(line.choose, &UIPlayerPicker::onChoose, player.name);
  onGuardedTap(line.root, &UIPlayerPicker::onChoose, player.name);
}

void UIPlayerPicker::onChoose(const std::string& name) {
  for (Player& player : players_) {
    if (player.name == name) {
      player.isChosen = !player.isChosen;
    } else if (!subject_.isSeveral) {
      player.isChosen = false;
    }
  }
  refresh();
}

void UIPlayerPicker::onAll() {
  bool on = !std::ranges::all_of(players_, &Player::isChosen);
  for (Player& player : players_) player.isChosen = on;
  refresh();
}

void UIPlayerPicker::onSure() {
  std::vector<std::string> names;
  for (const Player& player : players_)
    if (player.isChosen) names.push_back(player.name);
  if (names.empty()) return say(subject_.isSeveral ? 1206 : 4015);  // 请至少选择一位玩家 / 请先选择一位玩家
  hide();
  subject_.onChosen(names);
}
