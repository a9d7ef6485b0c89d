// Lists of other players.
#include "component/widget/social/ui_player_picker.h"
#include "framework/config_data_manager.h"
#include "game/modules/social.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/social/friend_proxy.h"
#include "game/reward_manager.h"
#include "modules/module_test.h"
#include "modules/social/friend/friend_list_panel.h"
#include "platform/scene/pictures.h"

namespace {

class FriendScreenTest : public ModuleTest {
 protected:
  BasicModule& friendScreen() { return screen(Modules::FriendModule); }
  static void searchAndFind(Id player) {
    proxy<FriendProxy>().searchReq("刘备");
    const Json found{{"playerId", std::to_string(player.value)}, {"name", "刘备"}, {"level", 3}, {"iconId", 101}};
    receive(FriendProxy::SEARCH_PLAYER, Json{{"rs", 0}, {"friendInfo", found}});
    passTime(0.1);
  }
};

TEST_F(FriendScreenTest, thePlayersOwnRowOpensNobody) {
  open({Modules::FriendModule});
  ListView& list = friendScreen().getPanel<FriendListPanel>().getPanelRoot().find("friendListView");
  searchAndFind({5});
  EXPECT_TRUE(list.item(0)->isTouchEnabled());

  searchAndFind(proxy<RoleProxy>().getPlayerId());
  EXPECT_FALSE(list.item(0)->isTouchEnabled());
}

TEST_F(FriendScreenTest, aLegionIsNotCalledEmptyBeforeItsMembersAreKnown) {
  open({Modules::FriendModule});
  proxy<RoleProxy>().setLegionId(Id{9});
  friendScreen().show<UIPlayerPicker>(PlayerChoice{});
  passTime(0.5);
  EXPECT_FALSE(friendScreen().getPanel<UIPlayerPicker>().getPanelRoot().find("emptyTxt")->isVisible());
}

TEST_F(FriendScreenTest, everyResourcePointHasAPictureOfWhatItYields) {
  open({Modules::FriendModule});
  for (Row point : ConfigDataManager::table(ConfigData::ResourcePointConfig)) {
    const auto shown = RewardManager::getConfigByPowerAndID(GamePowerConfig::Collection, point.num("restype"));
    EXPECT_TRUE(Pictures::exists(shown.url)) << shown.url;
  }
}

}  // namespace
