#include <gtest/gtest.h>

#include "game/filter_word_manager.h"
#include "support/data_folder.h"

namespace {

struct FilterWords : testing::Test {
  FilterWords() { Files::searchFirst(folder / ""); }
  // Rows of a first character and the banned words that begin with it.
  void banWords(const std::string& rows) {
    Files::writeFile(folder / "excelConfig/FilterwordConfig.json",
                     "{\"columns\": {\"ID\": \"text\", \"words\": \"[text]\"}, \"rows\": [\n" + rows + "\n]}");
  }

  DataFolder folder;
};

TEST_F(FilterWords, bannedWordsBecomeStars) {
  banWords(R"(["坏", ["坏", "坏人"]],
["人", ["人参果"]],
["b", ["bad", "b&d"]])");

  const std::pair<const char*, const char*> textsAndResults[] = {
      {"", ""},
      {"Hello, 10:30 (#1) = 5%?!", "Hello, 10:30 (#1) = 5%?!"},
      {"好人、“好心”！", "好人、“好心”！"},
      {"坏人和坏人", "**和**"},  // the longest word of a character
      {"a_b$[^]\n", "a**b**********"},
      {"b&d", "**"},
      {"&b&d", "**b**d"},  // "&" comes first in the text, so it is replaced before "b&d" is
      {"坏人参果", "**参果"},
      {"人参果坏人参果", "******"},
      {"bad\xE5\x9D", "**\xE5\x9D"},  // an unfinished character
  };
  for (auto [text, result] : textsAndResults) EXPECT_EQ(FilterWordManager::wordFilter(text), result) << text;
}

}  // namespace
