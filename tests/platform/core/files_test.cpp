#include "platform/core/files.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <fstream>

#include "support/data_folder.h"
#include "support/full_disk.h"

namespace {

struct FilesTest : testing::Test {
  DataFolder data;
};

TEST_F(FilesTest, theFirstFolderThatHoldsANameWins) {
  Files::writeFile(data / "old/ui/a.txt", "old");
  Files::writeFile(data / "late/ui/a.txt", "late");
  Files::writeFile(data / "late/b.txt", "b");
  Files::searchFirst(data / "late");
  Files::searchFirst(data / "old");
  EXPECT_EQ(Files::read("ui/a.txt"), "old");
  EXPECT_EQ(Files::read("b.txt"), "b");
  EXPECT_NE(Files::find("settings.txt"), "") << "the client's own folder is searched from the start";

  Files::createFolder(data / "patch");
  Files::searchFirst(data / "patch");
  EXPECT_EQ(Files::read("ui/a.txt"), "old");
  Files::writeFile(data / "patch/ui/a.txt", "patched");
  EXPECT_EQ(Files::read("ui/a.txt"), "patched");

  Files::remove(data / "patch/ui");
  EXPECT_EQ(Files::read("ui/a.txt"), "old");

  EXPECT_EQ(Files::find(data / "old/ui/a.txt"), data / "old/ui/a.txt") << "a full path finds itself";
}

TEST_F(FilesTest, noNameLeadsOutOfItsFolder) {
  Files::writeFile(data / "secret.txt", "secret");
  Files::createFolder(data / "res/ui");
  Files::searchFirst(data / "res");
  for (const char* name : {"../secret.txt", "ui/../../secret.txt", "", "ui", ".."}) EXPECT_EQ(Files::find(name), "");
}

TEST_F(FilesTest, removesOnlyWhatTheClientWrote) {
  Files::writeFile(data / "other/kept.txt", "kept");
  Files::writeFile(data / "own/chat/a.mp3", "a");
  Files::setWritablePath(data / "own");
  EXPECT_EQ(Files::writablePath(), data / "own/");

  for (const char* path : {"other", "own/../other", "own", "own/", ""}) Files::remove(data / path);
  EXPECT_TRUE(Files::exists(data / "other/kept.txt"));
  EXPECT_TRUE(Files::exists(data / "own/chat"));

  Files::remove(data / "own/chat/");
  Files::remove(data / "own/none");
  EXPECT_FALSE(Files::exists(data / "own/chat"));
}

TEST_F(FilesTest, aFullDiskLeavesTheOldContent) {
  ASSERT_TRUE(Files::writeFile(data / "a", "old"));
  {
    const FullDisk full(10);
    EXPECT_FALSE(Files::writeFile(data / "a", "a longer text than there is room for"));
  }
  EXPECT_EQ(Files::readFile(data / "a"), "old");
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(data / ""), {}), 1) << "nothing half-written stays";
}

TEST_F(FilesTest, aByteOrderMarkIsNoPartOfATextsFirstLine) {
  Files::writeFile(data / "a", "\xEF\xBB\xBF# title");
  EXPECT_EQ(Files::readFile(data / "a"), "# title");
}

TEST_F(FilesTest, whatCannotBeReadIsEmpty) {
  std::ofstream(data / "huge").seekp(1 << 30).put('x');  // a gigabyte that takes no room on the disk
  for (const char* name : {"huge", "none", ""}) EXPECT_EQ(Files::readFile(data / name), "");
}

}  // namespace
