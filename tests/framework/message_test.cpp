#include "framework/message.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/until_restart.h"
#include "support/folders.h"

namespace {

struct Part {
  int id = 0;
  std::optional<int64_t> num;
  FIELDS(id, num)
  bool operator==(const Part&) const = default;
};
enum class Mood : uint8_t { CALM, ANGRY };
struct Whole {
  int typeid_ = 0;
  bool isOpen = false;
  double rate = 0;
  std::string name;
  Id playerId, legionId;
  Mood mood = Mood::CALM;
  Part first;
  std::optional<Part> second;
  std::vector<Part> parts;
  std::vector<int> levels;
  std::vector<std::string> words;
  FIELDS(typeid_, isOpen, rate, name, playerId, legionId, mood, first, second, parts, levels, words)
  bool operator==(const Whole&) const = default;
};
struct Result {
  int rs = 0;
  FIELDS(rs)
};

class MessageTest : public testing::Test {
 protected:
  void SetUp() override { useSchemas(own_); }
  void TearDown() override {
    resetServices();
    EXPECT_THAT(takeFaults(), testing::IsEmpty());
  }
  void useSchemas(const std::string& folder) {
    resetServices();
    Files::searchFirst(folder);
  }
  const std::string own_ = inBuild("tests/schemas/own");
  const std::string other_ = inBuild("tests/schemas/other");
  const std::string type_ = "M7.M70001.S2C";
  const Whole whole_{-5,          true,        0.25,   "曹操", {0x1122334455667788},
                     {~0ull - 1}, Mood::ANGRY, {1, 2}, {},     {{3, {}}, {-4, 1ll << 40}},
                     {5, -6, 0},  {"", "甲"}};
};

TEST_F(MessageTest, carriesEveryKindOfMember) {
  Message sent = Message::of(type_, whole_);
  Message received(type_, sent.bytes());
  ASSERT_TRUE(received);
  EXPECT_EQ(received.as<Whole>(), whole_);
}

TEST_F(MessageTest, worksWithAnotherServersNumbersAndTypes) {
  useSchemas(other_);
  Whole whole = whole_;
  whole.parts[0].num = 7;
  EXPECT_EQ(Message(type_, Message::of(type_, whole).bytes()).as<Whole>(), whole);
}

TEST_F(MessageTest, tellsWhatWasReceived) {
  Message m = Message::of(type_, Result{-3});
  EXPECT_EQ(m.num("rs"), -3);
  EXPECT_EQ(m.num("typeid"), std::nullopt);
  EXPECT_EQ(m.num("rc"), std::nullopt);
  EXPECT_EQ(m.num("name"), std::nullopt);
  EXPECT_EQ(m.as<Whole>(), Whole());
  EXPECT_FALSE(Message().num("rs"));
}

TEST_F(MessageTest, readsWhatIsLeftOutAsTheSchemaDeclares) {
  struct Declared {
    int rank = 0;
    double share = 0;
    std::string title;
    bool isFree = false;
    FIELDS(rank, share, title, isFree)
  };
  auto none = Message(type_, "").as<Declared>();
  EXPECT_EQ(std::tie(none.rank, none.share, none.title, none.isFree), std::tuple(-3, 0.5, "士卒", true));
  auto given = Message(type_, Message::of(type_, Declared{}).bytes()).as<Declared>();
  EXPECT_EQ(std::tie(given.rank, given.share, given.title, given.isFree), std::tuple(0, 0.0, "", false));
  struct Asked {
    std::optional<int> rank;
    FIELDS(rank)
  };
  EXPECT_FALSE(Message(type_, "").as<Asked>().rank);
}

TEST_F(MessageTest, readsPackedListsAndSkipsTheUnknown) {
  // levels packed: 1, -1; then field 99 as text, field 98 as a group, typeid as text instead of a number
  std::string bytes = "\x5A\x02\x02\x01\x9A\x06\x01x\x93\x06\x08\x01\x94\x06\x0A\x01y";
  Message m(type_, bytes);
  ASSERT_TRUE(m);
  EXPECT_EQ(m.as<Whole>().levels, (std::vector<int>{1, -1}));
  EXPECT_EQ(m.as<Whole>().typeid_, 0);
}

// Servers may send the elements of a list with other fields between them, and a field twice: the last one counts.
TEST_F(MessageTest, readsFieldsInAnyOrder) {
  Whole first = whole_, later = whole_;
  later.typeid_ = 7;
  later.second = Part{8, 9};
  later.parts = {{10, 11}};
  Whole both = later;
  both.parts = {first.parts[0], first.parts[1], later.parts[0]};
  both.levels.insert(both.levels.end(), first.levels.begin(), first.levels.end());
  both.words.insert(both.words.end(), first.words.begin(), first.words.end());
  const Message joined(type_, Message::of(type_, first).bytes() + Message::of(type_, later).bytes());
  EXPECT_EQ(joined.as<Whole>(), both);
  EXPECT_EQ(joined.num("typeid"), 7);
}

TEST_F(MessageTest, refusesDamagedBytesAtEveryCut) {
  std::string bytes = Message::of(type_, whole_).bytes();
  int sound = 0;
  for (size_t i = 0; i < bytes.size(); ++i) {
    sound += bool(Message(type_, bytes.substr(0, i)));
    std::string bent = bytes;
    bent[i] = char(bent[i] ^ 0x41);
    Message(type_, bent).as<Whole>();  // whatever it reads, within its memory
  }
  EXPECT_EQ(sound, 15);                                              // only between two fields
  EXPECT_FALSE(Message(type_, std::string("\x42\x7F\x08\x01", 4)));  // says that it is longer than the message
  EXPECT_FALSE(Message("M7.M70009.S2C", ""));
  EXPECT_FALSE(Message("M8.M80001.S2C", ""));
}

// Elements of two bytes each, which are packed to next to nothing on their way, would open to a gigabyte.
TEST_F(MessageTest, refusesListsWithoutEnd) {
  Whole whole;
  whole.parts.resize(40'000);
  EXPECT_TRUE(Message(type_, Message::of(type_, whole).bytes()));
  whole.parts.resize(60'000);
  EXPECT_FALSE(Message(type_, Message::of(type_, whole).bytes()));
  whole.parts.clear();
  whole.levels.resize(60'000);
  EXPECT_FALSE(Message(type_, Message::of(type_, whole).bytes()));
}

TEST_F(MessageTest, aNameIsOneLine) {
  Whole whole;
  whole.name = "曹\n操";
  EXPECT_EQ(Message::of(type_, whole).as<Whole>().name, "曹 操");
}

TEST_F(MessageTest, whatNobodyReadsIsCutOff) {
  Whole whole;
  whole.name = "a";
  for (int i = 0; i < 20'000; ++i) whole.name += "曹";
  const std::string name = Message::of(type_, whole).as<Whole>().name;
  EXPECT_LT(name.capacity(), 31'000u);
  EXPECT_GT(name.size(), 29'000u);
  EXPECT_TRUE(name.ends_with("曹"));
}

TEST_F(MessageTest, reportsWhatTheSchemaLacks) {
  struct Wrong {
    int typeid_ = 0, missing = 0;
    std::vector<int> rate;
    FIELDS(typeid_, missing, rate)
  };
  EXPECT_EQ(Message::of(type_, Wrong{4, 5, {6}}).num("typeid"), 4);
  EXPECT_THAT(takeFaults(), testing::ElementsAre("no field missing in M7.M70001.S2C",
                                                 "field rate of M7.M70001.S2C is of another kind"));
  EXPECT_FALSE(Message::of("M7.M70002.C2S", Result{}));
  EXPECT_EQ(takeFaults().size(), 1u);
}

TEST_F(MessageTest, survivesADamagedDescriptorFile) {
  std::string folder = testing::TempDir() + "damaged_schemas";
  auto bring = [&](const std::string& file) {
    std::filesystem::copy_file(own_ + file, folder + file, std::filesystem::copy_options::overwrite_existing);
    useSchemas(folder);
  };
  std::filesystem::create_directories(folder + "/proto");
  std::ofstream(folder + "/proto/M7.pb") << "not a descriptor";
  useSchemas(folder);
  EXPECT_FALSE(Message(type_, ""));
  bring("/proto/M7.pb");
  EXPECT_FALSE(Message(type_, ""));  // M7 builds on Common
  bring("/proto/Common.pb");
  EXPECT_TRUE(Message(type_, ""));
  std::filesystem::remove_all(folder);
}

}  // namespace
