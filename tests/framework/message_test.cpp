#include "framework/message.h"

#include <gmock/gmock.h>

#include "platform/core/fault.h"
#include "support/data_folder.h"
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
  void SetUp() override { useSchemas(ownSchemas_); }
  void TearDown() override {
    resetServices();
    EXPECT_THAT(takeFaults(), testing::IsEmpty());
  }
  static void useSchemas(const std::string& folder) {
    resetServices();
    Files::searchFirst(folder);
  }

  const std::string ownSchemas_ = inBuild("tests/schemas/own");
  const std::string otherSchemas_ = inBuild("tests/schemas/other");
  const std::string type_ = "M7.M70001.S2C";
  const Whole whole_{.typeid_ = -5,
                     .isOpen = true,
                     .rate = 0.25,
                     .name = "曹操",
                     .playerId = {0x1122334455667788},
                     .legionId = {~0ull - 1},
                     .mood = Mood::ANGRY,
                     .first = {1, 2},
                     .second = {},
                     .parts = {{3, {}}, {-4, 1ll << 40}},
                     .levels = {5, -6, 0},
                     .words = {"", "甲"}};
};

TEST_F(MessageTest, carriesEveryKindOfMember) {
  const Message sent = Message::of(type_, whole_);
  const Message received(type_, sent.bytes());
  ASSERT_TRUE(received);
  EXPECT_EQ(received.as<Whole>(), whole_);
}

TEST_F(MessageTest, worksWithAnotherServersNumbersAndTypes) {
  useSchemas(otherSchemas_);
  Whole whole = whole_;
  whole.parts[0].num = 7;
  EXPECT_EQ(Message(type_, Message::of(type_, whole).bytes()).as<Whole>(), whole);
}

TEST_F(MessageTest, tellsWhichNumbersWereReceived) {
  const Message message = Message::of(type_, Result{-3});
  EXPECT_EQ(message.num("rs"), -3);
  EXPECT_EQ(message.num("typeid"), std::nullopt);
  EXPECT_EQ(message.num("rc"), std::nullopt) << "the schema has no such field";
  EXPECT_EQ(message.num("name"), std::nullopt) << "a text is no number";
  EXPECT_EQ(message.as<Whole>(), Whole());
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
  const auto leftOut = Message(type_, "").as<Declared>();
  EXPECT_EQ(std::tie(leftOut.rank, leftOut.share, leftOut.title, leftOut.isFree), std::tuple(-3, 0.5, "士卒", true));
  const auto sent = Message(type_, Message::of(type_, Declared{}).bytes()).as<Declared>();
  EXPECT_EQ(std::tie(sent.rank, sent.share, sent.title, sent.isFree), std::tuple(0, 0.0, "", false));

  struct Optional {
    std::optional<int> rank;
    FIELDS(rank)
  };
  EXPECT_FALSE(Message(type_, "").as<Optional>().rank);
}

TEST_F(MessageTest, readsPackedListsAndSkipsTheUnknown) {
  const std::string packedLevels = "\x5A\x02\x02\x01";          // 1, -1
  const std::string unknownText = "\x9A\x06\x01x";              // field 99
  const std::string unknownGroup = "\x93\x06\x08\x01\x94\x06";  // field 98
  const std::string typeidAsText = "\x0A\x01y";
  const Message message(type_, packedLevels + unknownText + unknownGroup + typeidAsText);

  ASSERT_TRUE(message);
  EXPECT_EQ(message.as<Whole>().levels, (std::vector<int>{1, -1}));
  EXPECT_EQ(message.as<Whole>().typeid_, 0);
}

// Servers may send the elements of a list with other fields between them, and a field twice: the last one counts.
TEST_F(MessageTest, readsFieldsInAnyOrder) {
  const Whole first = whole_;
  Whole later = whole_;
  later.typeid_ = 7;
  later.second = Part{8, 9};
  later.parts = {{10, 11}};

  const Message joined(type_, Message::of(type_, first).bytes() + Message::of(type_, later).bytes());

  Whole both = later;
  both.parts = {first.parts[0], first.parts[1], later.parts[0]};
  both.levels.insert(both.levels.end(), first.levels.begin(), first.levels.end());
  both.words.insert(both.words.end(), first.words.begin(), first.words.end());
  EXPECT_EQ(joined.as<Whole>(), both);
  EXPECT_EQ(joined.num("typeid"), 7);
}

TEST_F(MessageTest, refusesDamagedBytesAtEveryCut) {
  const std::string bytes = Message::of(type_, whole_).bytes();
  int readable = 0;
  for (size_t i = 0; i < bytes.size(); ++i) {
    const Message cut(type_, bytes.substr(0, i));
    readable += bool(cut);

    std::string altered = bytes;
    altered[i] = char(altered[i] ^ 0x41);
    Message(type_, altered).as<Whole>();  // may read anything, but stays within its memory
  }
  EXPECT_EQ(readable, 15) << "only a cut between two fields leaves a message";

  const std::string longerThanTheMessage("\x42\x7F\x08\x01", 4);  // a field that names its length
  EXPECT_FALSE(Message(type_, longerThanTheMessage));
  EXPECT_FALSE(Message("M7.M70009.S2C", "")) << "there is no such command";
  EXPECT_FALSE(Message("M8.M80001.S2C", "")) << "there is no such module";
}

// A server could pack a list of elements that take two bytes each to next to nothing, and the client would unpack a
// gigabyte.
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

TEST_F(MessageTest, anEndlessTextIsCutOff) {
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
  const DataFolder folder;
  auto repair = [&](const std::string& file) {
    Files::writeFile(folder / file, Files::readFile(ownSchemas_ + "/" + file));
    useSchemas(folder / "");
  };
  Files::writeFile(folder / "proto/M7.pb", "not a descriptor");
  useSchemas(folder / "");
  EXPECT_FALSE(Message(type_, ""));

  repair("proto/M7.pb");
  EXPECT_FALSE(Message(type_, "")) << "M7 builds on Common";
  repair("proto/Common.pb");
  EXPECT_TRUE(Message(type_, ""));
}

}  // namespace
