// The current tasks of the story and of its branches, in the HUD. A tap takes the reward or leads to the place of the
// task.
#pragma once
#include "component/screen/basic_component.h"
#include "component/widget/rich_label.h"
#include "game/proxy/player/task_proxy.h"
#include "platform/scene/effect.h"
#include "platform/scene/panel.h"

class TaskTips : public BasicComponent {
 public:
  explicit TaskTips(Node& layout);
  void update();
  void checkHint();  // hides the hint once a guide has begun or the player needs it no more
  Node& mainTask() { return tips_[0].root; }

 private:
  struct Tip {
    Node& root;
    TaskInfo::Line line{};
    std::string_view claimEffect = {};  // the effect that plays when the reward is taken
    std::optional<TaskInfo> task = {};  // the task that is shown
    Text& name = root.find("taskNameTxt");
    Text& progress = root.find("proTxt");
    Effect& done = root.find("done");
  };

  void drawTip(Tip& tip);

  // What a tap on a line is about. Once a step has changed, a tap counts only after the player has had time to see the
  // new one.
  struct Step {
    TaskInfo::Line line;
    int task, state;
    bool operator==(const Step&) const = default;
  };
  void onTaskTipsTouch(const Step& step);

  void decideHintSoon();
  void onTouchBegan();
  void onTouchEnded();
  bool needsHint() const;
  void updateHint();
  void setHintVisible(bool visible);

  Panel& panel_ = getPanelRoot().as<Panel>();
  // The effects' names are swapped: `zhi` means a branch, but belongs to the main line.
  Tip tips_[2]{{find("taskBtn"), TaskInfo::MAIN_LINE, "rgb-renwu-zhi"},
               {find("taskBtn2"), TaskInfo::BRANCH, "rgb-renwu-zhu"}};
  Node& hint_ = find("taskBtn/hint");  // shows new players where to go on, while they do nothing
};
