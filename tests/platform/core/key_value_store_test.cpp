#include "platform/core/key_value_store.h"

#include <gmock/gmock.h>

#include "platform/core/scheduler.h"
#include "support/data_folder.h"

namespace {

using testing::ElementsAre;

struct KeyValueStoreTest : testing::Test {
  static KeyValueStore& settings() { return KeyValueStore::settings(); }
  static std::vector<std::string> textsOf(const std::vector<std::string>& keys) {
    std::vector<std::string> texts;
    for (const std::string& key : keys) texts.push_back(settings().getText(key));
    return texts;
  }

  std::string fileContent() { return Files::readFile(file); }
  // The next client finds just this on the disk.
  void restartWithFile(const std::string& content) {
    data.restartClient();
    Files::writeFile(file, content);
  }

  DataFolder data;
  const std::string file = data / "settings.store";
};

TEST_F(KeyValueStoreTest, keepsTextsAndNumbersOverARestart) {
  const std::string odd = "two\nlines\tand \\n\\ 三国\r";
  settings().setText("odd\tkey\n", odd);
  settings().setInteger("small", INT64_MIN);
  settings().setText("word", "12x");
  settings().setText("gone", "gone");
  settings().remove("gone");
  settings().flush();

  restartWithFile(fileContent());

  constexpr int64_t otherwise = -100;
  EXPECT_EQ(settings().getText("odd\tkey\n"), odd);
  EXPECT_EQ(settings().getInteger("small"), INT64_MIN);
  EXPECT_EQ(settings().getInteger("word", otherwise), otherwise);
  EXPECT_EQ(settings().getInteger("gone", otherwise), otherwise);
  EXPECT_EQ(settings().getText("gone"), "");
}

TEST_F(KeyValueStoreTest, isWrittenOnceAFrameAndWhenTheRunEnds) {
  settings().setText("a", "1");
  settings().setText("b", "2");
  EXPECT_EQ(fileContent(), "");
  Scheduler::callDue(0.02);
  EXPECT_EQ(fileContent(), "a\t1\nb\t2\n");

  settings().setText("a", "3");
  resetServices();
  EXPECT_EQ(fileContent(), "a\t3\nb\t2\n");
}

TEST_F(KeyValueStoreTest, twoWindowsKeepWhatEitherHasSet) {
  settings().setText("a", "1");
  settings().setText("b", "1");
  settings().setText("d", "1");
  settings().flush();

  Files::writeFile(file, "a\t2\nb\t2\nc\t2\n");  // by the other window, which has removed d
  settings().setText("a", "3");
  settings().flush();

  EXPECT_EQ(fileContent(), "a\t3\nb\t2\nc\t2\n");
  EXPECT_THAT(textsOf({"b", "d"}), ElementsAre("1", "1")) << "no setting changes while the player uses this window";
}

TEST_F(KeyValueStoreTest, aDamagedFileOpensWithWhatCanBeRead) {
  const std::string damaged = "a\t1\n\x01\x02 no setting\nb\t2\nc\tcut o";
  restartWithFile(damaged);

  EXPECT_THAT(textsOf({"a", "b", "c"}), ElementsAre("1", "2", ""));
  EXPECT_EQ(Files::readFile(file + ".damaged"), damaged);

  Scheduler::callDue(0.02);
  EXPECT_EQ(fileContent(), "a\t1\nb\t2\n");
}

TEST_F(KeyValueStoreTest, aStoreThatIsTooLargeLosesItsLargestValues) {
  settings().setText("large", std::string(3 << 20, 'a'));
  settings().setText("lines", std::string(5 << 19, '\n'));  // each takes two bytes in the file
  settings().setText("small", "1");
  settings().flush();
  restartWithFile(fileContent());
  EXPECT_EQ(settings().getText("small"), "1");
  EXPECT_EQ(settings().getText("large").size() + settings().getText("lines").size(), 0);

  const std::string fromEarlierClient = "large\t" + std::string(9 << 20, 'a') + "\nsmall\t2\n";
  restartWithFile(fromEarlierClient);
  EXPECT_EQ(settings().getText("small"), "2");
}

TEST_F(KeyValueStoreTest, whatCouldNotBeWrittenIsTriedAgain) {
  Files::createFolder(file);  // a folder stands in the way of the file
  settings().setText("a", "1");
  Scheduler::callDue(0.02);
  EXPECT_EQ(settings().getText("a"), "1");

  Files::remove(file);
  for (int second = 0; second < 11; ++second) Scheduler::callDue(1);  // the store tries again after ten seconds
  EXPECT_EQ(fileContent(), "a\t1\n");
}

}  // namespace
