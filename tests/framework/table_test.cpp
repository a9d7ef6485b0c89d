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

// Its rows stand in no order, and one of them on two lines.
const char* const kBuildings = R"({"columns": {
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
  const Table table("Build.json", kBuildings);

  const Row residence = table.find(1);
  EXPECT_THAT(residence.cells<Cost>("need"), ElementsAre(Cost{202, 20}, Cost{204, 30}));
  EXPECT_EQ(&residence.cells<Cost>("need"), &table.find(1).cells<Cost>("need")) << "decoded once";
  EXPECT_EQ(residence.text("need"), "[[202,20],[204,30]]");
  EXPECT_EQ(residence.num("use"), 1);
  EXPECT_FALSE(residence.has("tip"));

  const Row barracks = table.find(3);
  EXPECT_EQ(barracks.text("tip"), "a \"b\", {c}");
  EXPECT_EQ(barracks.num("use", 7), 0);

  const Row secondBarracks = table.find(4);
  EXPECT_EQ(secondBarracks.num("gold", 7), 7) << "there is no such column";
  EXPECT_THAT(secondBarracks.cells<Cost>("need"), ElementsAre());
  EXPECT_EQ(secondBarracks.place(), "Build.json:10");

  EXPECT_THAT(takeFaults(), ElementsAre());
}

// In design sheets lists are texts, texts may be numbers, and a text marks the places of its values by %s and %d.
TEST(Table, readsCellsOfDesignSheets) {
  const Table table("Sheet.json", R"({"columns": {"ID": "number", "need": "[[ResourceConfig, number]]", "name": "text"},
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
    const Table table("Own.json", text);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");

    EXPECT_EQ(table.size(), 2u) << text;
    EXPECT_EQ(table.find(2).text("name"), "b");
    EXPECT_EQ(table.find(2).num("use"), 0);
    EXPECT_THAT(table.find(1).cells<int>("need"), ElementsAre(3, 4));
  }
}

TEST(Table, findsTheFirstRowByKeyThatFits) {
  const Table table("Build.json", kBuildings);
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
  auto lengthWith = [](const char* rows) {
    return Table("Steps.json", R"({"columns": {"ID": "number"}, "rows": [)" + std::string(rows) + "]}").length();
  };
  EXPECT_EQ(lengthWith("\n[401],\n[402]\n"), 0);
  EXPECT_EQ(lengthWith("\n[1],\n[2],\n[4]\n"), 2);
}

TEST(Table, rangesHoldBothTheirEnds) {
  const Table table("Box.json", R"({"columns": {"ID": "number", "level": "[number]"}, "rows": [
[1, []],
[2, [5]],
[3, [1, 9]],
[4, [10, 20]]
]})");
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
  const Table table("Build.json", kBuildings);
  const Row row = table.find(1);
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
      {R"([2, "text", 7, []])", "lv is no number"},
      {R"([2, 1.5, "a", []])", "lv is no number"},
      {R"([2, 99999999999, "a", []])", "lv is no number"},
      {R"([2, 1, "a, []])", "name is no text"},
      {R"([2, 1, "\x", []])", "name is no text"},
      {R"([2, 1, "a", [1,]])", "need is no list"},
      {R"([2, 1, "a", [[1]])", "need is no list"},
      {R"([2, 1, "a"])", "need is no list"},
      {R"([2, 1, "a", [], 5])", "more values"},
      {R"([2, 1, "a", [], {"leve": 5}])", "no column \"leve\""},
      {R"([2, 1, "a", [], {"lv": {}}])", "lv is no number"},
      {R"([2, 1, "a", [])", "need is no list"},
      {R"([null, 1, "a", []])", "the row has no key"},
      {R"([1, 1, "a", []])", "the key of line 2 again"},
      {"[", "the row has no end"},
      {"[]", "ID is no number"},
  };
  const std::string before =
      R"({"columns": {"ID": "number", "lv": "number", "name": "text", "need": "[number]"}, "rows": [
[1, 1, "a", []],
)";
  const std::string behind = R"(,
[3, 3, "c", []]
]})";
  for (const auto& [row, complaint] : cases) {
    testing::internal::CaptureStderr();
    const Table table("A.json", before + row + behind);
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr(std::string("A.json:3: ") + complaint)) << row;
    EXPECT_EQ(table.size(), 2u) << row;
    EXPECT_EQ(table.find(3).text("name"), "c") << row;
  }
}

TEST(Table, damageBehindTheRowsCostsNone) {
  testing::internal::CaptureStderr();
  const Table table("A.json", "{\"columns\": {\"ID\": \"number\"}, \"rows\": [\n[7]\n]}\"\\");
  EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("A.json:3: the table has no end"));
  EXPECT_TRUE(table.find(7));
}

TEST(Table, anyBeginningOfAFileIsReadAsFarAsItGoes) {
  const std::string whole = kBuildings;
  for (size_t end = 0; end < whole.size() - 2; ++end) {
    testing::internal::CaptureStderr();
    const Table table("Build.json", std::string_view(whole).substr(0, end));
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("ERROR Build.json:"));
    EXPECT_LE(table.size(), 4u);
    EXPECT_FALSE(table.find({{"type", 77}}));
  }
  takeFaults();
}

}  // namespace
