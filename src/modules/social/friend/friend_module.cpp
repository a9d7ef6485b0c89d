#include "modules/social/friend/friend_module.h"

#include "game/text_words.h"
#include "game/words.h"
#include "modules/social/friend/collection_panel.h"
#include "modules/social/friend/friend_list_panel.h"

FriendModule::FriendModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<FriendPanel, CollectionDetailPanel>();
}

FriendPanel::FriendPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("friend");
  tabs_.add<FriendListPanel>(TextWords::get(Words::friends));
  tabs_.add<FriendBlessPanel>(TextWords::get(1102));  // 祝福
  tabs_.add<CollectionPanel>(TextWords::get(Words::favourites));
  listen(AppEvent::PROXY_FRIEND_BLESS_UPDATE, &FriendPanel::onUpdateCount);
}

void FriendPanel::onUpdateCount() { tabs_.setBadge<FriendBlessPanel>(proxy<FriendProxy>().getBlessRedPointCount()); }
