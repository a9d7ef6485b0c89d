// The military institute, the warehouse and the parade ground.
#include "server/modules/city/institute.h"
#include "component/screen/tap.h"
#include "game/modules/city.h"
#include "game/proxy/game_proxys.h"
#include "game/text_words.h"
#include "modules/city/big_station/big_station_module.h"
#include "modules/city/institute/military_project_panel.h"
#include "modules/city/warehouse/warehouse_module.h"
#include "modules/module_test.h"

namespace {

using Power = PlayerPowerDefine;

class CityScreenTest : public ModuleTest {
 protected:
  Node& widgetOf(const std::string& module, const char* panel, const std::string& path) {
    return screen(module).getPanel(panel)->getPanelRoot().find(path);
  }
};

// ---- the institute

constexpr int kCavalry = Power::SOLDIER_TYPE_CAVALRY;
constexpr int kInfantry = Power::SOLDIER_TYPE_INFANTRY;
constexpr int kArchers = Power::SOLDIER_TYPE_ARCHER;

// Texts of the institute, as TextWords numbers them.
constexpr int kNeedsArmAtRank = 510004, kOtherArmTooLow = 510006;
constexpr int kNeedsPlayerLevel = 510005, kPlayerTooLow = 510007;
constexpr int kNeedsSoldiers = 510009, kTooFewSoldiers = 510010;
constexpr int kLevel = 510020, kHasHighestRank = 510025;

class InstituteTest : public CityScreenTest {
 protected:
  void openInstitute(const Json& arms) {
    constexpr int64_t level = 60;
    world_.player.part(STUDIED_ARMS) = arms;
    world_.player.add(Power::POWER_level, level - world_.player.attr(Power::POWER_level));
    open({Modules::MilitaryModule});
  }
  Node& widget(const std::string& path) {
    return widgetOf(Modules::MilitaryModule, MilitaryProjectPanel::NAME, "mainPanel/" + path);
  }
  std::string levelOnCard(int page) { return textOf(widget("pageView/page" + std::to_string(page) + "/levelTxt")); }
  void turnCards(const char* button) {
    Taps::press(widget(button));
    passTime(0.6);
  }
  // The server grants the last mark before a level.
  static void receiveLevel(int arm, int rank, int level) {
    receive(MilitaryProxy::LIGHT_MARK, Json{{"rs", 0}, {"info", {{"type", arm}, {"rank", rank}, {"level", level}}}});
  }
};

TEST_F(InstituteTest, theScreenSaysWhatKeepsAnArmFromItsNextStep) {
  const struct {
    int cavalryRank, cavalryLevel, infantryRank;
    int64_t playerLevel;
    std::string button, needs;
    int refusal;  // the text that a tap on the button shows; 0: none
  } cases[] = {
      {2, 3, 1, 60, "强化", TextWords::get(kNeedsArmAtRank, "刀兵", 2), kOtherArmTooLow},
      {2, 3, 1, 24, "强化", TextWords::get(kNeedsPlayerLevel, 25), kPlayerTooLow},  // told before the other reason
      {2, 3, 2, 60, "强化", "", 0},
      {1, 5, 1, 60, "升阶", "", 0},
      {2, 15, 2, 60, "升阶", TextWords::get(kNeedsSoldiers, "轻骑兵", 1200, 0), kTooFewSoldiers},
  };
  openInstitute({});
  turnCards("rightBtn");
  for (const auto& one : cases) {
    state_.closeModule(Modules::MilitaryModule);
    GameProxys::onReconnect();  // nothing waits for its answer any more
    const Json cavalry{{"type", kCavalry}, {"rank", one.cavalryRank}, {"level", one.cavalryLevel}};
    const Json infantry{{"type", kInfantry}, {"rank", one.infantryRank}};
    receive(MilitaryProxy::ARMS_CHANGED, Json{{"info", {cavalry, infantry}}});
    changeAttributes({{Power::POWER_level, one.playerLevel}});

    state_.openModule(Modules::MilitaryModule);
    passTime(1);
    EXPECT_EQ(textOf(widget("reinforceBtn")), one.button);
    EXPECT_EQ(textOf(widget("showTxt")), one.needs);
    EXPECT_EQ(messagesAfterPressing(widget("reinforceBtn")),
              one.refusal ? std::vector{TextWords::get(one.refusal)} : std::vector<std::string>{});
  }
}

TEST_F(InstituteTest, theHighestArmHasNoFurtherStep) {
  openInstitute({{{"type", kInfantry}, {"rank", 6}, {"level", 20}}, {{"type", kArchers}, {"rank", 3}}});
  EXPECT_EQ(textOf(widget("materialPanel/maxRankTxt")), "刀兵" + TextWords::get(kHasHighestRank));
  EXPECT_FALSE(widget("reinforceBtn").isVisible() || widget("materialPanel/listView").isVisible());
  EXPECT_EQ(textOf(widget("lastCtrlBtn/lastCtrlTxt")), "18");

  turnCards("leftBtn");  // the ring goes round to the archers
  EXPECT_TRUE(widget("reinforceBtn").isVisible());
  EXPECT_EQ(levelOnCard(4), TextWords::get(kLevel) + "0/20");
}

TEST_F(InstituteTest, aStepIsShownOnItsOwnCardAndBlocksNothingElse) {
  constexpr int infantryCard = 1, cavalryCard = 2;
  openInstitute({{{"type", kInfantry}, {"rank", 2}, {"level", 4}, {"segment", 2}},
                 {{"type", kCavalry}, {"rank", 1}, {"level", 4}}});

  receiveLevel(kCavalry, 1, 5);  // the player has turned to the infantry meanwhile
  EXPECT_FALSE(widget("veil").isVisible());
  EXPECT_EQ(levelOnCard(cavalryCard), TextWords::get(kLevel) + "5/5");

  receiveLevel(kInfantry, 2, 5);
  EXPECT_TRUE(widget("veil").isVisible());
  EXPECT_EQ(levelOnCard(infantryCard), TextWords::get(kLevel) + "4/15");
  passTime(1);
  EXPECT_FALSE(widget("veil").isVisible());
  EXPECT_EQ(levelOnCard(infantryCard), TextWords::get(kLevel) + "5/15");

  receiveLevel(kInfantry, 2, 6);
  state_.closeModule(Modules::MilitaryModule);  // in the middle of the show
  state_.openModule(Modules::MilitaryModule);
  passTime(1);
  EXPECT_FALSE(widget("veil").isVisible());
  EXPECT_EQ(levelOnCard(infantryCard), TextWords::get(kLevel) + "6/15");
}

// ---- the warehouse

class WarehouseTest : public CityScreenTest {
 protected:
  Node& widget(const std::string& path) { return widgetOf(Modules::WarehouseModule, WarehousePanel::NAME, path); }
};

TEST_F(WarehouseTest, eachResourceTellsWhetherRobbersCouldTakeSome) {
  constexpr int isProtected = 1004, isBeyondProtection = 1005, isFull = 1006;  // texts
  const struct {
    int64_t stock, capacity, safe;
    int state;
  } cases[] = {{99, 500, 100, isProtected},
               {100, 500, 100, isBeyondProtection},
               {500, 500, 100, isFull},
               {500, 400, 600, isProtected},
               {0, 0, 0, isFull}};
  open({Modules::WarehouseModule});
  for (const auto& [stock, capacity, safe, state] : cases) {
    changeAttributes(
        {{Power::POWER_iron, stock}, {Power::POWER_iron_Capacity, capacity}, {Power::POWER_warehouse_Yield, safe}});
    EXPECT_EQ(textOf(widget("lines/item2/stateTxt")), TextWords::get(state))
        << stock << "/" << capacity << ", safe " << safe;
  }
}

TEST_F(WarehouseTest, boostsAndRuinsAreMarked) {
  open({Modules::WarehouseModule});
  auto markedLines = [this] {
    std::string lines;
    for (int i = 1; i <= 5; ++i) {
      const std::string line = std::to_string(i);
      if (widget("lines/item" + line + "/tipBtn").isVisible()) lines += line;
    }
    return lines;
  };
  EXPECT_EQ(markedLines(), "");

  receive(ItemBuffProxy::BUFFS_CHANGED, R"({"rs": 0, "allRefresh": 1, "itemBuffInfo": [
      {"itemId": 3041, "type": 3, "powerId": 72, "remainTime": 60, "time": 60, "value": 20}]})");
  EXPECT_EQ(markedLines(), "3") << "stones";

  receive(ItemBuffProxy::BUFFS_CHANGED, R"({"rs": 0, "allRefresh": 1, "itemBuffInfo": [
      {"itemId": 3191, "type": 18, "powerId": 79, "remainTime": 60, "time": 60, "value": 30}]})");
  EXPECT_EQ(markedLines(), "12345") << "a festival is everywhere";

  receive(ItemBuffProxy::BUFFS_CHANGED, R"({"rs": 0, "allRefresh": 1, "itemBuffInfo": []})");
  changeAttributes({{Power::POWER_tael_Yield, 25}, {Power::POWER_boom, 1}});
  EXPECT_EQ(markedLines(), "12345");
  EXPECT_EQ(textOf(widget("lines/item1/yieldTxt")), "12.5") << "a ruined city yields half";
}

// ---- the parade ground

TEST_F(CityScreenTest, eachHighGradeKindHasItsPost) {
  constexpr int swordsmenOfGrade6 = 106, cavalryOfGrade7 = 207, swordsmenOfGrade5 = 105;
  for (auto [kind, count] : {std::pair{swordsmenOfGrade6, 12345}, {cavalryOfGrade7, 3}, {swordsmenOfGrade5, 9}})
    world_.player.add({GamePowerConfig::Soldier, kind, count});
  open({Modules::BigStationModule});
  auto countAt = [this](int post) {
    Node& info = widgetOf(Modules::BigStationModule, BigStationPanel::NAME, "pos" + std::to_string(post) + "/infoImg");
    return info.isVisible() ? textOf(info.find("count")) : "";
  };

  EXPECT_EQ(countAt(1), "12345");
  EXPECT_EQ(countAt(6), "3");
  EXPECT_EQ(countAt(2) + countAt(5) + countAt(16), "");

  receive(THINGS_DELIVERED, R"({"soldierList": [{"typeid": 106, "num": 0}]})");
  passTime(0.1);
  EXPECT_EQ(countAt(1), "");
}

}  // namespace
