// Actions that take turns, and a row that closes its gaps.
#include "component/state_test.h"
#include "component/widget/ui_action_queue.h"
#include "component/widget/ui_linear_layout.h"

namespace {

using TurnsTest = StateTest;

TEST_F(TurnsTest, actionsRunOneAfterTheOtherInTheOrderInWhichTheyCame) {
  std::string log;  // a letter for each action that begins, a point for each that is over
  UIActionQueue queue;
  auto actionThatLogs = [&](char letter) { return handler(this, [&log, letter] { log += letter; }); };
  queue.onComplete = handler(this, [&] {
    log += '.';
    if (log == "A.") queue.push(actionThatLogs('D'));
  });

  Owner gone;
  queue.push(actionThatLogs('A'));
  queue.push(handler(&gone, [&log] { log += '!'; }));
  queue.push(actionThatLogs('B'));
  gone.endCalls();
  passTime(0.2);
  EXPECT_EQ(log, "A") << "A has not said that it is over";

  for (const char* logAfterPause : {"A.B", "A.B.D", "A.B.D."}) {
    queue.actionComplete();
    EXPECT_TRUE(queue.isRunning()) << "there is a pause";
    passTime(0.06);
    EXPECT_EQ(log, logAfterPause);
  }
  EXPECT_FALSE(queue.isRunning());
}

TEST_F(TurnsTest, aRowClosesTheGapOfWhatIsHidden) {
  Node parent;
  UILinearLayout row;
  std::vector<Node*> nodes;
  for (float width : {100.f, 60.f, 40.f}) {
    Node& node = parent.add<Node>();
    node.setSize(width, 20);
    node.setPosition(500, 30);
    row.insertWidget(node);
    nodes.push_back(&node);
  }

  row.reset();
  EXPECT_EQ(nodes[1]->x(), 410);
  EXPECT_EQ(nodes[2]->x(), 350);

  row.setWidgetVisible(*nodes[0], false);
  EXPECT_EQ(nodes[1]->x(), 500);
  EXPECT_EQ(nodes[2]->x(), 440);
}

}  // namespace
