// The popup of marches.
#include "component/screen/overlays.h"
#include "framework/config_data_manager.h"
#include "game/modules/city.h"
#include "game/proxy/player/vip_proxy.h"
#include "game/text_words.h"
#include "modules/city/toolbar/queue_panel.h"
#include "modules/module_test.h"

namespace {

using enum MarchProxy::Command;

// Texts of the popup, as TextWords numbers them.
constexpr int kPlaceIsFree = 4035;
constexpr int kNotArrived = 4031, kStandsBy = 4030, kBecameDefender = 4029, kDefends = 4023;

class QueuePanelTest : public ModuleTest {
 protected:
  void openAtVipLevel(int level) {
    const int64_t levelBefore = world_.player.attr(PlayerPowerDefine::POWER_vipLevel);
    world_.player.add(PlayerPowerDefine::POWER_vipLevel, level - levelBefore);

    open({Modules::ToolbarModule});
    state_.openModulePanel(Modules::ToolbarModule.name, {"QueuePanel"});
    passTime(0.5);
  }
  Node& widget(std::string_view path) {
    return screen(Modules::ToolbarModule).getPanel<QueuePanel>().getPanelRoot().find(path);
  }
  ListView& marches() { return widget("marchPage/list").as<ListView>(); }
  ListView& guests() { return widget("guestPage/list").as<ListView>(); }
  std::string marchTab() { return UITabForTanChuang::on(widget("tabs")).strip().tab(0).text(); }
};

TEST_F(QueuePanelTest, freePlacesAreShownWithTheLevelThatOpensTheNext) {
  openAtVipLevel(0);
  const auto [allowed, maximum] = QueuePanel::getTroopCount();
  ASSERT_LT(allowed, maximum);
  EXPECT_EQ(marchTab(), fmt::format("行军(0/{})", allowed));
  ASSERT_EQ(marches().count(), allowed + 1);
  EXPECT_EQ(textOf(*marches().item(0), "free/txt"), TextWords::get(kPlaceIsFree));

  const int nextLevel = proxy<VipProxy>().getNextLevel("troopCount");
  const std::string lockedPlace = textOf(*marches().item(allowed), "free/txt");
  EXPECT_EQ(lockedPlace.rfind(fmt::format("VIP{}", nextLevel), 0), 0U);

  const int highestLevel = int(ConfigDataManager::table(ConfigData::VipDataConfig).size()) - 1;
  changeAttributes({{PlayerPowerDefine::POWER_vipLevel, highestLevel}});
  receive(TEAMS_CHANGED, R"({"list": [{"id": 5, "type": 1, "totalTime": 100, "x": 3, "y": 4}]})");
  EXPECT_EQ(marches().count(), maximum);
  EXPECT_EQ(marchTab(), fmt::format("行军(1/{})", maximum));
}

TEST_F(QueuePanelTest, guestsCanBeUsedOnceTheyAreThere) {
  openAtVipLevel(4);
  receive(TEAMS_CHANGED,
          R"({"list": [{"id": 7, "type": 6, "name": "关羽", "level": 9, "totalTime": 10, "state": 2}]})");
  Node& guest = *guests().item(0);
  Node& defend = guest.find("defendBtn");
  Node& sendHome = guest.find("homeBtn");
  EXPECT_FALSE(defend.isVisible() || sendHome.isVisible());
  EXPECT_EQ(messagesAfterPressing(guest), std::vector{TextWords::get(kNotArrived)});

  passTime(11.5);
  EXPECT_TRUE(defend.isVisible() && sendHome.isVisible());
  EXPECT_EQ(textOf(guest, "stateTxt"), TextWords::get(kStandsBy));

  EXPECT_TRUE(messagesAfterPressing(defend).empty()) << "the server has yet to say so";
  receive(ASK_FOR_DEFENDER, R"({"rs": 0, "id": 7})");
  EXPECT_EQ(UISysMessage::takeShown(), std::vector{TextWords::get(kBecameDefender)});
  EXPECT_EQ(textOf(*guests().item(0), "stateTxt"), TextWords::get(kDefends));
}

}  // namespace
