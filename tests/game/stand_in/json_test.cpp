// The values that all rules of the stand-in server are written with.
#include "server/json.h"

#include <gtest/gtest.h>

TEST(JsonTest, isWrittenAsItWasRead) {
  for (const char* text :
       {R"({"a":[1,-2.5,"三\n\"国\""],"b":{"c":null,"d":true}})", "[]", "{}", R"("")", "null", "-9223372036854775808"})
    EXPECT_EQ(Json::parse(text).dump(), text);

  EXPECT_EQ(Json::parse(" {\"b\": 1, // told first\n \"a\": 2} "), (Json{{"a", 2}, {"b", 1}}));

  for (const char* broken : {"", "{", "[1,]", "{\"a\" 1}", "1 2", "\"\xff\""})
    EXPECT_THROW(Json::parse(broken), std::invalid_argument) << broken;
  EXPECT_EQ(Json("a\xff").dump(), "\"a\uFFFD\"");
}

TEST(JsonTest, aNumberIsReadAsTheTypeThatIsNeeded) {
  const Json request =
      Json::parse(R"({"id": "8589934592", "num": 1e300, "less": -7, "is": true, "much": "99999999999999999999"})");
  const int id = request["id"];
  const unsigned less = request["less"];
  const int64_t wholeId = request["id"];
  const int64_t num = request["num"];
  const int64_t much = request["much"];

  EXPECT_EQ(id, std::numeric_limits<int>::max());
  EXPECT_EQ(less, 0u);
  EXPECT_EQ(wholeId, 8589934592);
  EXPECT_EQ(num, std::numeric_limits<int64_t>::max());
  EXPECT_EQ(much, std::numeric_limits<int64_t>::max());
  EXPECT_TRUE(bool(request["is"]));
  EXPECT_EQ(request["less"].get<std::string>(), "-7");
}

TEST(JsonTest, readingWhatIsntThereThrows) {
  Json record = {{"list", {1, 2}}, {"name", "关羽"}};
  const Json& constant = record;  // reading a field of one that can change would add it

  EXPECT_THROW(constant["none"], std::logic_error);
  EXPECT_THROW(record["list"][2], std::logic_error);
  EXPECT_THROW(record["name"]["first"] = 1, std::logic_error);
  EXPECT_THROW(record["name"].push_back(1), std::logic_error);
  EXPECT_THROW(record["list"].get<int>(), std::logic_error);
  EXPECT_EQ(record.value("none", 5), 5);
}

TEST(JsonTest, aFieldStaysWhereItIsWhenOthersComeAndGo) {
  Json record = {{"m", 1}};
  Json& field = record["m"];
  for (char name = 'a'; name <= 'z'; ++name) record[std::string(1, name)] = name == 'm' ? 2 : 0;
  record.erase("a");

  field = 3;
  EXPECT_EQ(record["m"], 3);
  EXPECT_EQ(record.size(), 25u);

  const Json copy = record;
  field = 4;
  EXPECT_EQ(copy["m"], 3);
}
