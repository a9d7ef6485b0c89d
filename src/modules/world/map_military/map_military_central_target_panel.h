// The current chapter of the plans for the central plains: its goals and its reward. A new chapter comes with a show:
// the old scroll burns, and the next one unrolls.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/proxy/world/map_military_proxy.h"
#include "platform/scene/text.h"

class MapMilitaryCentralTargetPanel : public BasicComponent {
 public:
  MapMilitaryCentralTargetPanel(BasicPanel& host, Node& place);
  void open();
  void updateUI();

 private:
  using Task = PlainsChapterInfo::Task;
  struct TaskRow {
    Node& root;
    Text& goal = root.find("targetDes");
    Node& go = root.find("goToBtn");
    Button& take = root.find("downBtn");
  };
  void showTasks();
  void drawTask(TaskRow& row, const Task& task);
  void showChapter();
  void showAward();
  void onTakeTask(int id) { proxy<MapMilitaryProxy>().takeTask(id); }
  void onTakeChapter() { proxy<MapMilitaryProxy>().takeChapter(shownChapter_); }
  void onGo(int task);

  // The steps of the show, each of which leads to the next.
  void burn();
  void unroll();
  void showTitle();
  void flipTasks();
  void endShow();

  BasicPanel& host_;
  int shownChapter_ = 0;  // 0: the next one comes without a show
  bool isShowRunning_ = false;
  Node& stage_ = find("stage");
  Sprite& title_ = find("stage/targetStage");
  ListView& targetList_ = find("targetList");
};
