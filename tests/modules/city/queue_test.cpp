// The popup of marches.
#include "component/screen/overlays.h"
#include "component/screen/tap.h"
#include "framework/config_data_manager.h"
#include "game/modules/city.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/text_words.h"
#include "modules/city/toolbar/queue_panel.h"
#include "modules/city/toolbar/toolbar_module.h"
#include "modules/module_test.h"

namespace {

class QueuePanelTest : public ModuleTest {
 protected:
  QueuePanelTest() : ModuleTest([](ModuleRegistry& modules) { modules.add<ToolbarModule>(Modules::ToolbarModule); }) {}
  void openWith(int vipLevel) {
    world_.player.add(PlayerPowerDefine::POWER_vipLevel,
                      vipLevel - world_.player.attr(PlayerPowerDefine::POWER_vipLevel));
    world_.player.takeChanges();
    open({Modules::ToolbarModule.name});
    state_.openModulePanel(Modules::ToolbarModule.name, {"QueuePanel"});
    passTime(0.5);
  }
  Node& widget(std::string_view path) {
    return state_.getModule(Modules::ToolbarModule.name)->getPanel<QueuePanel>().getPanelRoot().find(path);
  }
  ListView& list(const std::string& page) { return static_cast<ListView&>(widget(page + "/list")); }
  std::string tab(int index) { return UITabForTanChuang::on(widget("tabs")).strip().tab(index).text(); }
  static std::string text(Node& row, const char* path) { return row.find<Text>(path).text(); }
};

TEST_F(QueuePanelTest, offersPlacesAndTheLevelThatOpensTheNext) {
  openWith(0);
  auto [allowed, most] = QueuePanel::getTroopCount();
  ASSERT_LT(allowed, most);
  EXPECT_EQ(tab(0), fmt::format("行军(0/{})", allowed));
  ASSERT_EQ(list("marchPage").count(), allowed + 1);
  EXPECT_EQ(text(*list("marchPage").item(0), "free/txt"), TextWords::get(4035));
  int next = proxy<VipProxy>().getNextLevel("troopCount");
  EXPECT_EQ(text(*list("marchPage").item(allowed), "free/txt").rfind(fmt::format("VIP{}", next), 0), 0U);

  int highest = int(ConfigDataManager::table(ConfigData::VipDataConfig).size()) - 1;
  receive(ATTRIBUTES_CHANGED, fmt::format(R"({{"diffs": [{{"typeid": 114, "value": {}}}]}})", highest));
  receive(80003, R"({"list": [{"id": 5, "type": 1, "totalTime": 100, "x": 3, "y": 4}]})");
  EXPECT_EQ(list("marchPage").count(), most);
  EXPECT_EQ(tab(0), fmt::format("行军(1/{})", most));
}

TEST_F(QueuePanelTest, guestsCanBeUsedOnceTheyAreThere) {
  openWith(4);
  receive(80003, R"({"list": [{"id": 7, "type": 6, "name": "关羽", "level": 9, "totalTime": 10, "state": 2}]})");
  Node& guest = *list("guestPage").item(0);
  Node& defend = guest.find("defendBtn");
  Node& home = guest.find("homeBtn");
  EXPECT_FALSE(defend.isVisible() || home.isVisible());
  UISysMessage::takeShown();
  Taps::press(guest);
  EXPECT_EQ(UISysMessage::takeShown(), std::vector{TextWords::get(4031)});
  passTime(11.5);
  EXPECT_TRUE(defend.isVisible() && home.isVisible());
  EXPECT_EQ(text(guest, "stateTxt"), TextWords::get(4030));

  UISysMessage::takeShown();
  Taps::press(defend);
  EXPECT_TRUE(UISysMessage::takeShown().empty()) << "the server has yet to say so";
  receive(80019, R"({"rs": 0, "id": 7})");
  EXPECT_EQ(UISysMessage::takeShown(), std::vector{TextWords::get(4029)});
  EXPECT_EQ(text(*list("guestPage").item(0), "stateTxt"), TextWords::get(4023));
}

}  // namespace
