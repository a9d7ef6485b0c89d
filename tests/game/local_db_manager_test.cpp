// What the device stores: settings, messages for the developers' tools, and which packages are installed.
#include "game/local_db_manager.h"

#include <gtest/gtest.h>

#include "game/game_config.h"
#include "game/proxy/player/item_proxy.h"
#include "game/subcontract.h"
#include "platform/core/key_value_store.h"
#include "support/data_folder.h"

namespace {

struct LocalStore : testing::Test {
  DataFolder folder;
};

TEST_F(LocalStore, valuesBelongToOneRoleOrToAll) {
  RunState& run = GameConfig::run();
  run.serverId = 12;
  run.actorid = {123456};
  LocalDBManager::setValueForKey("firstLogin", "true");
  LocalDBManager::setValueForKey("lastLoginServer", 12, LocalDBManager::GLOBAL);
  EXPECT_EQ(KeyValueStore::settings().getText("L120_123456firstLogin"), "true");
  EXPECT_EQ(LocalDBManager::getValueForKey("firstLogin"), "true");

  run.actorid = {123457};
  EXPECT_FALSE(LocalDBManager::getValueForKey("firstLogin"));
  EXPECT_FALSE(LocalDBManager::getValueForKey("lastLoginServer"));
  EXPECT_EQ(LocalDBManager::getValueForKey("lastLoginServer", LocalDBManager::GLOBAL), "12");

  LocalDBManager::setValueForKey("lastLoginServer", "", LocalDBManager::GLOBAL);
  EXPECT_FALSE(LocalDBManager::getValueForKey("lastLoginServer", LocalDBManager::GLOBAL));
}

// Earlier clients kept settings where other apps write.
TEST_F(LocalStore, takesOverThoseOldSettingsThatCannotHarm) {
  const std::string shared = folder / "sdcard/";
  const std::string oldFile = shared + "settings.store";
  Files::setPublicPath(shared);
  auto restartWithOldSettings = [&](const std::string& settings) {
    folder.restartClient();
    Files::setPublicPath(shared);
    Files::writeFile(oldFile, settings);
    LocalDBManager::moveOutOfPublicPath();
    EXPECT_FALSE(Files::exists(oldFile));
  };
  auto isKnown = [](const char* key, LocalDBManager::Scope scope = LocalDBManager::GLOBAL) {
    return LocalDBManager::getValueForKey(key, scope).has_value();
  };

  restartWithOldSettings(
      "LkeySoundEffect\t0\n"
      "LlastLoginServer\t12\n"
      "LlastLoginAccount\tplayer\n"
      "LisAutoLogin\t1\n"
      "LPayTwoConfirm\t0\n"
      "L00_0guide104\ttrue\n"
      "L00_0guideSnapshot\t104-2\n"
      "L30_7guideSnapshot\t101-2\n"
      "L00_0creatingRole\ttrue\n");
  EXPECT_TRUE(isKnown("keySoundEffect"));
  EXPECT_TRUE(isKnown("lastLoginServer"));
  EXPECT_TRUE(isKnown("guide104", LocalDBManager::ROLE));
  EXPECT_TRUE(isKnown("guideSnapshot", LocalDBManager::ROLE)) << "the player is in the middle of this guide";
  EXPECT_EQ(KeyValueStore::settings().getText("L30_7guideSnapshot"), "") << "guide 101 would lead veterans, too";
  for (const char* harmful : {"lastLoginAccount", "isAutoLogin", "PayTwoConfirm"})
    EXPECT_FALSE(isKnown(harmful)) << harmful;
  EXPECT_FALSE(isKnown("creatingRole", LocalDBManager::ROLE));

  restartWithOldSettings("LBackGroundMusic\t0\n");
  EXPECT_FALSE(isKnown("BackGroundMusic")) << "old settings are taken over once";
  EXPECT_TRUE(isKnown("keySoundEffect"));
}

TEST_F(LocalStore, keepsMessagesInFiles) {
  const std::string type = Schemas::typeName(ItemProxy::USE_ITEM, Way::S2C);
  const std::string file = folder / "proto.tmp";

  EXPECT_FALSE(LocalDBManager::readProtobuf(file, type));
  EXPECT_TRUE(LocalDBManager::writeProtobuf(file, Message::of(type, ResultAnswer{-3})));
  EXPECT_EQ(LocalDBManager::readProtobuf(file, type).as<ResultAnswer>().rs, -3);
}

TEST_F(LocalStore, packagesOfThisBuildAndOfPreviewsAreKeptApart) {
  Subcontract::Package* heroes = Subcontract::packageOf("HeroPokedexModule");
  ASSERT_TRUE(heroes);
  EXPECT_EQ(heroes->moduleName, "HeroModule");
  EXPECT_FALSE(Subcontract::packageOf("HeroModule"));

  Subcontract::setVersion("HeroModule", 7);
  Subcontract::setVersion("HeroPokedexModule", 8);  // this screen was announced on its own
  heroes->finish = true;
  constexpr std::string_view previews = "pre";  // what their keys begin with
  Subcontract::removeAllSubcontract(previews);
  EXPECT_EQ(Subcontract::getVersion("HeroModule"), 7);

  GameConfig::run().isPre = true;
  constexpr int removed = -1000;
  EXPECT_EQ(Subcontract::getVersion("HeroModule"), removed);
  EXPECT_EQ(Subcontract::getLocalKey("HeroModule", ""), Subcontract::getLocalKey("HeroModule").substr(previews.size()));

  GameConfig::run().isPre = false;
  Subcontract::removeAllSubcontract();
  EXPECT_LT(Subcontract::getVersion("HeroModule"), 0);
  EXPECT_LT(Subcontract::getVersion("HeroPokedexModule"), 0);
  EXPECT_FALSE(heroes->finish);
}

}  // namespace
