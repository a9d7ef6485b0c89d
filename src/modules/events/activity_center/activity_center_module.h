// The activity centre: what runs for a limited time, and the battles and exams that the server opens for everybody.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/badge.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/war/battle_activity_proxy.h"

class ActivityCenterModule : public BasicModule {
 public:
  ActivityCenterModule();
};

class ActivityCenterPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ActivityCenterPanel";
  explicit ActivityCenterPanel(const PanelPlace& place);

 private:
  enum Kind { LIMITED, BATTLES };  // exams are among the battles
  struct Lantern {
    Node& root;
    Sprite& light = root.find("light");
    Sprite& word = root.find("word");
    Node& glow = root.find("glow");
    Badge dot{root.find("dot")};
  };
  struct Tile {
    Node& root;
    Sprite& scene = root.find("picture/scene");
    Sprite& art = root.find("art");
    Sprite& stamp = root.find("stamp");
    Text& name = root.find("nameTxt");
    Text& info = root.find("infoTxt");
    Node& running = root.find("running");
    Node& mask = root.find("mask");
    Badge dot{root.find("dot")};
    int activityId = 0;
  };
  void refresh();
  void hangLanterns();
  void updateRedPoint();
  void onShowHandler() override { refresh(); }
  void update() override { updateRedPoint(); }  // no event is sent when one count rises as another falls
  void swing(Node& node);
  void choose(Kind kind);
  void drawLimited(Tile& tile, const LimitActivityInfo& activity);
  void drawBattle(Tile& tile, const ServerActivityInfo& activity);
  void onLimited(int activityId);
  void onBattle(int activityId);
  static int badgeCount(Kind kind, int activityId);

  Kind kind_ = LIMITED;
  std::vector<Lantern> lanterns_ = findNumbered<Lantern>("lantern", 2);
  Node& tail_ = find("tail");  // hangs below the lowest lantern
  ListView& list_ = find("list");
};
