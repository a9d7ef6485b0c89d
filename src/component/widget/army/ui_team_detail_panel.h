// The player prepares a team against soldiers that no player commands, the two armies face to face. On the style "sortie"
// of a layout; SortiePanel is the screen around it.
//
// A screen that has a request of its own for the fight sets onFight. For the others the widget asks the server, and the
// battle begins.
#pragma once
#include "component/widget/army/sortie_target.h"
#include "component/widget/army/team_board.h"
#include "component/widget/question.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/proxy/war/team_detail_proxy.h"

class CheckBox;

class UITeamDetailPanel : public BasicComponent {
 public:
  UITeamDetailPanel(BasicPanel& host, Node& place);
  void show(const SortieTarget& target);
  // Shows what is left of the enemy by now. The player's own team stays as he has arranged it.
  void showEnemy(const SortieTarget& target);
  void fillBest() { board_.fill(Team::Best::FIGHT); }
  // 1 if the player doesn't want to watch the fight, else 0.
  int getSaveTrafficState() const;
  // Offers the player more challenges. DungeonProxy must know their price already.
  static void askToBuyTimes(BasicPanel& panel, int dungeon);

  Handler<void(const TeamSlots&)> onFight;  // called with a team that has soldiers
  SortieHost opener;                        // what the screen does when the fight begins

 private:
  void showOwn();
  void showEnemy();
  void showWounded();
  void onRepair();
  void onAutoBattle(bool on);

  DungeonTarget dungeon() const { return DungeonTarget::of(target_.battleType, target_.id); }
  bool canPayOrSay() const;
  bool givesHeroes() const;
  // Has no == on purpose: however the player changes his team, the button offers the same, and he may tap at once. Only
  // if the number of men (the offer's `level`) changes without a tap of his, as when soldiers leave, has he to see it
  // first.
  struct Arranged {
    TeamSlots team;
  };
  std::optional<Offer> sortieOffer(const Arranged& arranged);
  void startSortie(const TeamSlots& team);
  void fight(const TeamSlots& team);
  void sweep(const TeamSlots& team);
  void onTimes(const ChallengeTimesAnswer& answer);

  BasicPanel& host_;
  SortieTarget target_;
  TeamBoard board_;
  CheckBox& autoBattle_ = find("battleState");
};
