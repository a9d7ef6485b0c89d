#include "modules/social/friend/friend_list_panel.h"

#include "component/screen/basic_module.h"
#include "component/screen/node_utils.h"
#include "component/widget/claim_button.h"
#include "component/widget/social/ui_watch_player_info.h"
#include "component/widget/ui_head_img.h"
#include "framework/string_utils.h"
#include "game/global_config.h"
#include "game/text_words.h"

namespace {

template <class Line, class Person>
void showPerson(Line& row, const Person& person) {
  UIHeadImg::on(row.head).updateData({.icon = person.iconId, .pendant = person.pendantId, .playerId = person.playerId});
  row.name.setText(person.name);
  row.level.setText("Lv." + std::to_string(person.level));
}

}  // namespace

// ---- friends

FriendListPanel::FriendListPanel(const PanelPlace& place) : BasicPanel(place) {
  constexpr int longestName = 10;
  nameBox_.setPlaceholder(TextWords::get(1104));  // 输入玩家名称
  nameBox_.setMaxLength(longestName);
  nameBox_.onFilledOrEmptied(handler(this, &FriendListPanel::updateSearchBtn));

  onTap(find("downPanel/searchBtn"), &FriendListPanel::onSearch);
  onTap(blessAllBtn_, &FriendListPanel::blessAll);
  listen(AppEvent::PROXY_FRIEND_INFO_UPDATE, &FriendListPanel::onFriends);
  listen(AppEvent::PROXY_FRIEND_SEARCH, &FriendListPanel::onFound);
}

void FriendListPanel::onShowHandler() {
  refresh();
  proxy<FriendProxy>().askFriends();
}

void FriendListPanel::onHideHandler() {
  nameBox_.setText("");
  showAll();
}

void FriendListPanel::showAll() {
  onlyListed_.reset();
  refresh();
  find<ListView>("friendListView").jumpToTop();
}

// A new friend is shown alone. The next change in the list, even a blessing, brings all friends back.
void FriendListPanel::onFriends(const std::optional<FriendInfo>& added) {
  onlyListed_ = added;
  refresh();
}

void FriendListPanel::onFound(const FriendInfo& found) {
  // The player may leave while he waits, come back and search for the same name. That isn't sent a second time, so his
  // last tap counts here, not the time of sending as in isOwnAnswer().
  const bool hasLeftSince = Answering::lastAsked() < openedAt_;
  if (hasLeftSince) return;  // he sees all his friends again
  onlyListed_ = found;
  refresh();
}

void FriendListPanel::refresh() {
  auto listed = proxy<FriendProxy>().getFriends();
  setText("downPanel/numTxt", std::to_string(listed.size()));
  if (onlyListed_) {
    std::erase_if(listed, [this](const FriendInfo& person) { return person.playerId != onlyListed_->playerId; });
    if (listed.empty()) listed.push_back(*onlyListed_);  // he isn't a friend
  }
  fillRows(find("friendListView"), std::move(listed), &FriendListPanel::drawPerson);

  NodeUtils::setEnable(blessAllBtn_, !proxy<FriendProxy>().getCanBlessPlayerIdList().empty());
  updateSearchBtn();
}

void FriendListPanel::updateSearchBtn() {
  NodeUtils::setEnable(find("downPanel/searchBtn"), nameBox_.isFilled() || onlyListed_);
}

void FriendListPanel::drawPerson(Line& row, const FriendInfo& person) {
  bool isFriend = proxy<FriendProxy>().isFriend(person.playerId);
  bool canBless = person.blessState == FriendInfo::NOT_BLESSED;
  bool isOwn = person.playerId == proxy<RoleProxy>().getPlayerId();

  showPerson(row, person);
  row.bless.setVisible(isFriend);
  row.bless.setText(TextWords::get(canBless ? 1107 : 1108));  // 祝福 / 已祝福
  NodeUtils::setEnable(row.bless, canBless);
  row.add.setVisible(!isFriend && !isOwn);
  row.add.setText(TextWords::get(1105));  // 加为好友

  onTap(row.bless, &FriendListPanel::blessFriends, std::vector{person.playerId});
  onGuardedTap(row.add, &FriendListPanel::onAdd, person.playerId);
  onTap(row.root, &FriendListPanel::onPlayer, person.playerId);
  row.root.setTouchEnabled(!isOwn);
}

// A search for nothing leads back to all friends.
void FriendListPanel::onSearch() {
  std::string name(StringUtils::trim(nameBox_.text()));
  nameBox_.setText("");
  if (name.empty()) {
    showAll();
  } else {
    proxy<FriendProxy>().searchReq(name);
  }
}

void FriendListPanel::onPlayer(Id playerId) { module().getPanel<UIWatchPlayerInfo>().ask(playerId); }
void FriendListPanel::onAdd(Id playerId) { proxy<FriendProxy>().addFriendReq(playerId); }
void FriendListPanel::blessFriends(const std::vector<Id>& friendIds) { proxy<FriendProxy>().blessFriendReq(friendIds); }

void FriendListPanel::blessAll() {
  auto friendIds = proxy<FriendProxy>().getCanBlessPlayerIdList();
  if (!friendIds.empty()) proxy<FriendProxy>().blessFriendReq(friendIds);
}

// ---- blessings

FriendBlessPanel::FriendBlessPanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(find("downPanel/autoGetBtn"), &FriendBlessPanel::takeAllBlessings);
  listen(AppEvent::PROXY_FRIEND_BLESS_UPDATE, &FriendBlessPanel::refresh);
}

void FriendBlessPanel::refresh() {
  const auto& friends = proxy<FriendProxy>();
  auto blessings = friends.getBlessInfos();
  fillRows(find("blessListView"), std::move(blessings), &FriendBlessPanel::drawBlessing);
  int mostTaken = GlobalConfig::BlessEnergyMaxCount;
  int taken = std::min(friends.getGetBlessNum(), mostTaken);
  setText("downPanel/numTxt", fmt::format("{}/{}", taken, mostTaken));
  NodeUtils::setEnable(find("downPanel/autoGetBtn"), !friends.getCanGetBlessPlayerIdList().empty());
}

void FriendBlessPanel::drawBlessing(Line& row, const BlessInfo& blessing) {
  bool isWaiting = blessing.getState == BlessInfo::WAITING;
  showPerson(row, blessing);
  showClaim(row.get, isWaiting ? Claim::READY : Claim::TAKEN);
  onTap(row.get, &FriendBlessPanel::takeBlessings, std::vector{blessing.playerId});
  onTap(row.root, &FriendBlessPanel::onPlayer, blessing.playerId);
}

void FriendBlessPanel::onPlayer(Id playerId) { module().getPanel<UIWatchPlayerInfo>().ask(playerId); }
void FriendBlessPanel::takeBlessings(const std::vector<Id>& friendIds) { proxy<FriendProxy>().getBlessReq(friendIds); }

void FriendBlessPanel::takeAllBlessings() {
  auto friendIds = proxy<FriendProxy>().getCanGetBlessPlayerIdList();
  if (!friendIds.empty()) proxy<FriendProxy>().getBlessReq(friendIds);
}
