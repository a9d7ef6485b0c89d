// The campaign's map: what the player has won is shown once, whenever he looks.
#include "game/effect_queue_manager.h"
#include "game/modules/war.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "modules/module_test.h"
#include "modules/war/campaign/dungeon_map_panel.h"
#include "platform/scene/screen.h"

namespace {

using enum DungeonProxy::Command;

class CampaignMapTest : public ModuleTest {
 protected:
  static constexpr int chapter = 101;
  enum Entrance { SLIDING, AT_ONCE };

  void openMap(Entrance entrance = SLIDING) {
    const DungeonTarget target{DungeonTarget::CHAPTER, chapter};
    state_.openModule(
        {.moduleName = Modules::DungeonModule, .extraMsg = {.data = target}, .isPerLoad = entrance == AT_ONCE});
  }
  // The server tells that this many stages are won, and the next one is open.
  static void receiveVictories(int won) {
    constexpr int firstStage = 1101;  // their numbers go up by two
    Json info{{"rs", 0}, {"dungeoId", chapter}, {"star", won * 3}, {"eventInfo", Json::array()}};
    for (int place = 0; place <= won; ++place)
      info["eventInfo"].push_back({{"id", firstStage + 2 * place}, {"star", place < won ? 3 : 0}});
    receive(GET_DUNGEON, info);
  }

  // The city of a stage. The first one has place 1.
  Node& city(int place) {
    BasicPanel* map = screen(Modules::DungeonModule).getPanel(DungeonMapPanel::NAME);
    return map->getPanelRoot().find("map/world/city" + std::to_string(place));
  }
  bool hasStars(int place) { return city(place).find("stars")->isVisible(); }
};

TEST_F(CampaignMapTest, starsAreAwardedToTheirEnd) {
  open({});
  receiveVictories(2);
  openMap(AT_ONCE);
  passTime(1);
  EXPECT_TRUE(hasStars(2));
  EXPECT_FALSE(hasStars(3));

  const EffectTurn levelUp = EffectQueueManager::addEffect(EffectQueueType::LEVEL_UP, handler([] {}));
  receiveVictories(3);
  EXPECT_TRUE(hasStars(3)) << "the stars don't wait for the level that the victory has brought";

  passTime(0.5);
  receiveVictories(3);  // the server repeats itself amid the award
  EXPECT_FALSE(city(4).isTouchEnabled());
  passTime(3);
  EXPECT_TRUE(city(4).isTouchEnabled());

  receiveVictories(3);
  EXPECT_TRUE(hasStars(3));
}

TEST_F(CampaignMapTest, theNextTownIsSeenWhole) {
  open({}, 1080, 2400);  // a tall screen shows less of the road
  for (int won : {0, 3, 5, 6, 7, 9, 11}) {
    receiveVictories(won);
    openMap();
    passTime(5);  // the stars that were won come first

    Node& plate = city(won + 1).find("plate");
    EXPECT_GE(plate.toWorld({0, 0}).x, 0) << won;
    EXPECT_LE(plate.toWorld({plate.width(), 0}).x, Screen::size().width) << won;

    state_.closeModule(Modules::DungeonModule);
    passTime(1);
  }
}

TEST_F(CampaignMapTest, theNextChapterIsOfferedOnTheMapAlone) {
  open({});
  receiveVictories(2);  // so that the map has nothing to ask for
  openMap();
  passTime(1);
  for (bool leavesMap : {true, false}) {
    const EffectTurn levelUp = EffectQueueManager::addEffect(EffectQueueType::LEVEL_UP, handler([] {}));
    receive(CHAPTER_FIRST_WON, R"({"rs": 0})");
    passTime(0.5);
    if (leavesMap) state_.closeModule(Modules::DungeonModule);
    passTime(1);

    levelUp.end();
    passTime(1);
    EXPECT_EQ(state_.isAnyBoxOpen(), !leavesMap);
    EXPECT_EQ(EffectQueueManager::isComplete(), leavesMap);

    if (leavesMap) state_.openModule(Modules::DungeonModule);
    passTime(1);
  }
}

}  // namespace
