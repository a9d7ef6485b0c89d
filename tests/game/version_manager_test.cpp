#include "game/version_manager.h"

#include <gtest/gtest.h>

#include "support/data_folder.h"

namespace {

constexpr auto kRecord = R"(return {
  mainVersion = 3, ["subVersion"] = 15, versionName = '1.3.15', isbnName = "第一行\n第二行", isShowRank = false,
  packageMap = {["3-package-12-15"] = {url = "http://a/b.zip", filesize = 5000000000, fileNum = "42"},},
  moduleMap = {HeroModule = {version = 7, url = "http://a/hero.zip"}},
})";

class VersionManagerTest : public testing::Test {
 protected:
  void SetUp() override { resetServices(); }
};

TEST_F(VersionManagerTest, aRecordThatCameByHttpsNamesNoOtherAddresses) {
  std::string withOneSafeAddress = kRecord;
  withOneSafeAddress.insert(withOneSafeAddress.find("://a/hero"), "s");
  ASSERT_TRUE(VersionManager::loadServerVersion(withOneSafeAddress, "https://a/version.txt"));
  EXPECT_FALSE(VersionManager::getPackageInfo("package-12-15"));
  EXPECT_TRUE(VersionManager::getModuleVersionInfo("HeroModule"));

  ASSERT_TRUE(VersionManager::loadPreviewVersion(kRecord, "http://a/preversion.txt"));
  VersionManager::endPreview();
  EXPECT_FALSE(VersionManager::getPackageInfo("package-12-15"));
}

TEST_F(VersionManagerTest, showsEverythingBeforeAnyRecord) {
  EXPECT_EQ(VersionManager::getServerSrcVersion(), "1.0");
  EXPECT_TRUE(VersionManager::getVersionStr().ends_with("\n0.0.0.0"));
  EXPECT_FALSE(VersionManager::getPackageInfo("package-0-1"));

  VersionManager::setToReviewed();
  EXPECT_TRUE(VersionManager::isShowFloatIcon() && VersionManager::isShowRank() && VersionManager::isShowCDKey());
}

TEST_F(VersionManagerTest, readsTheRecord) {
  ASSERT_TRUE(VersionManager::loadServerVersion(kRecord));
  EXPECT_EQ(VersionManager::getServerSrcVersion(), "3.15");
  EXPECT_EQ(VersionManager::getISBNName(), "第一行  第二行");

  EXPECT_EQ(VersionManager::getPackageInfo("package-12-15")->filesize, 5e9);
  EXPECT_FALSE(VersionManager::getPackageInfo("package-11-15"));
  EXPECT_EQ(VersionManager::getModuleVersionInfo("HeroModule")->version, 7);
  EXPECT_FALSE(VersionManager::getModuleVersionInfo("BagModule"));

  EXPECT_TRUE(VersionManager::isShowCDKey());
  EXPECT_FALSE(VersionManager::isShowRank());
  VersionManager::setToReviewed();
  EXPECT_FALSE(VersionManager::isShowCDKey());
}

TEST_F(VersionManagerTest, aTextThatIsNoRecordReplacesNone) {
  ASSERT_TRUE(VersionManager::loadServerVersion(kRecord));
  for (auto text : {"", "<html>404</html>", "return os.execute('x')", "return 5", "return {mainVersion = f()}"})
    EXPECT_FALSE(VersionManager::loadServerVersion(text)) << text;
  EXPECT_EQ(VersionManager::getMainVersion(), 3);

  EXPECT_TRUE(VersionManager::loadServerVersion("{}")) << "an empty record is one, too";
  EXPECT_EQ(VersionManager::getMainVersion(), 1);
}

TEST_F(VersionManagerTest, checksThatAPackageIsComplete) {
  const DataFolder data;
  const std::string folder = data / "package";
  VersionManager::loadServerVersion(kRecord);
  EXPECT_FALSE(VersionManager::checkDownloadFile("package-12-15", folder));

  for (auto [fileCount, isComplete] : {std::pair{"42\r\n", true}, {"41", false}, {"", false}}) {
    Files::writeFile(folder + "/3-package-12-15.txt", fileCount);
    EXPECT_EQ(VersionManager::checkDownloadFile("package-12-15", folder), isComplete) << fileCount;
  }
}

}  // namespace
