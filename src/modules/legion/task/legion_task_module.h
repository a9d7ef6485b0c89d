// The legion's tasks, the points that its members have won by them today, and who has won most.
#pragma once
#include "component/screen/screen_of.h"
#include "component/widget/exploit_bar.h"
#include "component/widget/ui_tab_for_tan_chuang.h"
#include "game/proxy/legion/legion_task_proxy.h"

class LegionTaskPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "LegionTaskPanel";
  explicit LegionTaskPanel(const PanelPlace& place);

 private:
  // A number of points at which the members get a reward, with the reward's chest on the progress bar.
  struct Milestone {
    Node& root;
    Sprite& node = root.find("node");
    Sprite& chest = root.find("chest");
    Text& need = root.find("needTxt");
  };
  struct Task {
    Node& root;
    Node& icon = root.find("icon");
    Node& go = root.find("goBtn");
    Text& name = root.find("nameTxt");
    Text& num = root.find("numTxt");
    Text& times = root.find("timesTxt");
  };
  struct Place {
    Node& root;
    Sprite& medal = root.find("medal");
    Text& rank = root.find("rankTxt");
    Text& name = root.find("nameTxt");
    Text& level = root.find("levelTxt");
    Text& power = root.find("powerTxt");
    Text& value = root.find("valueTxt");
  };

  void onShowHandler() override;
  void update() override;
  void makeMilestones();
  void refresh();
  void showBar(int performance);
  void drawTask(Task& row, const LegionTaskEntry& task);
  void drawPlace(Place& row, const LegionTaskRankEntry& place);
  void onChest(int milestoneIndex);
  void onGo(int taskId);
  void onHelp();

  ExploitBar scale_;
  std::vector<Milestone*> milestones_;
  int secondsSinceAnswer_ = 0;  // how old the shown tasks are
  UITabForTanChuang& tabs_ = UITabForTanChuang::on(find("tabs"));
};

using LegionTaskModule = ScreenOf<ModuleShowType::LEFT, LegionTaskPanel>;
