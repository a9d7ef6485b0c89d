// The player prepares a team: posts, adviser, what the team is worth, and the buttons for what it is meant to do. On the
// style "teamForm" of a layout. The screen around it says what for, and gets the team:
//
//   void StationPanel::onShowHandler() {
//     form_.show({.team = proxy<TeamProxy>().getPveTeamInfo(), .saveText = TextWords::get(Words::garrison),
//                .onSave = handler(this, &StationPanel::onSend)});
//   }
//   void onSend(const TeamSlots& team);            // never without soldiers
//   UITeamMiPanel form_{*this, find("form")};
//
// A button is shown if its handler is set.
#pragma once
#include "component/widget/army/team_board.h"
#include "component/widget/question.h"
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/words.h"
#include "platform/core/whole.h"

struct TeamTask {
  TeamSlots team = {};                 // what the player begins with
  std::string target = {};             // whom it is for
  std::optional<TeamOpen> march = {};  // a way through the world: costs food and energy, and may be refused
  int battleType = 0;                  // decides whether the team is offered again next time (TeamProxy::isPve)
  int showsLossOf = 0;                 // BattleType whose losses are to be expected; 0: none are shown
  int subBattleType = 0;               // of a fight with the guards of a resource point; 0: another fight
  int lordCity = 0;           // the city whose war the team goes to: the best teams have only as many men as may come
  bool offersMaxLoad = true;  // a team that carries most, beside the strongest one
  std::string saveText = {};
  Handler<void(const TeamSlots&)> onSave = {};
  Handler<void(const TeamSlots&)> onFight = {};
  Handler<void(const TeamSlots&)> onSign = {};
};

class UITeamMiPanel : public BasicComponent {
 public:
  UITeamMiPanel(BasicPanel& host, Node& place);
  void show(const TeamTask& task);
  void setSolidertime(int seconds);  // of the march
  // A page that a new login shows anew keeps what the player has arranged. Once he has left the page, it forgets that.
  bool isArranged() const { return board_.isArranged(); }
  void forget() { board_.forget(); }
  // Whether this team is still on the board: while the player is asked about it, some of its soldiers may leave.
  bool hasTeam(const TeamSlots& team) const { return board_.team().slots() == team; }
  int64_t fight() const { return toWhole<int64_t>(board_.team().sums().fight); }

 private:
  void showSums();
  void onEquip();
  // Has no == on purpose: however the player changes his team, the button offers the same, and he may tap at once. Only
  // if the number of men (the offer's `level`) changes without a tap of his, as when soldiers leave, has he to see it
  // first.
  struct Order {
    TeamSlots team;
    Handler<void(const TeamSlots&)> call;
  };
  std::optional<Offer> order(const Order& order) const;
  void onFight(const TeamSlots& team);
  void onRoleChanged(const RoleInfoChange& change);
  bool isFed() const;  // the player has the food for the march
  bool canMarchOrSay() const;
  bool endsProtection() const;
  std::optional<Offer> attackOffer(const TeamSlots& team);
  void onConfirmed(const TeamSlots& team);
  void go(const TeamSlots& team);

  BasicPanel& host_;
  TeamTask task_;
  int time_ = 0;
  TeamBoard board_;
};
