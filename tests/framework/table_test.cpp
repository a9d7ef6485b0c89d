#include "framework/table.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/in_range.h"
#include "platform/core/fault.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct Cost {
  int typeid_ = 0, num = 0;
  FIELDS(typeid_, num)
  bool operator==(const Cost&) const = default;
};

const char* const buildings = R"({"columns": {
  "ID": "number", "type": "number", "lv": "number", "name": "text", "need": "[[ResourceConfig, number]]",
  "use": "number = 1", "tip": "text = null"
},
"rows": [
[3, 9, 0, "兵营", [], {"use": 0, "tip": "a \"b\", {c}"}],
[1, 1, 0, "官邸", [[202, 20], [204,
  30]]],
[2, 1, 1, "官邸", [ ]],
[4, 9, 0, "兵营二", null]
]}
)";

TEST(Table, readsWhatRowsHold) {
  Table table("Build.json", buildings);
  Row first = table.find(1);
  Row barracks = table.find(3);
  EXPECT_THAT(first.cells<Cost>("need"), ElementsAre(Cost{202, 20}, Cost{204, 30}));
  EXPECT_EQ(&first.cells<Cost>("need"), &table.find(1).cells<Cost>("need"));
  EXPECT_EQ(first.text("need"), "[[202,20],[204,30]]");
  EXPECT_EQ(first.num("use"), 1);
  EXPECT_FALSE(first.has("tip"));
  EXPECT_EQ(barracks.text("tip"), "a \"b\", {c}");
  EXPECT_EQ(barracks.num("use", 7), 0);
  EXPECT_EQ(table.find(4).num("gold", 7), 7);
  EXPECT_THAT(table.find(4).cells<Cost>("need"), ElementsAre());
  EXPECT_EQ(table.find(4).place(), "Build.json:10");
  EXPECT_THAT(takeFaults(), ElementsAre());
}

// In design sheets lists are texts, texts may be numbers, and a text marks the places of its values by %s and %d.
TEST(Table, readsCellsOfDesignSheets) {
  Table table("Sheet.json", R"({"columns": {"ID": "number", "need": "[[ResourceConfig, number]]", "name": "text"},
"rows": [
[1, "[[202,20], [204,30]]", 5],
[2, "[]", "%s级提高%d%%"]
]})");
  EXPECT_THAT(table.find(1).cells<Cost>("need"), ElementsAre(Cost{202, 20}, Cost{204, 30}));
  EXPECT_EQ(table.find(1).text("name"), "5");
  EXPECT_THAT(table.find(2).cells<Cost>("need"), ElementsAre());
  EXPECT_EQ(table.find(2).text("name"), "{}级提高{}%");
}

TEST(Table, anyJsonToolMayHaveWrittenIt) {
  const char* const layouts[] = {
      R"({"columns":{"ID":"number","name":"text","need":"[number]","use":"number = 1"},"rows":[[2,"b",[],{"use":0}],[1,"a",[3,4]]]})",
      R"({
  "columns": {
    "ID": "number",
    "name": "text",
    "need": "[number]",
    "use": "number = 1"
  },
  "rows": [
    [
      2,
      "\u0062",
      [],
      {
        "use": 0
      }
    ],
    [
      1,
      "a",
      [
        3,
        4
      ]
    ]
  ]
}
)",
      R"({"columns": {"ID": "number", "name": "text", "need": "[number]", "use": "number = 1"}, "rows": [
[2, "b", [], {"use": 0}], [1, "a", [3, 4]]
]
})"};
  for (const char* text : layouts) {
    testing::internal::CaptureStderr();
    Table table("Own.json", text);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
    EXPECT_EQ(table.size(), 2u) << text;
    EXPECT_EQ(table.find(2).text("name"), "b");
    EXPECT_EQ(table.find(2).num("use"), 0);
    EXPECT_THAT(table.find(1).cells<int>("need"), ElementsAre(3, 4));
  }
}

TEST(Table, findsTheFirstRowByKeyThatFits) {
  Table table("Build.json", buildings);
  EXPECT_EQ(table.find({{"type", 9}, {"lv", 0}}), table.find(3));
  EXPECT_EQ(table.find({{"name", "官邸"}, {"lv", 1}}), table.find(2));
  EXPECT_EQ(table.find({{"need", "[]"}}), table.find(2));
  for (Row none : {table.find(5), table.find(0), table.find(-1), table.find({{"type", 2}}),
                   table.find({{"name", "仓库"}}), table.find({{"type", INT32_MIN}})}) {
    EXPECT_FALSE(none);
    EXPECT_EQ(none.num("lv"), 0);
    EXPECT_EQ(none.text("name"), "");
  }
  EXPECT_THAT(table.filter({{"type", 9}}), ElementsAre(table.find(3), table.find(4)));
  EXPECT_THAT(table.filter([](Row row) { return row.num("ID") > 3; }), ElementsAre(table.find(4)));
  EXPECT_EQ(table.length(), 4);
  EXPECT_THAT(takeFaults(), ElementsAre());
}

TEST(Table, lengthCountsStepsFromOne) {
  EXPECT_EQ(Table("Kinds.json", "{\"columns\": {\"ID\": \"number\"}, \"rows\": [\n[401],\n[402]\n]}").length(), 0);
  EXPECT_EQ(Table("Steps.json", "{\"columns\": {\"ID\": \"number\"}, \"rows\": [\n[1],\n[2],\n[4]\n]}").length(), 2);
}

TEST(Table, rangesHoldBothTheirEnds) {
  Table table("Box.json",
              "{\"columns\": {\"ID\": \"number\", \"level\": \"[number]\"}, \"rows\": [\n"
              "[1, []],\n[2, [5]],\n[3, [1, 9]],\n[4, [10, 20]]\n]}");
  EXPECT_EQ(table.findInRange("level", 1), table.find(3));
  EXPECT_EQ(table.findInRange("level", 9), table.find(3));
  EXPECT_EQ(table.findInRange("level", 10), table.find(4));
  for (int outside : {0, 21}) EXPECT_FALSE(table.findInRange("level", outside));
  EXPECT_FALSE(isInRange(table.find(1), "level", 0));
  EXPECT_FALSE(isInRange(table.find(2), "level", 5));
  EXPECT_TRUE(isInRange(table.find(4), "level", 20));
  EXPECT_THAT(takeFaults(), ElementsAre());
}

TEST(Table, wrongColumnsAreFaults) {
  Table table("Build.json", buildings);
  Row row = table.find(1);
  EXPECT_EQ(row.num("level"), 0);
  EXPECT_EQ(row.num("name"), 0);
  EXPECT_EQ(row.text("lv"), "");
  EXPECT_FALSE(table.find({{"levels", 1}}));
  EXPECT_FALSE(table.find({{"ID", "1"}}));
  EXPECT_EQ(takeFaults().size(), 5u);
}

TEST(Table, damageCostsOnlyItsRow) {
  const struct {
    const char *row, *complaint;
  } cases[] = {
      {"[2, \"text\", 7, []]", ":3: lv is no number"},
      {"[2, 1.5, \"a\", []]", ":3: lv is no number"},
      {"[2, 99999999999, \"a\", []]", ":3: lv is no number"},
      {"[2, 1, \"a, []]", ":3: name is no text"},
      {"[2, 1, \"\\x\", []]", ":3: name is no text"},
      {"[2, 1, \"a\", [1,]]", ":3: need is no list"},
      {"[2, 1, \"a\", [[1]]", ":3: need is no list"},
      {"[2, 1, \"a\"]", ":3: need is no list"},
      {"[2, 1, \"a\", [], 5]", ":3: more values"},
      {"[2, 1, \"a\", [], {\"leve\": 5}]", ":3: no column \"leve\""},
      {"[2, 1, \"a\", [], {\"lv\": {}}]", ":3: lv is no number"},
      {"[2, 1, \"a\", []", ":3: need is no list"},
      {"[null, 1, \"a\", []]", ":3: the row has no key"},
      {"[1, 1, \"a\", []]", ":3: the key of line 2 again"},
      {"[", ":3: the row has no end"},
      {"[]", ":3: ID is no number"},
  };
  for (const auto& damaged : cases) {
    std::string text =
        "{\"columns\": {\"ID\": \"number\", \"lv\": \"number\", \"name\": \"text\", \"need\": \"[number]\"}, "
        "\"rows\": [\n"
        "[1, 1, \"a\", []],\n" +
        std::string(damaged.row) + ",\n[3, 3, \"c\", []]\n]}";
    testing::internal::CaptureStderr();
    Table table("A.json", text);
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr(std::string("A.json") + damaged.complaint))
        << damaged.row;
    EXPECT_EQ(table.size(), 2u) << damaged.row;
    EXPECT_EQ(table.find(3).text("name"), "c") << damaged.row;
  }
}

TEST(Table, damageBehindTheRowsCostsNone) {
  testing::internal::CaptureStderr();
  Table table("A.json", "{\"columns\": {\"ID\": \"number\"}, \"rows\": [\n[7]\n]}\"\\");
  EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("A.json:3: the table has no end"));
  EXPECT_TRUE(table.find(7));
}

TEST(Table, anyBeginningOfAFileIsReadAsFarAsItGoes) {
  std::string whole = buildings;
  for (size_t end = 0; end < whole.size() - 2; ++end) {
    testing::internal::CaptureStderr();
    Table table("Build.json", std::string_view(whole).substr(0, end));
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("ERROR Build.json:"));
    EXPECT_LE(table.size(), 4u);
    EXPECT_FALSE(table.find({{"type", 77}}));
  }
  takeFaults();
}

}  // namespace
