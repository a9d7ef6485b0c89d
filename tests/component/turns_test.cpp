// Widgets that take turns, and a row that closes its gaps.
#include "component/state_test.h"
#include "component/widget/ui_action_queue.h"
#include "component/widget/ui_linear_layout.h"

namespace {

using TurnsTest = StateTest;

TEST_F(TurnsTest, oneAfterTheOtherInTheOrderInWhichTheyCame) {
  std::string told;
  UIActionQueue queue;
  Owner gone;
  auto say = [&](char who) { return handler(this, [&told, who] { told += who; }); };
  queue.onComplete = handler(this, [&] {
    told += '.';
    if (told == "A.") queue.push(say('D'));
  });
  queue.push(say('A'));
  queue.push(handler(&gone, [&told] { told += '!'; }));
  queue.push(say('B'));
  gone.endCalls();
  passTime(0.2);
  EXPECT_EQ(told, "A") << "A has not said that it is over";
  for (const char* then : {"A.B", "A.B.D", "A.B.D."}) {
    queue.actionComplete();
    EXPECT_TRUE(queue.isRunning()) << "there is a pause";
    passTime(0.06);
    EXPECT_EQ(told, then);
  }
  EXPECT_FALSE(queue.isRunning());
}

TEST_F(TurnsTest, aRowClosesTheGapOfWhatIsHidden) {
  Node parent;
  UILinearLayout row;
  std::vector<Node*> nodes;
  for (float width : {100.f, 60.f, 40.f}) {
    nodes.push_back(&parent.add<Node>());
    nodes.back()->setSize(width, 20);
    nodes.back()->setPosition(500, 30);
    row.insertWidget(*nodes.back());
  }
  row.reset();
  EXPECT_EQ(nodes[1]->x(), 410);
  EXPECT_EQ(nodes[2]->x(), 350);
  row.setWidgetVisible(*nodes[0], false);
  EXPECT_EQ(nodes[1]->x(), 500);
  EXPECT_EQ(nodes[2]->x(), 440);
}

}  // namespace
