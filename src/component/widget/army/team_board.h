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

  // Shows a team for the player to arrange. onChange is called now and after every change of the team.
  void show(const TeamSlots& slots);
  Handler<void()> onChange;
  // Wires the buttons of the form around the board: for a saved team, for the strongest one, and for the one that
  // carries most. The last two take turns. With `lordCity` both have only as many men as may come to that city's war.
  void wireTeamButtons(Node& form, bool offersMaxLoad = true, int lordCity = 0);
  void fill(Team::Best best);
  void setWithoutHeroes(bool isWithout);
  const Team& team() const { return team_; }
  // Whether `team` is still the one on the board, and has soldiers.
  bool isReadyOrSay(const TeamSlots& team) const;
  // Whether the player has changed the team that he was shown. After forget() it counts as unchanged.
  bool isArranged() const { return isArranged_; }
  void forget() { isArranged_ = false; }
  // To be called when something else has changed what the team is worth or costs. Calls onChange as soon as the board
  // is seen.
  void notifyWhenSeen();

  // Shows a team that can't be changed: one that is out in the world, or another player's.
  enum class Heroes { OWN, OTHERS };
  void showFixed(const TeamSlots& slots, Heroes heroes = Heroes::OWN);

  bool facesRight = false;

  Node& post(int number) const { return *posts_[size_t(number) - 1]; }

 private:
  void draw(int number, float enterAfter = -1);
  void drawAll();
  void drawAdviser(const TeamSlot* adviser);
  void bringIn(const TeamSlots& slots);  // its soldiers walk onto their posts
  void showBestButton(Team::Best next);
  void notifyChange();
  void onArranged();
  void onSeen();

  bool isOpen(int post);
  void onBuildingGrown();
  void onWorthChanged();
  void onRoleChanged();
  void removeAbsent();
  void onPost(int post);
  std::vector<SoldierInfo> freeSoldiersOrSay() const;
  void onChosen(const SoldierInfo& soldiers);
  bool onSwap(const DragSwap& swap);
  void onHeld(int heldPost);
  void onAdviser();
  void changeAdviser(Id id);
  void askForPreset();
  void onPreset(const TeamSlots& team);
  void toggleHeroes();

  BasicPanel& host_;
  Team team_;
  // The widget of each post, by number. Dragging exchanges two of them.
  std::vector<Node*> posts_;
  Node& adviser_ = find("adviser");
  IDrag drag_;
  Node* form_ = &getPanelRoot();  // with the buttons that fill the board
  bool offersMaxLoad_ = true;
  int lordCity_ = 0;
  int chosenPost_ = 0;  // the one that the player chooses soldiers for
  int lastCap_ = 0;     // how many men a post held at the last onChange
  bool isArranged_ = false;
  bool needsNotice_ = false;  // onChange is to be called as soon as the board is seen
  bool mayArrange_ = true, showsHeroes_ = false;
  Heroes heroes_ = Heroes::OWN;
};
