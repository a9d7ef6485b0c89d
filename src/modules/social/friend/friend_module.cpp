#include "modules/social/friend/friend_module.h"

#include "game/text_words.h"
#include "modules/social/friend/collection_panel.h"
#include "modules/social/friend/friend_list_panel.h"

FriendModule::FriendModule() {
  showActionType = ModuleShowType::LEFT;
  panels<FriendPanel, FriendListPanel, FriendBlessPanel, CollectionPanel, CollectionDetailPanel>();
}
// The tab that is left open hides with the next opening.
void FriendModule::onHideModule() { proxy<FriendProxy>().synWorldCollectionInfo(); }

FriendPanel::FriendPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("friend");
  tabs.add<FriendListPanel>(TextWords::get(1101));
  tabs.add<FriendBlessPanel>(TextWords::get(1102));
  tabs.add<CollectionPanel>(TextWords::get(1103));
  listen(AppEvent::PROXY_FRIEND_BLESS_UPDATE, &FriendPanel::onUpdateCount);
}
void FriendPanel::onUpdateCount() { tabs.setBadge<FriendBlessPanel>(proxy<FriendProxy>().getBlessRedPointCount()); }
