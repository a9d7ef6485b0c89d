// What the story asks for now, and the tasks beside it.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/player/task_proxy.h"

class MainTaskPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "MainTaskPanel";
  explicit MainTaskPanel(const PanelPlace& place);

 private:
  // The block above the list and the rows of the list have the same parts.
  struct Line {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& progress = root.find("progressTxt");
    ProgressBar& bar = root.find("progress/bar");
    Button& go = root.find("goBtn");
    Button& claim = root.find("claimBtn");
  };
  void onShowHandler() override;
  void drawTask(Line& line, const TaskInfo& task);
  void showReward(const TaskInfo& task);
  void onGoBtn(const TaskInfo& task);
  void onRewardBtn(int taskTypeId);

  Node& top_ = find("top");
  Node& rewards_ = find("top/rewards");
  Node& listHeading_ = find("second");
  Node& idleTxt_ = find("idleTxt");
  Node& landscape_ = find("land");  // stands in place of an empty list
  Text& listTitleTxt_ = find("second/titleTxt");
  ListView& list_ = find("list");
  float heightBelowTop_ = list_.height();  // the height of the list while top_ stands above it
};
