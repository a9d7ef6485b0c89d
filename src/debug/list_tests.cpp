// Lists: drawn on demand, of widgets that stay, with titles, by thousands.
#include "component/widget/component_utils.h"
#include "debug/tests.h"
#include "framework/config_data_manager.h"
#include "game/reward_manager.h"
#include "platform/scene/panel.h"

namespace {

ListView& showList(TestPanel& page) { return page.showLayout("TestRows").find("list"); }

void write(Node& row, const std::string& words) {
  Text& text = row.find("text_1");
  text.setText(words);
}

// The numbers from 1 on. Says how many widgets it takes to show them.
std::function<void(TestPanel&)> numbers(int count) {
  return [count](TestPanel& page) {
    ListView& list = showList(page);
    list.showRows(count, handler(&page, [](const ListRow& row) { write(row.widget, std::to_string(row.row + 1)); }));
    page.print("{}行，用了{}个控件", count, list.inner().children().size());
  };
}

// The gifts of the first days: all that the table has, or `count`. Where the table ends, its first row stands in.
std::function<void(TestPanel&)> gifts(std::optional<int> count = {}) {
  return [count](TestPanel& page) {
    ListView& list = page.showLayout("OpenServerGiftPanel").find("list");
    const int days = int(ConfigDataManager::table(ConfigData::DayLandConfig).size());
    auto draw = [&page, days](const ListRow& row) {
      const int day = row.row < days ? row.row + 1 : 1;
      auto ids = ConfigDataManager::find(ConfigData::DayLandConfig, day).cells<int>("rewardId");
      ComponentUtils::renderRewards(row.widget, RewardManager::rewardGroupToArray(ids));
      Text& title = row.widget.find("titleTxt");
      title.setText("第" + std::to_string(row.row + 1) + "行");
      row.widget.find("btn")->setVisible(false);
      Taps::wire(row.widget,
                 handler(&page, [&page, index = row.row] { page.print("cell touched at index: {}", index); }));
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
    write(row, i <= third ? lines[i] : "……");
    if (i == third) Taps::wire(row, handler(&page, [&list] { list.jumpToRow(third); }));
  }
}

void groups(TestPanel& page) {
  constexpr int rowsOfGroup = 3;  // a title and two records
  auto draw = [](const ListRow& row) {
    const int group = row.row / rowsOfGroup + 1;
    const int member = row.row % rowsOfGroup;
    row.widget.find("titleTxt")->setVisible(member == 0);
    row.widget.find("ground")->setVisible(member > 0);
    Text& title = row.widget.find("titleTxt");
    title.setText("第" + std::to_string(group) + "组");
    // a record's id and its name, which is 2 for all
    write(row.widget, member ? std::to_string(member) + "　2" : "");
  };
  auto height = [](int row) { return row % rowsOfGroup ? 110.f : 50.f; };
  showList(page).showRows(3 * rowsOfGroup, handler(&page, draw), handler(&page, height));
}

void rowTimes(TestPanel& page) {
  constexpr int count = 30;
  ListView& list = showList(page);
  page.print("列表添加{}行：{:.2f}毫秒", count, TestPanel::timed([&] {
               for (int i = 0; i < count; ++i) write(list.append(), std::to_string(i + 1));
             }));
  std::vector<std::shared_ptr<Node>> clones;
  page.print("复制{}个样本：{:.2f}毫秒", count, TestPanel::timed([&] {
               for (int i = 0; i < count; ++i) clones.push_back(list.model()->clone());
             }));
}

// Takes `shrink` off the row's height; what stands on its ground moves down with the upper edge.
void listItemAdaptive(Node& row, float shrink, std::string_view ground) {
  row.setSize(row.width(), row.height() - shrink);
  for (auto& child : row.children()) {
    const bool isGround = child->name() == ground;
    if (isGround) child->setSize(child->width(), child->height() - shrink);
    child->setY(child->y() - (isGround ? shrink / 2 : shrink));
  }
}

void lowerRow(TestPanel& page) {
  ListView& list = showList(page);
  for (int i = 1; i <= 5; ++i) write(list.append(), "第" + std::to_string(i) + "件装备");
  Node& lowered = *list.item(0);
  lowered.find("text_1")->setY(lowered.height() - 25);
  listItemAdaptive(lowered, 60, "ground");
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
