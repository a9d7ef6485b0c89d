// One of the player's marches as lists show it: where it goes, how far it has come, and what can be done with it. The
// model of the list's rows is the layout style "marchRow":
//
//   fillRows(list, proxy<MarchProxy>().getSelfTaskTeamInfo(), &X::drawMarch);     // void drawMarch(MarchRow& row, ...)
//   row.draw(team);   and every second   row.refresh();
#pragma once
#include "component/screen/basic_component.h"
#include "component/widget/question.h"
#include "game/proxy/army/march_proxy.h"

class ProgressBar;
class Sprite;
class Text;

class MarchRow : public BasicComponent {
 public:
  explicit MarchRow(Node& row) : BasicComponent(row) {}
  void draw(const TaskTeamInfo& team);
  void refresh();

  // Calls a team home, whichever screen offers that. The player is asked first if he would lose something by it.
  // `onCalled` follows as soon as the server has been asked.
  static void callHome(const TaskTeamInfo& team, const Handler<void()>& onCalled = {});
  // What the team is doing, such as 行军中 (marching). Empty for other players' teams.
  static std::string stateOf(const TaskTeamInfo& team);

 private:
  std::optional<Offer> speedUpOffer(int64_t id) const;
  void onBack(const TaskTeamInfo& team) { callHome(team); }
  void onRetreat(const TaskTeamInfo& team);
  static bool canRetreat(const TaskTeamInfo& team);

  TaskTeamInfo team_;
  Sprite& kind_ = find("kindImg");
  Text& name_ = find("nameTxt");
  Text& posTxt_ = find("posTxt");
  Node& progress_ = find("progress");
  ProgressBar& bar_ = find("progress/bar");
  Text& barTxt_ = find("progress/num");
  Text& status_ = find("statusTxt");
  Node& speedBtn_ = find("speedBtn");
  Node& backBtn_ = find("backBtn");
  Node& retreatBtn_ = find("retreatBtn");
};
