#include "modules/social/friend/friend_module.h"

#include "game/text_words.h"
#include "game/words.h"
#include "modules/social/friend/collection_panel.h"
#include "modules/social/friend/friend_list_panel.h"

FriendModule::FriendModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<FriendPanel, FriendListPanel, FriendBlessPanel, CollectionPanel, CollectionDetailPanel>();
}

// Stores the marked places. Their tab does so when it hides, but if it is open while the module closes, it may hide only
// at the next opening.
void FriendModule::onHideModule() { proxy<FriendProxy>().synWorldCollectionInfo(); }

FriendPanel::FriendPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("friend");
  tabs_.add<FriendListPanel>(TextWords::get(Words::friends));
  tabs_.add<FriendBlessPanel>(TextWords::get(1102));  // 祝福
  tabs_.add<CollectionPanel>(TextWords::get(Words::favourites));
  listen(AppEvent::PROXY_FRIEND_BLESS_UPDATE, &FriendPanel::onUpdateCount);
}

void FriendPanel::onUpdateCount() { tabs_.setBadge<FriendBlessPanel>(proxy<FriendProxy>().getBlessRedPointCount()); }
