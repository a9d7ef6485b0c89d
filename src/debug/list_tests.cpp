// Lists: with rows that are drawn on demand, with widgets that stay, with titles, and with many rows.
#include "component/widget/component_utils.h"
#include "debug/tests.h"
#include "framework/config_data_manager.h"
#include "game/reward_manager.h"
#include "platform/scene/panel.h"

namespace {

ListView& showList(TestPanel& page) { return page.showLayout("TestRows").find("list"); }

void setRowText(Node& row, const std::string& words) {
  Text& text = row.find("text_1");
  text.setText(words);
}

// Lists the numbers from 1 on, and prints how many widgets it takes to show them.
std::function<void(TestPanel&)> numbers(int count) {
  return [count](TestPanel& page) {
    ListView& list = showList(page);
    auto draw = [](const ListRow& row) { setRowText(row.widget, std::to_string(row.index + 1)); };
    list.showRows(count, handler(&page, draw));
    page.print("{}行，用了{}个控件", count, list.inner().children().size());
  };
}

// Lists the gifts of the first days: as many as the table has, or `count`. Rows beyond the table's end show its first
// gift.
std::function<void(TestPanel&)> gifts(std::optional<int> count = {}) {
  return [count](TestPanel& page) {
    ListView& list = page.showLayout("OpenServerGiftPanel").find("list");
    const int days = int(ConfigDataManager::table(ConfigData::DayLandConfig).size());
    auto draw = [&page, days](const ListRow& row) {
      const int day = row.index < days ? row.index + 1 : 1;
      auto ids = ConfigDataManager::find(ConfigData::DayLandConfig, day).cells<int>("rewardId");
      ComponentUtils::renderRewards(row.widget, RewardManager::rewardGroupToArray(ids));
      Text& title = row.widget.find("titleTxt");
      title.setText("第" + std::to_string(row.index + 1) + "行");
      row.widget.find("btn")->setVisible(false);
      auto printIndex = [&page, index = row.index] { page.print("cell touched at index: {}", index); };
      Taps::wire(row.widget, handler(&page, printIndex));
    };
    list.showRows(count.value_or(days), handler(&page, draw));
  };
}

void rowToTop(TestPanel& page) {
  ListView& list = showList(page);
  const char* lines[] = {"0000000000000", "11111111111111111", "222222222222 点这一行，它会移到最上面"};
  constexpr int third = 2, count = 12;
  for (int i = 0; i < count; ++i) {
    Node& row = list.append();
    setRowText(row, i <= third ? lines[i] : "……");
    if (i == third) Taps::wire(row, handler(&page, [&list] { list.jumpToRow(third); }));
  }
}

void groups(TestPanel& page) {
  constexpr int rowsOfGroup = 3;  // a title and two records
  auto draw = [](const ListRow& row) {
    const int group = row.index / rowsOfGroup + 1;
    const int member = row.index % rowsOfGroup;
    row.widget.find("titleTxt")->setVisible(member == 0);
    row.widget.find("ground")->setVisible(member > 0);
    Text& title = row.widget.find("titleTxt");
    title.setText("第" + std::to_string(group) + "组");
    // Each record shows its number in the group and the name 2.
    setRowText(row.widget, member ? std::to_string(member) + "　2" : "");
  };
  auto height = [](int row) { return row % rowsOfGroup ? 110.f : 50.f; };
  showList(page).showRows(3 * rowsOfGroup, handler(&page, draw), handler(&page, height));
}

void rowTimes(TestPanel& page) {
  constexpr int count = 30;
  ListView& list = showList(page);
  const double appendMs = TestPanel::timed([&] {
    for (int i = 0; i < count; ++i) setRowText(list.append(), std::to_string(i + 1));
  });
  page.print("列表添加{}行：{:.2f}毫秒", count, appendMs);

  std::vector<std::shared_ptr<Node>> clones;
  const double cloneMs = TestPanel::timed([&] {
    for (int i = 0; i < count; ++i) clones.push_back(list.model()->clone());
  });
  page.print("复制{}个样本：{:.2f}毫秒", count, cloneMs);
}

// Makes the row lower by `shrink`, together with its background. The other widgets move down with the upper edge.
void listItemAdaptive(Node& row, float shrink, std::string_view background) {
  row.setSize(row.width(), row.height() - shrink);
  for (auto& child : row.children()) {
    const bool isBackground = child->name() == background;
    if (isBackground) child->setSize(child->width(), child->height() - shrink);
    child->setY(child->y() - (isBackground ? shrink / 2 : shrink));
  }
}

void lowerRow(TestPanel& page) {
  constexpr float shrink = 60, textBelowTop = 25;
  ListView& list = showList(page);
  for (int i = 1; i <= 5; ++i) setRowText(list.append(), "第" + std::to_string(i) + "件装备");
  Node& lowered = *list.item(0);
  lowered.find("text_1")->setY(lowered.height() - textBelowTop);
  listItemAdaptive(lowered, shrink, "ground");
  list.layOutLater();
}

}  // namespace

std::vector<DeveloperTest> listTests() {
  return {
      {"testUIListViewN", "30个数字", numbers(30)},
      {"testListViewN", "20行，控件循环使用", numbers(20)},
      {"testExpandScrollView", "按需添加的列表", numbers(30)},
      {"testIconN", "开服礼包的奖励图标", gifts()},
      {"testTableView", "250行，点一行显示序号", gifts(250)},
      {"testTopListView", "把一行移到最上面", rowToTop},
      {"testRenderTableListView", "带分组标题的列表", groups},
      {"testNewListView", "列表行的创建时间", rowTimes},
      {"testListView", "第一行变矮", lowerRow},
  };
}
