#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <fstream>

#include "game/filter_word_manager.h"
#include "platform/core/files.h"
#include "platform/core/per_run.h"

namespace {

namespace fs = std::filesystem;

struct FilterWords : testing::Test {
  FilterWords() {
    fs::create_directories(folder / "excelConfig");
    Files::searchFirst(folder.string());
  }
  ~FilterWords() override {
    fs::remove_all(folder);
    endRun();
  }
  void ban(const std::string& rows) {
    std::ofstream(folder / "excelConfig/FilterwordConfig.json")
        << "{\"columns\": {\"ID\": \"text\", \"words\": \"[text]\"}, \"rows\": [\n"
        << rows << "\n]}";
  }
  fs::path folder = fs::path(testing::TempDir()) / "filter_words";
};

TEST_F(FilterWords, becomeStars) {
  ban("[\"坏\", [\"坏\", \"坏人\"]],\n[\"人\", [\"人参果\"]],\n[\"b\", [\"bad\", \"b&d\"]]");
  const std::pair<const char*, const char*> cases[] = {
      {"", ""},
      {"Hello, 10:30 (#1) = 5%?!", "Hello, 10:30 (#1) = 5%?!"},
      {"好人、“好心”！", "好人、“好心”！"},
      {"坏人和坏人", "**和**"},  // the longest word of a character
      {"a_b$[^]\n", "a**b**********"},
      {"b&d", "**"},
      {"&b&d", "**b**d"},  // the first character to come is replaced everywhere
      {"坏人参果", "**参果"},
      {"人参果坏人参果", "******"},
      {"bad\xE5\x9D", "**\xE5\x9D"},  // an unfinished character
  };
  for (auto [text, clean] : cases) EXPECT_EQ(FilterWordManager::wordFilter(text), clean) << text;
}

TEST_F(FilterWords, thousandsOfThemTakeNoTime) {
  std::string rows, text;
  for (int first = 0; first < 200; ++first) {
    std::string character = {char(0xE4), char(0xB8 + first / 64), char(0x80 + first % 64)}, words;
    for (int i = 0; i < 40; ++i) words += (i ? ", \"" : "\"") + character + std::to_string(1000 + i) + '"';
    rows += (first ? ",\n[\"" : "[\"") + character + "\", [" + words + "]]";
    text += character + "1039" + character;
  }
  ban(rows);
  FilterWordManager::wordFilter("");
  for (int i = 0; i < 5; ++i) text += text;  // 6,400 banned words in 25,600 characters
  auto start = std::chrono::steady_clock::now();
  std::string clean = FilterWordManager::wordFilter(text);
  EXPECT_EQ(clean.find("1039"), clean.npos);
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(500));
}

}  // namespace
