#include "modules/social/friend/friend_module.h"

#include "game/proxy/social/friend_proxy.h"
#include "modules/social/friend/collection_panel.h"

FriendModule::FriendModule() {
  moduleLevel = ModuleLevel::NORMAL_LEVEL;
  showActionType = ModuleShowType::LEFT;
  panels<CollectionPanel, CollectionDetailPanel>();
}
// What was changed or removed here is kept now, all at once.
void FriendModule::onHideModule() { proxy<FriendProxy>().synWorldCollectionInfo(); }
