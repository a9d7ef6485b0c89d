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

  std::vector<ActivityInfo> listedActivities() const;  // sorted by group
  // The activity that is shown. Null if none is, or if the server has withdrawn it.
  const ActivityInfo* activity() const;
  int chosenId() const { return chosenId_; }
  void choose(int activityId) { chosenId_ = activityId; }
  // Opens another screen and leaves the hall, if that screen may be opened.
  void leaveFor(const std::string& module, const std::string& panel);

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onOpenedAgain(const ExtraMsg& extraMsg) override;
  void onHideModule() override;
  void onActivitiesChanged();

  int chosenId_ = 0;
};

// The name of an activity, or its picture where there is one.
void writeName(Text& name, Sprite& art, const ActivityInfo& activity, const std::string& picture);
// On some channels the page of the login activity greets the player with a picture instead of a heading.
bool hasGreetingPicture(const ActivityInfo& activity);

class GameActivityPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GameActivityPanel";
  explicit GameActivityPanel(const PanelPlace& place);
  void refresh();  // draws the groups, the tabs and the chosen page
  void revealTab();

 private:
  struct Group {
    int type = 0;
    int waiting = 0;  // how many rewards wait for the player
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
    Sprite& art = root.find("art");  // the name as a picture, where there is one
    Badge dot{root.find("dot")};
  };
  void onShowHandler() override { refresh(); }
  void onHideHandler() override;
  void onAfterActionHandler() override { refresh(); }  // only draws the same again
  void onRole(const RoleInfoChange& change);
  // Returns the chosen activity, which is another one if that is gone; null: none is listed.
  const ActivityInfo* drawTabs();
  // The activity that follows the chosen one, which isn't listed any more.
  std::vector<ActivityInfo>::iterator nextInGroup();
  void drawGroup(GroupBtn& button, const Group& group);
  void drawTab(TabBtn& button, const ActivityInfo& activity);
  void onGroup(int type);
  void onTab(int activityId);
  void showPage(const ActivityInfo& activity);

  std::vector<ActivityInfo> activities_;
  std::string_view page_;  // name of the panel that is seen
  int shownActivityId_ = 0;
  int shownGroup_ = 0;  // the `type` of the activities in it
  int shownTab_ = 0;    // index of the chosen tab in its group
  ListView& groups_ = find("groups");
  ListView& tabs_ = find("tabs");
  Node& greeting_ = find("greeting");
};
