// The activity hall: the regular activities in groups, each with a page by its kind. Two entries are the hall's own:
// gift codes and the week card.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/badge.h"
#include "game/proxy/events/activity_proxy.h"

struct RoleInfoChange;

class GameActivityModule : public BasicModule {
 public:
  GameActivityModule();

  std::vector<ActivityInfo> listed() const;  // by group, then in order
  const ActivityInfo* activity() const;      // the one that is shown
  int chosen() const { return chosen_; }     // its id
  void choose(int activityId) { chosen_ = activityId; }
  void follow(const std::string& module, const std::string& panel);  // leaves the hall if that screen may be opened

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onOpenedAgain(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
  void onActivities();
  int chosen_ = 0;
};

// The name of an activity, or its picture where there is one.
void writeName(Text& name, Sprite& art, const ActivityInfo& activity, const std::string& picture);
// On some channels the page of the login activity greets the player with a picture instead of a heading.
bool hasGreetingPicture(const ActivityInfo& activity);

class GameActivityPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GameActivityPanel";
  explicit GameActivityPanel(const PanelPlace& place);
  void refresh();  // draws the page, too
  void revealTab();

 private:
  struct Group {
    int type = 0, waiting = 0;  // waiting: rewards
    bool isChosen = false;
  };
  struct GroupBtn {
    Node& root;
    Sprite& art = root.find("art");
    Node& light = root.find("light");
    Node& lantern = root.find("lantern");
    Badge dot{root.find("dot")};
  };
  struct TabBtn {
    Node& root;
    Node& on = root.find("on");
    Text& name = root.find("nameTxt");
    Sprite& art = root.find("art");  // the name in a picture of its own
    Badge dot{root.find("dot")};
  };
  void onShowHandler() override { refresh(); }
  void onHideHandler() override;
  void onAfterActionHandler() override { refresh(); }  // only draws the same again
  void onRole(const RoleInfoChange& change);
  const ActivityInfo* drawTabs();                     // the chosen one, if there is any
  std::vector<ActivityInfo>::iterator nextInGroup();  // after the chosen one, which isn't listed any more
  void drawGroup(GroupBtn& button, const Group& group);
  void drawTab(TabBtn& button, const ActivityInfo& activity);
  void onGroup(int type);
  void onTab(int activityId);
  void showPage(const ActivityInfo& activity);

  std::vector<ActivityInfo> all_;
  std::string_view page_;
  int shown_ = 0, shownGroup_ = 0, shownTab_ = 0;  // the activity, its group and the place of its tab
  ListView& groups_ = find("groups");
  ListView& tabs_ = find("tabs");
  Node& greeting_ = find("greeting");
};
