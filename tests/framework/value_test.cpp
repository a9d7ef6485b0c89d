// Values of data texts, and with them numbers and ids as texts.
#include "framework/value.h"

#include <gtest/gtest.h>

#include <climits>

#include "framework/number_text.h"

namespace {

TEST(NumberText, hasFourteenDigitsAtMost) {
  const std::pair<double, const char*> numbersAndTexts[] = {{12, "12"},
                                                            {-5000, "-5000"},
                                                            {4294967295.0, "4294967295"},
                                                            {99999999999999.0, "99999999999999"},
                                                            {123456789012345.0, "1.2345678901234e+14"},
                                                            {0.1 + 0.2, "0.3"},
                                                            {1.0 / 3, "0.33333333333333"},
                                                            {-0.5, "-0.5"},
                                                            {-0.0, "0"}};
  for (auto [number, text] : numbersAndTexts) EXPECT_EQ(numberText(number), text);
}

TEST(NumberText, readsWholeTextsOnly) {
  const std::pair<const char*, double> textsAndNumbers[] = {{"42", 42}, {" -3.5\r\n", -3.5}, {".5", .5},
                                                            {"5.", 5},  {"1e3", 1000},       {"0xff", 255}};
  for (auto [text, number] : textsAndNumbers) EXPECT_EQ(textNumber(text), number) << text;

  for (auto text : {"", " ", "-", "4 2", "42a", "0x", "inf", "nan", "--4", "1e999"})
    EXPECT_FALSE(textNumber(text)) << text;
}

struct Cost {
  int kind = 0;
  int64_t num = 0;
  std::string name = "-";
  FIELDS(kind, num, name)
  bool operator==(const Cost&) const = default;
};
struct Team {
  Id adviser;
  bool isOpen = false;
  std::optional<double> rate;
  std::vector<Cost> costs;
  Value place;
  FIELDS(adviser, isOpen, rate, costs, place)
  bool operator==(const Team&) const = default;
};

TEST(Value, readsStructsByNameAndByPosition) {
  EXPECT_EQ(jsonDecode("[[401,4072,\"a\"],[402,3]]").as<std::vector<Cost>>(),
            (std::vector<Cost>{{401, 4072, "a"}, {402, 3, "-"}}));
  EXPECT_EQ(unserialize("{num = 2, kind = '7', other = {}}").as<Cost>(), (Cost{7, 2, "-"}));
  EXPECT_EQ(jsonDecode("{\"kind\": 1e300, \"num\": -1e300, \"name\": 12}").as<Cost>(),
            (Cost{INT_MAX, INT64_MIN, "12"}));
}

TEST(Value, structsComeBackFromBothForms) {
  Team team{.adviser = {0x500000006},
            .isOpen = true,
            .rate = {},
            .costs = {{1, 2, "三\"\\\n\r"}, {-3, 40000000000, ""}},
            .place = Value::Map{{"x", 1}, {"7", 2}}};
  const Value value = Value::of(team);
  EXPECT_EQ(unserialize(serialize(value)).as<Team>(), team);
  EXPECT_EQ(jsonDecode(jsonEncode(value)).as<Team>(), team);
  EXPECT_EQ(unserialize(serialize(value)), value);

  team.rate = 0.25;
  EXPECT_EQ(jsonDecode(jsonEncode(Value::of(team))).as<Team>(), team);
}

TEST(Value, readsEveryLiteralForm) {
  const Value record =
      unserialize(R"( return { mainVersion = 3, ['sub'] = -0x10, list = {1, nil, "a\65\n\q", {}; }, [9] = false, )"
                  R"(text = 'say "hi"', })"
                  "\n");
  EXPECT_EQ(record["mainVersion"].num(), 3);
  EXPECT_EQ(record["sub"].num(), -16);
  EXPECT_EQ(record["list"], (Value::List{1, Value(), "aA\nq", Value::List{}}));
  EXPECT_TRUE(record["9"].is<bool>());
  EXPECT_EQ(record["text"].text(), "say \"hi\"");

  EXPECT_EQ(unserialize("{[2] = 'b', [1] = 'a'}"), (Value::List{"a", "b"}));
  EXPECT_EQ(unserialize("5").num(), 5);
  EXPECT_EQ(unserialize("{{'每小时', '12%'}}").as<std::vector<std::vector<std::string>>>()[0][1], "12%");
}

TEST(Value, refusesWhatIsNoData) {
  for (auto text : {"",       "nil",      "name",    "{a}",       "{f()}",    "f{}",   "{1 2}", "{1,,2}", "{,}",
                    "{1",     "{'a\nb'}", "{'a",     "{[nil]=1}", "{[{}]=1}", "{a=}",  "{a=b}", "{--1}",  "{} x",
                    "return", "{true=1}", "'\\999'", "'a\\",      "{[1]}",    "{1+1}", "[[a]]"})
    EXPECT_FALSE(unserialize(text)) << text;

  for (auto text : {"", "{", "[1,]", "{\"a\":}", "nul", "\"\xff\""}) EXPECT_FALSE(jsonDecode(text)) << text;
}

TEST(Value, keepsDepthAndSizeInBounds) {
  auto nested = [](int depth, const char* open, const char* close) {
    std::string text;
    for (int i = 0; i < depth; ++i) text += open;
    for (int i = 0; i < depth; ++i) text += close;
    return text;
  };
  EXPECT_TRUE(unserialize(nested(50, "{", "}")));
  EXPECT_TRUE(jsonDecode(nested(50, "[", "]")));

  EXPECT_FALSE(unserialize(nested(500000, "{", "}")));
  EXPECT_FALSE(unserialize(nested(300000, "{[", "]=1}")));
  EXPECT_FALSE(jsonDecode(nested(500000, "[", "]")));

  const std::string endless(2 << 20, 'x');
  EXPECT_FALSE(unserialize("'" + endless + "'"));
  EXPECT_FALSE(jsonDecode("\"" + endless + "\""));
}

TEST(Value, bytesTravelAsHexText) {
  EXPECT_EQ(bin2hex("\x0A\xFF"), "0A FF ");
  EXPECT_EQ(hex2bin("0A FF "), "\x0A\xFF");
  EXPECT_EQ(hex2bin("0AFf"), "\x0A\xFF");
  EXPECT_EQ(hex2bin("0"), "");
}

TEST(Id, isReadAsTextOrNumber) {
  EXPECT_EQ((Id{0x200000001}.text()), "2_1");
  for (const char* json : {"\"2_1\"", "8589934593", "\"8589934593\""})
    EXPECT_EQ(jsonDecode(json).as<Id>(), Id{0x200000001}) << json;

  EXPECT_EQ(jsonDecode("201712345678901234").text(), "201712345678901234") << "an account at its publisher";

  EXPECT_TRUE(Id{~0ull}.isGmNotice() && Id{~0ull}.isNoPlayer() && !Id{1}.isNoPlayer());
}

}  // namespace
