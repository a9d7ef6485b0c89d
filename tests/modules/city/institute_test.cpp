// The military institute, the warehouse and the parade ground.
#include "server/modules/city/institute.h"
#include "component/screen/overlays.h"
#include "component/screen/tap.h"
#include "game/modules/city.h"
#include "game/proxy/game_proxys.h"
#include "game/text_words.h"
#include "modules/city/big_station/big_station_module.h"
#include "modules/city/institute/military_module.h"
#include "modules/city/institute/military_project_panel.h"
#include "modules/city/warehouse/warehouse_module.h"
#include "modules/module_test.h"

namespace {

using Power = PlayerPowerDefine;

class CityScreenTest : public ModuleTest {
 protected:
  CityScreenTest()
      : ModuleTest([](ModuleRegistry& modules) {
          modules.add<BigStationModule>(Modules::BigStationModule);
          modules.add<MilitaryModule>(Modules::MilitaryModule);
          modules.add<WarehouseModule>(Modules::WarehouseModule);
        }) {}
  Node& widget(ModuleName<> module, const char* panel, const std::string& path) {
    return state_.getModule(module.name)->getPanel(panel)->getPanelRoot().find(path);
  }
  static std::string textOf(Node& node) {
    auto* button = dynamic_cast<Button*>(&node);
    return button ? button->text() : static_cast<Text&>(node).text();
  }
};

class InstituteTest : public CityScreenTest {
 protected:
  void openWith(const Json& arms, int64_t level = 60) {
    world_.player.part(STUDIED_ARMS) = arms;
    world_.player.add(Power::POWER_level, level - world_.player.attr(Power::POWER_level));
    world_.player.takeChanges();
    open({Modules::MilitaryModule.name});
  }
  Node& part(const std::string& path) {
    return widget(Modules::MilitaryModule, MilitaryProjectPanel::NAME, "mainPanel/" + path);
  }
  std::string text(const std::string& path) { return textOf(part(path)); }
  void turn(const char* button) {
    Taps::press(part(button));
    passTime(0.6);
  }
};

TEST_F(InstituteTest, saysWhatKeepsAnArmFromItsNextStep) {
  const struct {
    Json cavalry;
    int sabresRank;
    int64_t level;
    std::string button, needs;
    int tip;
  } cases[] = {
      {{{"rank", 2}, {"level", 3}}, 1, 60, "强化", TextWords::get(510004, "刀兵", 2), 510006},
      {{{"rank", 2}, {"level", 3}}, 1, 24, "强化", TextWords::get(510005, 25), 510007},  // the player reads this first
      {{{"rank", 2}, {"level", 3}}, 2, 60, "强化", "", 0},
      {{{"rank", 1}, {"level", 5}}, 1, 60, "升阶", "", 0},
      {{{"rank", 2}, {"level", 15}}, 2, 60, "升阶", TextWords::get(510009, "轻骑兵", 1200, 0), 510010},
  };
  openWith({});
  turn("rightBtn");
  for (const auto& one : cases) {
    state_.closeModule({Modules::MilitaryModule});
    GameProxys::onReconnect();  // nothing waits for its answer any more
    Json cavalry = one.cavalry;
    cavalry["type"] = 1;
    receive(510002, Json{{"info", {cavalry, {{"type", 2}, {"rank", one.sabresRank}}}}}.dump());
    receive(ATTRIBUTES_CHANGED, Json{{"diffs", {{{"typeid", Power::POWER_level}, {"value", one.level}}}}}.dump());
    state_.openModule({Modules::MilitaryModule});
    passTime(1);
    EXPECT_EQ(text("reinforceBtn"), one.button);
    EXPECT_EQ(text("showTxt"), one.needs);
    UISysMessage::takeShown();
    Taps::press(part("reinforceBtn"));
    auto said = UISysMessage::takeShown();
    EXPECT_EQ(said, one.tip ? std::vector{TextWords::get(one.tip)} : std::vector<std::string>{});
  }
}

TEST_F(InstituteTest, theHighestArmHasNoFurtherStep) {
  openWith({{{"type", 2}, {"rank", 6}, {"level", 20}}, {{"type", 4}, {"rank", 3}}});
  EXPECT_EQ(text("materialPanel/maxRankTxt"), "刀兵" + TextWords::get(510025));
  EXPECT_FALSE(part("reinforceBtn").isVisible() || part("materialPanel/listView").isVisible());
  EXPECT_EQ(text("lastCtrlBtn/lastCtrlTxt"), "18");
  turn("leftBtn");  // the ring goes round to the bows
  EXPECT_TRUE(part("reinforceBtn").isVisible());
  EXPECT_EQ(text("pageView/page4/levelTxt"), TextWords::get(510020) + "0/20");
}

TEST_F(InstituteTest, aStepIsShownOnItsOwnCardAndBlocksNothingElse) {
  openWith({{{"type", 2}, {"rank", 2}, {"level", 4}, {"segment", 2}}, {{"type", 1}, {"rank", 1}, {"level", 4}}});
  receive(510000, R"({"rs": 0, "info": {"type": 1, "rank": 1, "level": 5}})");  // he has turned away meanwhile
  EXPECT_FALSE(part("veil").isVisible());
  EXPECT_EQ(text("pageView/page2/levelTxt"), TextWords::get(510020) + "5/5");

  receive(510000, R"({"rs": 0, "info": {"type": 2, "rank": 2, "level": 5}})");
  EXPECT_TRUE(part("veil").isVisible());
  EXPECT_EQ(text("pageView/page1/levelTxt"), TextWords::get(510020) + "4/15");
  passTime(1);
  EXPECT_FALSE(part("veil").isVisible());
  EXPECT_EQ(text("pageView/page1/levelTxt"), TextWords::get(510020) + "5/15");

  receive(510000, R"({"rs": 0, "info": {"type": 2, "rank": 2, "level": 6}})");
  state_.closeModule({Modules::MilitaryModule});  // closes in the middle of the show
  state_.openModule({Modules::MilitaryModule});
  passTime(1);
  EXPECT_FALSE(part("veil").isVisible());
  EXPECT_EQ(text("pageView/page1/levelTxt"), TextWords::get(510020) + "6/15");
}

// ---- the warehouse

class WarehouseTest : public CityScreenTest {
 protected:
  std::string text(const std::string& path) {
    return textOf(widget(Modules::WarehouseModule, WarehousePanel::NAME, path));
  }
  bool isSeen(const std::string& path) {
    return widget(Modules::WarehouseModule, WarehousePanel::NAME, path).isVisible();
  }
};

TEST_F(WarehouseTest, tellsWhatRobbersCouldTake) {
  open({Modules::WarehouseModule.name});
  const struct {
    int64_t stock, capacity, safe;
    int state;
  } cases[] = {
      {99, 500, 100, 1004}, {100, 500, 100, 1005}, {500, 500, 100, 1006}, {500, 400, 600, 1004}, {0, 0, 0, 1006}};
  for (const auto& [stock, capacity, safe, state] : cases) {
    Json diffs = Json::array({{{"typeid", Power::POWER_iron}, {"value", stock}},
                              {{"typeid", Power::POWER_iron_Capacity}, {"value", capacity}},
                              {{"typeid", Power::POWER_warehouse_Yield}, {"value", safe}}});
    receive(ATTRIBUTES_CHANGED, Json{{"diffs", diffs}}.dump());
    EXPECT_EQ(text("lines/item2/stateTxt"), TextWords::get(state)) << stock << "/" << capacity << ", safe " << safe;
  }
}

TEST_F(WarehouseTest, marksBoostsAndRuins) {
  open({Modules::WarehouseModule.name});
  auto marked = [this] {
    std::string lines;
    for (int i = 1; i <= 5; ++i)
      if (isSeen("lines/item" + std::to_string(i) + "/tipBtn")) lines += std::to_string(i);
    return lines;
  };
  EXPECT_EQ(marked(), "");
  receive(90003, R"({"rs": 0, "allRefresh": 1, "itemBuffInfo": [
      {"itemId": 3041, "type": 3, "powerId": 72, "remainTime": 60, "time": 60, "value": 20}]})");
  EXPECT_EQ(marked(), "3") << "stones";
  receive(90003, R"({"rs": 0, "allRefresh": 1, "itemBuffInfo": [
      {"itemId": 3191, "type": 18, "powerId": 79, "remainTime": 60, "time": 60, "value": 30}]})");
  EXPECT_EQ(marked(), "12345") << "a festival is everywhere";
  receive(90003, R"({"rs": 0, "allRefresh": 1, "itemBuffInfo": []})");
  receive(ATTRIBUTES_CHANGED, R"({"diffs": [{"typeid": 57, "value": 25}, {"typeid": 104, "value": 1}]})");
  EXPECT_EQ(marked(), "12345");
  EXPECT_EQ(text("lines/item1/yieldTxt"), "12.5") << "a ruined city yields half";
}

// ---- the parade ground

TEST_F(CityScreenTest, eachHighGradeKindHasItsPost) {
  for (auto [kind, num] : {std::pair{106, 12345}, {207, 3}, {105, 9}})
    world_.player.add({GamePowerConfig::Soldier, kind, num});
  world_.player.takeChanges();
  open({Modules::BigStationModule.name});
  auto count = [this](int post) {
    Node& info = widget(Modules::BigStationModule, BigStationPanel::NAME, "pos" + std::to_string(post) + "/infoImg");
    return info.isVisible() ? textOf(info.find("count")) : "";
  };
  EXPECT_EQ(count(1), "12345");
  EXPECT_EQ(count(6), "3");
  EXPECT_EQ(count(2) + count(5) + count(16), "");
  receive(THINGS_DELIVERED, R"({"soldierList": [{"typeid": 106, "num": 0}]})");
  passTime(0.1);
  EXPECT_EQ(count(1), "");
}

}  // namespace
