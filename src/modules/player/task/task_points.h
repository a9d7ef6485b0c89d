// What the pages of the day's tasks share: chests that open with points, the tasks that earn these, and the way there.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/claim_button.h"
#include "game/proxy/player/task_proxy.h"
#include "platform/core/rich_text.h"
#include "platform/scene/button.h"
#include "platform/scene/effect.h"
#include "platform/scene/list_view.h"

// The style "taskPoints": the points of the day, and the chests that they open.
struct TaskPoints {
  Node& root;
  Text& points = root.find("pointsTxt");
  Text& num = root.find("progress/num");
  ProgressBar& bar = root.find("progress/bar");
  Node& spark = root.find("progress/spark");
  ListView& chests = root.find("chests");
  void draw(int64_t value, int mostPoints);  // mostPoints: what the last chest needs
};

struct TaskChest {
  Node& root;
  Sprite& chest = root.find("chest");
  Effect& ready = root.find("ready");
  ProgressBar& bar = root.find("barBg/bar");
  Text& need = root.find("needTxt");
  // `needed` are the points that open this chest, `previousNeeded` those that open the chest before it.
  void draw(Claim claim, int needed, int previousNeeded, int64_t points);
};

// The style "taskPointsRow": a task that earns points.
struct TaskPointsRow {
  Node& root;
  Node& icon = root.find("icon");
  Text& name = root.find("nameTxt");
  Text& points = root.find("pointsTxt");
  Text& progress = root.find("progressTxt");
  Node& lock = root.find("lock");
  Node& done = root.find("doneImg");
  Button& go = root.find("goBtn");
  void draw(const Row& task, ExploitTask::State state, const std::string& reward, const RichLine& progressLine);
};

std::string openingLevelText(const Row& task);

// Leads to where the task is done, or tells the player why he can't go there. The task screen closes in both cases.
void goToTask(BasicPanel& from, const Row& task);
