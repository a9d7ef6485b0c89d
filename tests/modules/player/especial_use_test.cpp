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

class EspecialUseTest : public ModuleTest {
 protected:
  EspecialUseTest()
      : ModuleTest(
            [](ModuleRegistry& modules) { modules.add<EspecialGoodsUseModule>(Modules::EspecialGoodsUseModule); }) {}
  void use(int typeId, EspecialUseOpen::Use what) {
    if (!Director::scene()) open({});
    if (state_.isModuleShow(module)) state_.closeModule({std::string(module)});
    state_.openModule(Modules::EspecialGoodsUseModule, {typeId, what});
    passTime(0.6);
  }
  template <class P>
  Node& root() {
    return state_.getModule(module)->template getPanel<P>().getPanelRoot();
  }
  std::vector<std::string> confirm(const std::string& name) {
    EditBox& box = root<EspecialGoodsUsePanel>().find("namePage/nameBox");
    box.setText(name);
    UISysMessage::takeShown();
    Taps::press(root<EspecialGoodsUsePanel>().find("namePage/sureBtn"));
    passTime(0.5);  // until the button's lock is over
    return UISysMessage::takeShown();
  }
  static constexpr std::string_view module = Modules::EspecialGoodsUseModule.name;
};

TEST_F(EspecialUseTest, namesHaveTheirLength) {
  const struct {
    int typeId;
    EspecialUseOpen::Use use;
    const char* name;
    int refusal;
  } cases[] = {{3331, EspecialUseOpen::RENAME_ROLE, "备", 219},
               {3331, EspecialUseOpen::RENAME_ROLE, "刘玄德公威武", 219},
               {3331, EspecialUseOpen::RENAME_ROLE, "刘玄德公威", 0},
               {3351, EspecialUseOpen::RENAME_LEGION, "盟", 3156},
               {3221, EspecialUseOpen::FIND_PLAYER, "一二三四五六七八九十一", 0},
               {3221, EspecialUseOpen::FIND_PLAYER, "一二三四五六七八九十一二", 5060},
               {3231, EspecialUseOpen::CHALLENGE, "", 0}};
  for (const auto& [typeId, what, name, refusal] : cases) {
    GameProxys::onReconnect();  // nothing waits for its answer any more
    use(typeId, what);
    EXPECT_EQ(confirm(name), refusal ? std::vector{TextWords::get(refusal)} : std::vector<std::string>{}) << name;
  }
}

TEST_F(EspecialUseTest, withoutANameTheButtonIsDark) {
  use(3221, EspecialUseOpen::FIND_PLAYER);
  EditBox& box = root<EspecialGoodsUsePanel>().find("namePage/nameBox");
  Node& sure = root<EspecialGoodsUsePanel>().find("namePage/sureBtn");
  EXPECT_FALSE(sure.isTouchEnabled());
  box.open();
  EXPECT_TRUE(sure.isTouchEnabled());  // an iPhone writes the word that is being composed when its keyboard closes
  Keyboard::close();
  EXPECT_FALSE(sure.isTouchEnabled());
  box.setText("关羽");
  EXPECT_TRUE(sure.isTouchEnabled());
}

TEST_F(EspecialUseTest, nobodyChallengesHimselfAlsoAfterARename) {
  use(3231, EspecialUseOpen::CHALLENGE);
  proxy<RoleProxy>().updateRoleName({0, "玄德"});
  EXPECT_EQ(confirm("玄德"), std::vector{TextWords::get(4032)});
  EXPECT_TRUE(confirm("刘备").empty());
}

TEST_F(EspecialUseTest, aWrongNameCanBeCorrected) {
  use(3221, EspecialUseOpen::FIND_PLAYER);
  confirm("关云");
  receive(80006, R"({"rs": -9})");
  EXPECT_TRUE(state_.isModuleShow(module));
  confirm("关羽");
  receive(80006, R"({"rs": 5})");
  EXPECT_FALSE(state_.isModuleShow(module));
  EXPECT_EQ(UISysMessage::takeShown().back(), TextWords::get(4016));
}

TEST_F(EspecialUseTest, playersArePickedFromFourLists) {
  use(3231, EspecialUseOpen::CHALLENGE);
  receive(170001, R"({"rs": 0, "friendInfo": {"playerId": "9", "name": "关羽"}})");
  receive(20400, R"({"rs": 0, "infos": [{"playerId": "5", "name": "张飞"}, {"playerId": "6", "name": "赵云"}]})");
  auto& marks = proxy<FriendProxy>();
  for (int x : {120, 300}) marks.updateWorldCollectionInfo({.name = "曹操", .tileX = x, .playerId = Id{7}});
  marks.updateWorldCollectionInfo({.name = "铁矿", .isPerson = WorldCollectionInfo::RESOURCE});

  std::vector<std::string> picked;
  auto choose = [&](const std::vector<std::string>& names) { picked = names; };
  auto& picker = state_.getModule(module)->getPanel<UIPlayerPicker>();
  ListView& list = picker.getPanelRoot().find("listView");
  TabStrip& tabs = TabStrip::on(picker.getPanelRoot().find("tabs"));
  auto show = [&](bool isSeveral) {
    state_.getModule(module)->show<UIPlayerPicker>(PlayerChoice{isSeveral, handler(&picker, choose)});
    passTime(0.6);
  };
  auto sure = [&] {
    Taps::press(picker.getPanelRoot().find("choosebtn"));
    passTime(0.6);
  };
  auto pressBoth = [&] {
    tabs.select(1);
    for (int row : {0, 1}) {
      Taps::press(*list.item(row));
      passTime(0.5);
    }
  };
  show(false);
  EXPECT_EQ(list.count(), 0) << "he has no legion";
  tabs.select(3);
  EXPECT_EQ(list.count(), 1) << "a mine is no player, and who has moved is still one";
  pressBoth();
  tabs.select(2);
  sure();
  EXPECT_TRUE(picked.empty() && picker.isVisible()) << "another list drops the choice";
  pressBoth();
  sure();
  EXPECT_EQ(picked, std::vector<std::string>{"赵云"});

  show(true);
  pressBoth();
  sure();
  EXPECT_EQ(picked, (std::vector<std::string>{"张飞", "赵云"}));

  // A marked player who has a new name by now is found by that alone.
  marks.updateWorldCollectionInfo({.name = "孟德", .tileX = 40, .playerId = Id{7}});
  show(false);
  tabs.select(3);
  Taps::press(*list.item(0));
  sure();
  EXPECT_EQ(picked, std::vector<std::string>{"孟德"});
}

}  // namespace
