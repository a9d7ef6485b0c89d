// The city's work queues: how many stand idle, when the busy ones are free, and the way to the screens that fill them.
// The quick buttons fan out of the summary button.
#pragma once
#include "component/screen/basic_component.h"
#include "component/widget/badge.h"
#include "component/widget/question.h"
#include "game/proxy/city/building_proxy.h"
#include "platform/scene/button.h"

class QueueButtons : public BasicComponent {
 public:
  explicit QueueButtons(Node& layout);

  void updateBuildingInfo();
  void update();  // called every second
  void setSummaryVisible(bool visible) { summary_.setVisible(visible); }
  bool isFanOpen() const { return isFanOpen_; }
  void closeFan();  // at once, without a movement

  Handler<void(bool isOpen)> onFan;  // called when the fan opens or closes

  static std::optional<Offer> buyQueueOffer();  // one more queue for building

 private:
  struct Job {
    int seconds = 0;  // how long it still took when that was looked up
    BuildingPos pos;
    int order = 0;  // 0: an upgrade of the building
  };
  struct Queue {
    Node& root;
    Text& state = root.find("stateTxt");
    Badge dot{root.find("dot")};
    const Vec2 home = root.position();
    bool isBuilt = false;          // the city has a building that works on this queue
    int idle = 0;                  // free places; on vipBuild_, queues for sale
    std::optional<Job> next = {};  // the one that will be done first
  };

  void drawBuildQueues();
  // isComplete: nothing is left to build or to research, so free places need no badge.
  void drawProductionQueue(Queue& queue, int type, bool isComplete = false);
  void drawQueuesForSale();
  static void drawQueue(Queue& queue, int busy, int all, bool isComplete);
  void showFreeFinish(bool isFree);  // whether the next upgrade can be finished for nothing
  void toggleFan();
  void onBuilding();
  void onBarrack();
  void onItem();
  void onScience();

  Node& summary_ = find("ldBtnBg");
  Button& summaryBtn_ = find("ldBtnBg/ldBtn");
  Text& summaryTxt_ = find("ldBtnBg/stateTxt");
  Badge summaryDot_{find("ldBtnBg/redDot")};
  Node& fan_ = find("queuePanel");
  Node& burst_ = find("queuePanel/ldBg");
  Queue building_{find("queuePanel/buildingBtn")};
  Queue barrack_{find("queuePanel/barrackBtn")};
  Queue item_{find("queuePanel/itemBtn")};
  Queue science_{find("queuePanel/scienceBtn")};
  Queue vipBuild_{find("queuePanel/vipBuildBtn")};
  bool isFanOpen_ = false, isFinishFree_ = false;
};
