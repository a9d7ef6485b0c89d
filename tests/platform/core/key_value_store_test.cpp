#include "platform/core/key_value_store.h"

#include <gtest/gtest.h>

#include "platform/core/scheduler.h"
#include "support/data_folder.h"

namespace {

struct KeyValueStoreTest : testing::Test {
  // Starts as after a crash: only what is on disk is left.
  void startAgain(const std::string& content) {
    resetServices();
    Files::setWritablePath(data / "");
    Files::writeFile(file, content);
  }
  std::string stored() { return Files::readFile(file); }

  DataFolder data;
  const std::string file = data / "settings.store";
};

TEST_F(KeyValueStoreTest, keepsTextsAndNumbersOverAStart) {
  const std::string odd = "two\nlines\tand \\n\\ 三国\r";
  KeyValueStore::settings().setText("odd\tkey\n", odd);
  KeyValueStore::settings().setInteger("small", INT64_MIN);
  KeyValueStore::settings().setText("word", "12x");
  KeyValueStore::settings().setText("gone", "gone");
  KeyValueStore::settings().remove("gone");
  KeyValueStore::settings().flush();
  startAgain(stored());
  EXPECT_EQ(KeyValueStore::settings().getText("odd\tkey\n"), odd);
  EXPECT_EQ(KeyValueStore::settings().getInteger("small"), INT64_MIN);
  EXPECT_EQ(KeyValueStore::settings().getInteger("word", -100), -100);
  EXPECT_EQ(KeyValueStore::settings().getInteger("gone", -100), -100);
  EXPECT_EQ(KeyValueStore::settings().getText("gone"), "");
}

TEST_F(KeyValueStoreTest, isWrittenOnceAFrameAndWhenTheRunEnds) {
  KeyValueStore::settings().setText("a", "1");
  KeyValueStore::settings().setText("b", "2");
  EXPECT_EQ(stored(), "");
  Scheduler::callDue(0.02);
  EXPECT_EQ(stored(), "a\t1\nb\t2\n");
  KeyValueStore::settings().setText("a", "3");
  resetServices();
  EXPECT_EQ(stored(), "a\t3\nb\t2\n");
}

TEST_F(KeyValueStoreTest, twoWindowsKeepWhatEitherHasSet) {
  KeyValueStore::settings().setText("a", "1");
  KeyValueStore::settings().setText("b", "1");
  KeyValueStore::settings().setText("d", "1");
  KeyValueStore::settings().flush();
  Files::writeFile(file, "a\t2\nb\t2\nc\t2\n");  // by the other window, which has removed d
  KeyValueStore::settings().setText("a", "3");
  KeyValueStore::settings().flush();
  EXPECT_EQ(stored(), "a\t3\nb\t2\nc\t2\n");
  EXPECT_EQ(KeyValueStore::settings().getText("b") + KeyValueStore::settings().getText("d"), "11")
      << "no setting changes in the player's hand";
}

TEST_F(KeyValueStoreTest, aDamagedFileOpensWithWhatCanBeRead) {
  const std::string damaged = "a\t1\n\x01\x02 no setting\nb\t2\nc\tcut o";
  startAgain(damaged);
  EXPECT_EQ(KeyValueStore::settings().getText("a") + KeyValueStore::settings().getText("b") +
                KeyValueStore::settings().getText("c"),
            "12");
  EXPECT_EQ(Files::readFile(file + ".damaged"), damaged);
  Scheduler::callDue(0.02);
  EXPECT_EQ(stored(), "a\t1\nb\t2\n");
}

TEST_F(KeyValueStoreTest, aStoreThatIsTooLargeLosesItsLargestValue) {
  KeyValueStore::settings().setText("large", std::string(3 << 20, 'a'));
  KeyValueStore::settings().setText("lines", std::string(5 << 19, '\n'));  // two bytes each
  KeyValueStore::settings().setText("small", "1");
  KeyValueStore::settings().flush();
  startAgain(stored());
  EXPECT_EQ(KeyValueStore::settings().getText("small"), "1");
  EXPECT_EQ(KeyValueStore::settings().getText("large").size() + KeyValueStore::settings().getText("lines").size(), 0);
  startAgain("large\t" + std::string(9 << 20, 'a') + "\nsmall\t2\n");  // of an earlier client
  EXPECT_EQ(KeyValueStore::settings().getText("small"), "2");
}

TEST_F(KeyValueStoreTest, whatCouldNotBeWrittenIsTriedAgain) {
  Files::createFolder(file);  // a folder stands in the way of the file
  KeyValueStore::settings().setText("a", "1");
  Scheduler::callDue(0.02);
  EXPECT_EQ(KeyValueStore::settings().getText("a"), "1");
  Files::remove(file);
  for (int second = 0; second < 11; ++second) Scheduler::callDue(1);
  EXPECT_EQ(stored(), "a\t1\n");
}

}  // namespace
