// Marked places of the world map, which the server keeps as one note.
#include "game/proxy/city/city_test.h"
#include "game/proxy/social/friend_proxy.h"
#include "game/proxy/start/system_proxy.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class MarksTest : public CityTest {
 protected:
  // The marked places that bear all of these tags.
  std::vector<std::string> namesOfMarks(const std::vector<int>& tags = {}) const {
    std::vector<std::string> names;
    for (const WorldCollectionInfo& info : marks_.getWorldCollectBySelect(tags)) names.push_back(info.name);
    return names;
  }

  FriendProxy& marks_ = proxy<FriendProxy>();
};

TEST_F(MarksTest, marksAreFoundByTheirTagsAndKept) {
  logIn();
  marks_.updateWorldCollectionInfo(
      {.name = "Ye", .tileX = 120, .tileY = 45, .tags = {1, 3}, .power = 9, .playerId = Id{7}});
  marks_.updateWorldCollectionInfo(
      {.name = "Ye", .tileX = 120, .tileY = 45, .tags = {1}, .power = 9, .playerId = Id{7}});
  marks_.updateWorldCollectionInfo({.name = "Xu", .tileX = 120, .tileY = 45, .isPerson = 1, .tags = {1, 3}});
  EXPECT_THAT(namesOfMarks(), ElementsAre("Xu", "Ye")) << "one name at one place is one mark";
  EXPECT_THAT(namesOfMarks({1, 3}), ElementsAre("Xu"));
  EXPECT_THAT(namesOfMarks({2}), IsEmpty());

  marks_.synWorldCollectionInfo();
  passTime(0.2);
  EXPECT_EQ(ui_->messages.size(), 0U) << "the player is told only when he marks a place on the map";

  marks_.forgetAll();
  logIn();
  EXPECT_THAT(namesOfMarks(), ElementsAre("Xu", "Ye"));
  EXPECT_EQ(marks_.getWorldCollectionsByIsPerson(WorldCollectionInfo::CITY).front().playerId, Id{7});
}

TEST_F(MarksTest, aMarkRemovedWithoutALinkStaysRemoved) {
  logIn();
  marks_.saveWorldCollectionInfo({.name = "Ye"});
  passTime(0.2);

  server_.drop();
  passTime(0.2);
  marks_.delWorldCollectionInfo({.name = "Ye"});
  marks_.synWorldCollectionInfo();  // as when the screen of the marks closes

  logIn();
  EXPECT_THAT(namesOfMarks(), IsEmpty());
  passTime(0.2);
  marks_.forgetAll();
  logIn();
  EXPECT_THAT(namesOfMarks(), IsEmpty());
}

TEST_F(MarksTest, marksAreSavedAgainIfTheLinkBreaksOnTheWay) {
  logIn();
  marks_.saveWorldCollectionInfo({.name = "Ye"});
  server_.drop();
  passTime(0.2);

  logIn();
  EXPECT_THAT(namesOfMarks(), ElementsAre("Ye"));
  passTime(0.2);
  marks_.forgetAll();
  logIn();
  EXPECT_THAT(namesOfMarks(), ElementsAre("Ye"));
}

TEST_F(MarksTest, marksThatWereMadeOnAnotherDeviceStay) {
  logIn();
  marks_.saveWorldCollectionInfo({.name = "Xu"});
  marks_.saveWorldCollectionInfo({.name = "Ye"});
  passTime(0.2);
  const std::string command = std::to_string(SystemProxy::STORE_RECORD) + " ";
  std::string recordOfBoth;
  for (const std::string& line : server_.sent())
    if (line.starts_with(command)) recordOfBoth = line.substr(command.size());

  marks_.delWorldCollectionInfo({.name = "Xu"});
  marks_.synWorldCollectionInfo();
  passTime(0.2);
  server_.ask(SystemProxy::STORE_RECORD, recordOfBoth);  // the other device marks Xu

  server_.drop();
  passTime(0.2);
  marks_.delWorldCollectionInfo({.name = "Ye"});
  logIn();
  EXPECT_THAT(namesOfMarks(), ElementsAre("Xu"));
}

}  // namespace
