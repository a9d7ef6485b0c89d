// A team on its six posts, with the adviser's place ("teamBoard" of a layout, or any widget with "post1" to "post6",
// "adviser" and "heroBtn"). Either to look at, or for the player to arrange: he drags posts onto each other, taps an
// empty one to choose soldiers and a full one to send them away.
//
//   TeamBoard board_{*this, find("board")};                      // in a panel
//   board_.onChange = handler(this, &X::showSums);
//   board_.show(proxy<TeamProxy>().getTeam(SavedTeam::DEFENCE));
//   ... board_.team().slots()
#pragma once
#include "component/screen/basic_component.h"
#include "component/widget/i_drag.h"
#include "game/proxy/army/soldier_proxy.h"
#include "game/proxy/army/team.h"

class BasicPanel;

class TeamBoard : public BasicComponent {
 public:
  TeamBoard(BasicPanel& host, Node& place);

  // To arrange.
  Handler<void()> onChange;           // after every change of the team
  void show(const TeamSlots& slots);  // the soldiers walk in, post by post
  // Wires the buttons of the form around the board: for a saved team, for the strongest one, and for the one that
  // carries most. The last two take turns. With `lordCity` both have only as many men as may come to that city's war.
  void offerTeams(Node& form, bool offersMaxLoad = true, int lordCity = 0);
  void fill(Team::Best best);
  void setWithoutHeroes(bool isWithout);
  const Team& team() const { return team_; }
  bool isReadyOrSay(const TeamSlots& team) const;  // `team` is still on the board, and has soldiers
  bool isArranged() const { return isArranged_; }  // the player has changed what he was given
  void forget() { isArranged_ = false; }
  void reckonAnew();  // what the team is worth, or costs, has changed: onChange follows as soon as it is seen

  // To look at: a team out in the world, or another player's.
  enum class Heroes { OWN, OTHERS };
  void look(const TeamSlots& slots, Heroes heroes = Heroes::OWN);

  bool facesRight = false;

  Node& post(int number) const { return *posts_[size_t(number) - 1]; }

 private:
  void draw(int post, float enterAfter = -1);
  void drawAll();
  void drawAdviser(const TeamSlot* adviser);
  void enter(const TeamSlots& slots);
  void showBestButton(Team::Best next);
  void changed();
  void arranged();
  void onSeen();

  bool isOpen(int post);
  void onBuildingGrown();
  void onWorthChanged();
  void onRoleChanged();
  void onSoldiers();
  void onPost(int post);
  std::vector<SoldierInfo> freeSoldiersOrSay() const;
  void onChosen(const SoldierInfo& soldiers);
  bool onSwap(const DragSwap& swap);
  void onHeld(int held);
  void onAdviser();
  void changeAdviser(Id id);
  void askForPreset();
  void onPreset(const TeamSlots& team);
  void toggleHeroes();

  BasicPanel& host_;
  Team team_;
  std::vector<Node*> posts_;  // by number; the player changes their places by dragging
  Node& adviser_ = find("adviser");
  IDrag drag_;
  Node* form_ = &getPanelRoot();  // with the buttons that fill the board
  bool offersMaxLoad_ = true;
  int lordCity_ = 0;
  int chosen_ = 0;  // the post that soldiers are chosen for
  int cap_ = 0;     // men that a post held at the last onChange: another number calls for the next
  bool isArranged_ = false, isOutdated_ = false;
  bool mayArrange_ = true, showsHeroes_ = false;
  Heroes heroes_ = Heroes::OWN;
};
