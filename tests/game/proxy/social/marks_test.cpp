// Marked places of the world map, which the server keeps as one note.
#include "game/proxy/city/city_test.h"
#include "game/proxy/social/friend_proxy.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class MarksTest : public CityTest {
 protected:
  FriendProxy& marks_ = proxy<FriendProxy>();
  std::vector<std::string> names(const std::vector<int>& tags = {}) const {
    std::vector<std::string> all;
    for (const WorldCollectionInfo& info : marks_.getWorldCollectBySelect(tags)) all.push_back(info.name);
    return all;
  }
};

TEST_F(MarksTest, areFoundByTheirTagsAndKept) {
  logIn();
  marks_.updateWorldCollectionInfo(
      {.name = "Ye", .tileX = 120, .tileY = 45, .tags = {1, 3}, .power = 9, .playerId = Id{7}});
  marks_.updateWorldCollectionInfo(
      {.name = "Ye", .tileX = 120, .tileY = 45, .tags = {1}, .power = 9, .playerId = Id{7}});
  marks_.updateWorldCollectionInfo({.name = "Xu", .tileX = 120, .tileY = 45, .isPerson = 1, .tags = {1, 3}});
  EXPECT_THAT(names(), ElementsAre("Xu", "Ye")) << "one name at one place is one mark";
  EXPECT_THAT(names({1, 3}), ElementsAre("Xu"));
  EXPECT_THAT(names({2}), IsEmpty());
  marks_.synWorldCollectionInfo();
  passTime(0.2);
  EXPECT_EQ(ui_->messages.size(), 0U) << "only the map says that it has kept one";
  marks_.forgetAll();
  logIn();
  EXPECT_THAT(names(), ElementsAre("Xu", "Ye"));
  EXPECT_EQ(marks_.getWorldCollectionsByIsPerson(WorldCollectionInfo::CITY).front().playerId, Id{7});
}

TEST_F(MarksTest, outliveABrokenLink) {
  logIn();
  marks_.saveWorldCollectionInfo({.name = "Ye"});
  passTime(0.2);
  server_.drop();
  passTime(0.2);
  marks_.delWorldCollectionInfo({.name = "Ye"});
  marks_.synWorldCollectionInfo();  // the screen of the marks closes
  logIn();
  EXPECT_THAT(names(), IsEmpty());
  passTime(0.2);
  marks_.forgetAll();
  logIn();
  EXPECT_THAT(names(), IsEmpty());
}

TEST_F(MarksTest, areSavedAgainIfTheLinkBreaksOnTheWay) {
  logIn();
  marks_.saveWorldCollectionInfo({.name = "Ye"});
  server_.drop();
  passTime(0.2);
  logIn();
  EXPECT_THAT(names(), ElementsAre("Ye"));
  passTime(0.2);
  marks_.forgetAll();
  logIn();
  EXPECT_THAT(names(), ElementsAre("Ye"));
}

TEST_F(MarksTest, thatWereMadeOnAnotherDeviceStay) {
  logIn();
  marks_.saveWorldCollectionInfo({.name = "Xu"});
  marks_.saveWorldCollectionInfo({.name = "Ye"});
  passTime(0.2);
  const std::string saves = "30101 ";
  std::string both;
  for (const std::string& line : server_.sent())
    if (line.starts_with(saves)) both = line.substr(saves.size());
  marks_.delWorldCollectionInfo({.name = "Xu"});
  marks_.synWorldCollectionInfo();
  passTime(0.2);
  server_.ask(30101, both);  // the other device marks Xu
  server_.drop();
  passTime(0.2);
  marks_.delWorldCollectionInfo({.name = "Ye"});
  logIn();
  EXPECT_THAT(names(), ElementsAre("Xu"));
}

}  // namespace
