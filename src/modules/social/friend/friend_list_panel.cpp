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
void showWho(Line& row, const Person& person) {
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
  nameBox_.onFilledOrEmptied(handler(this, &FriendListPanel::showSearch));

  onHarmlessTap(find("downPanel/searchBtn"), &FriendListPanel::onSearch);
  onHarmlessTap(blessAllBtn_, &FriendListPanel::onBlessAll);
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
  only_.reset();
  refresh();
  find<ListView>("friendListView").jumpToTop();
}

// A new friend is shown alone. The next change in the list, even a blessing, brings all friends back.
void FriendListPanel::onFriends(const std::optional<FriendInfo>& added) {
  only_ = added;
  refresh();
}

void FriendListPanel::onFound(const FriendInfo& found) {
  // The player may leave while he waits, come back and search for the same name. That isn't sent a second time, so his
  // last tap counts here, not the time of sending as in isOwnAnswer().
  const bool hasLeftSince = Answering::lastAsked() < openedAt_;
  if (hasLeftSince) return;  // he sees all his friends again
  only_ = found;
  refresh();
}

void FriendListPanel::refresh() {
  auto shown = proxy<FriendProxy>().getFriends();
  setText("downPanel/numTxt", std::to_string(shown.size()));
  if (only_) std::erase_if(shown, [this](const FriendInfo& person) { return person.playerId != only_->playerId; });
  if (only_ && shown.empty()) shown.push_back(*only_);
  fillRows(find("friendListView"), std::move(shown), &FriendListPanel::draw);

  NodeUtils::setEnable(blessAllBtn_, !proxy<FriendProxy>().getCanBlessPlayerIdList().empty());
  showSearch();
}

void FriendListPanel::showSearch() { NodeUtils::setEnable(find("downPanel/searchBtn"), nameBox_.isFilled() || only_); }

void FriendListPanel::draw(Line& row, const FriendInfo& person) {
  bool isFriend = proxy<FriendProxy>().isFriend(person.playerId);
  bool canBless = person.blessState == FriendInfo::NOT_BLESSED;
  bool isOwn = person.playerId == proxy<RoleProxy>().getPlayerId();

  showWho(row, person);
  row.bless.setVisible(isFriend);
  row.bless.setText(TextWords::get(canBless ? 1107 : 1108));  // 祝福 / 已祝福
  NodeUtils::setEnable(row.bless, canBless);
  row.add.setVisible(!isFriend && !isOwn);
  row.add.setText(TextWords::get(1105));  // 加为好友

  onHarmlessTap(row.bless, &FriendListPanel::onBless, std::vector{person.playerId});
  onTap(row.add, &FriendListPanel::onAdd, person.playerId);
  onHarmlessTap(row.root, &FriendListPanel::onWho, person.playerId);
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

void FriendListPanel::onWho(Id playerId) { module().getPanel<UIWatchPlayerInfo>().ask(playerId); }
void FriendListPanel::onAdd(Id playerId) { proxy<FriendProxy>().addFriendReq(playerId); }
void FriendListPanel::onBless(const std::vector<Id>& friends) { proxy<FriendProxy>().blessFriendReq(friends); }

void FriendListPanel::onBlessAll() {
  auto all = proxy<FriendProxy>().getCanBlessPlayerIdList();
  if (!all.empty()) proxy<FriendProxy>().blessFriendReq(all);
}

// ---- blessings

FriendBlessPanel::FriendBlessPanel(const PanelPlace& place) : BasicPanel(place) {
  onHarmlessTap(find("downPanel/autoGetBtn"), &FriendBlessPanel::onGetAll);
  listen(AppEvent::PROXY_FRIEND_BLESS_UPDATE, &FriendBlessPanel::refresh);
}

void FriendBlessPanel::refresh() {
  const auto& friends = proxy<FriendProxy>();
  auto all = friends.getBlessInfos();
  fillRows(find("blessListView"), std::move(all), &FriendBlessPanel::draw);
  int most = GlobalConfig::BlessEnergyMaxCount;
  setText("downPanel/numTxt", fmt::format("{}/{}", std::min(friends.getGetBlessNum(), most), most));
  NodeUtils::setEnable(find("downPanel/autoGetBtn"), !friends.getCanGetBlessPlayerIdList().empty());
}

void FriendBlessPanel::draw(Line& row, const BlessInfo& blessing) {
  bool waits = blessing.getState == BlessInfo::WAITING;
  showWho(row, blessing);
  showClaim(row.get, waits ? Claim::READY : Claim::TAKEN);
  onHarmlessTap(row.get, &FriendBlessPanel::onGet, std::vector{blessing.playerId});
  onHarmlessTap(row.root, &FriendBlessPanel::onWho, blessing.playerId);
}

void FriendBlessPanel::onWho(Id playerId) { module().getPanel<UIWatchPlayerInfo>().ask(playerId); }
void FriendBlessPanel::onGet(const std::vector<Id>& from) { proxy<FriendProxy>().getBlessReq(from); }

void FriendBlessPanel::onGetAll() {
  auto all = proxy<FriendProxy>().getCanGetBlessPlayerIdList();
  if (!all.empty()) proxy<FriendProxy>().getBlessReq(all);
}
