// Items that need a name or a text, and the list from which players are picked.
#include "component/screen/overlays.h"
#include "component/screen/tap.h"
#include "component/widget/social/ui_player_picker.h"
#include "game/modules/player.h"
#include "game/proxy/game_proxys.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/social/friend_proxy.h"
#include "game/text_words.h"
#include "modules/module_test.h"
#include "modules/player/especial_use/especial_use_module.h"
#include "platform/scene/keyboard.h"

namespace {

// The items, by their rows of ItemConfig, and what they are used for.
constexpr EspecialUseOpen kRename{3331, EspecialUseOpen::RENAME_ROLE};
constexpr EspecialUseOpen kRenameLegion{3351, EspecialUseOpen::RENAME_LEGION};
constexpr EspecialUseOpen kFindPlayer{3221, EspecialUseOpen::FIND_PLAYER};
constexpr EspecialUseOpen kChallenge{3231, EspecialUseOpen::CHALLENGE};

// Texts, as TextWords numbers them. The first three say how long a name has to be.
constexpr int kLengthOfName = 219, kLengthOfLegionName = 3156, kLengthOfSoughtName = 5060;
constexpr int kNotForYourself = 4032, kPlayerIsHidden = 4016;

class EspecialUseTest : public ModuleTest {
 protected:
  void openFor(const EspecialUseOpen& item) {
    if (!Director::scene()) open({});
    if (isScreenShown()) state_.closeModule(Modules::EspecialGoodsUseModule);
    state_.openModule(Modules::EspecialGoodsUseModule, item);
    passTime(0.6);
  }
  BasicModule& useScreen() { return screen(Modules::EspecialGoodsUseModule); }
  bool isScreenShown() { return state_.isModuleShow(Modules::EspecialGoodsUseModule); }
  Node& namePage() { return useScreen().getPanel<EspecialGoodsUsePanel>().getPanelRoot().find("namePage"); }
  EditBox& nameBox() { return namePage().find("nameBox"); }
  Node& confirmButton() { return namePage().find("sureBtn"); }

  // Yields the short messages that the player is shown for it.
  std::vector<std::string> confirmName(const std::string& name) {
    nameBox().setText(name);
    std::vector<std::string> messages = messagesAfterPressing(confirmButton());
    passTime(0.5);  // until the button's lock is over
    return messages;
  }
};

TEST_F(EspecialUseTest, eachKindOfNameHasItsLength) {
  constexpr int none = 0;
  const struct {
    EspecialUseOpen item;
    const char* name;
    int message;
  } cases[] = {{kRename, "备", kLengthOfName},
               {kRename, "刘玄德公威武", kLengthOfName},
               {kRename, "刘玄德公威", none},
               {kRenameLegion, "盟", kLengthOfLegionName},
               {kFindPlayer, "一二三四五六七八九十一", none},
               {kFindPlayer, "一二三四五六七八九十一二", kLengthOfSoughtName},
               {kChallenge, "", none}};
  for (const auto& [item, name, message] : cases) {
    GameProxys::onReconnect();  // nothing waits for its answer any more
    openFor(item);
    EXPECT_EQ(confirmName(name), message ? std::vector{TextWords::get(message)} : std::vector<std::string>{}) << name;
  }
}

TEST_F(EspecialUseTest, withoutANameTheButtonIsDark) {
  openFor(kFindPlayer);
  EXPECT_FALSE(confirmButton().isTouchEnabled());

  nameBox().open();
  EXPECT_TRUE(confirmButton().isTouchEnabled())
      << "an iPhone writes the word that is being composed when its keyboard closes";
  Keyboard::close();
  EXPECT_FALSE(confirmButton().isTouchEnabled());

  nameBox().setText("关羽");
  EXPECT_TRUE(confirmButton().isTouchEnabled());
}

TEST_F(EspecialUseTest, nobodyChallengesHimselfAlsoAfterARename) {
  openFor(kChallenge);
  proxy<RoleProxy>().updateRoleName({0, "玄德"});
  EXPECT_EQ(confirmName("玄德"), std::vector{TextWords::get(kNotForYourself)});

  EXPECT_TRUE(confirmName("刘备").empty());
}

TEST_F(EspecialUseTest, aWrongNameCanBeCorrected) {
  openFor(kFindPlayer);
  confirmName("关云");
  receive(ItemProxy::FIND_PLAYER, R"({"rs": -9})");  // there is no such player
  EXPECT_TRUE(isScreenShown());

  confirmName("关羽");
  receive(ItemProxy::FIND_PLAYER, R"({"rs": 5})");  // he can't be found now
  EXPECT_FALSE(isScreenShown());
  EXPECT_EQ(UISysMessage::takeShown().back(), TextWords::get(kPlayerIsHidden));
}

TEST_F(EspecialUseTest, playersArePickedFromSeveralLists) {
  enum Tab { LEGION_TAB, RECENT_TAB, FRIENDS_TAB, MARKS_TAB };
  openFor(kChallenge);
  receive(FriendProxy::ADD_FRIEND, R"({"rs": 0, "friendInfo": {"playerId": "9", "name": "关羽"}})");
  receive(FriendProxy::ASK_RECENT_CONTACTS,
          R"({"rs": 0, "infos": [{"playerId": "5", "name": "张飞"}, {"playerId": "6", "name": "赵云"}]})");
  auto& marks = proxy<FriendProxy>();
  for (int x : {120, 300}) marks.updateWorldCollectionInfo({.name = "曹操", .tileX = x, .playerId = Id{7}});
  marks.updateWorldCollectionInfo({.name = "铁矿", .isPerson = WorldCollectionInfo::RESOURCE});

  std::vector<std::string> picked;
  auto keepPicked = [&](const std::vector<std::string>& names) { picked = names; };
  auto& picker = useScreen().getPanel<UIPlayerPicker>();
  ListView& list = picker.getPanelRoot().find("listView");
  TabStrip& tabs = TabStrip::on(picker.getPanelRoot().find("tabs"));
  enum Choice { ONE, SEVERAL };
  auto openPickerFor = [&](Choice choice) {
    useScreen().show<UIPlayerPicker>(PlayerChoice{choice == SEVERAL, handler(&picker, keepPicked)});
    passTime(0.6);
  };
  auto tapBothRecentPlayers = [&] {
    tabs.select(RECENT_TAB);
    for (int row : {0, 1}) {
      Taps::press(*list.item(row));
      passTime(0.5);
    }
  };
  auto confirm = [&] {
    Taps::press(picker.getPanelRoot().find("choosebtn"));
    passTime(0.6);
  };

  openPickerFor(ONE);
  EXPECT_EQ(list.count(), 0) << "the player has no legion";
  tabs.select(MARKS_TAB);
  EXPECT_EQ(list.count(), 1) << "a mine is no player, and one who is marked at two places is still one";

  tapBothRecentPlayers();
  tabs.select(FRIENDS_TAB);
  EXPECT_GT(list.count(), 0);
  confirm();
  EXPECT_TRUE(picked.empty() && picker.isVisible()) << "another list drops the choice";

  tapBothRecentPlayers();
  confirm();
  EXPECT_EQ(picked, std::vector<std::string>{"赵云"});

  openPickerFor(SEVERAL);
  tapBothRecentPlayers();
  confirm();
  EXPECT_EQ(picked, (std::vector<std::string>{"张飞", "赵云"}));

  // A marked player who has a new name by now is listed with both, and picked by the one that was tapped.
  marks.updateWorldCollectionInfo({.name = "孟德", .tileX = 40, .playerId = Id{7}});
  openPickerFor(ONE);
  tabs.select(MARKS_TAB);
  Taps::press(*list.item(0));
  confirm();
  EXPECT_EQ(picked, std::vector<std::string>{"孟德"});
}

}  // namespace
