// The player prepares a team: posts, adviser, what the team is worth, and the buttons for what it is meant to do. On the
// style "teamForm" of a layout. The screen around it says what for, and gets the team:
//
//   void StationPanel::prepare(WorldTile tile) {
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
  TeamSlots team = {};      // what the player begins with
  std::string target = {};  // the name of the team's target
  // The way through the world, if it takes one. That costs food and energy, and may be refused.
  std::optional<TeamOpen> march = {};
  // Decides whether the team is offered again next time (TeamProxy::isPve).
  int battleType = 0;
  // The BattleType whose usual losses are shown. 0: none are shown.
  int showsLossOf = 0;
  // The kind of a fight with the guards of a resource point. 0: another fight.
  int subBattleType = 0;
  // The city whose war the team goes to: the best teams have only as many men as may come. 0: no such war.
  int lordCity = 0;
  // Whether the player can also have the team that carries most, not only the strongest one.
  bool offersMaxLoad = true;

  std::string saveText = {};  // on the button that calls onSave
  Handler<void(const TeamSlots&)> onSave = {};
  Handler<void(const TeamSlots&)> onFight = {};
  Handler<void(const TeamSlots&)> onSign = {};
};

class UITeamMiPanel : public BasicComponent {
 public:
  UITeamMiPanel(BasicPanel& host, Node& place);
  void show(const TeamTask& task);
  void setSolidertime(int seconds);  // how long the march takes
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
  std::optional<Offer> orderOffer(const Order& order) const;
  void onFight(const TeamSlots& team);
  void onRoleChanged(const RoleInfoChange& change);
  bool isFed() const;  // the player has the food for the march
  bool canMarchOrSay() const;
  bool endsProtection() const;
  std::optional<Offer> attackOffer(const TeamSlots& team);
  void onConfirmed(const TeamSlots& team);
  void sendTeam(const TeamSlots& team);

  BasicPanel& host_;
  TeamTask task_;
  int marchSeconds_ = 0;
  TeamBoard board_;
};
