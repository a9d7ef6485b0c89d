// The battle over a town: who has won, how many teams each side had, and those that fought ("townReport" of a layout).
//
//   TownReportView::on(find("report")).show(townReport);
#pragma once
#include "component/screen/basic_component.h"
#include "game/game_power_config.h"
#include "game/proxy/war/city_war_proxy.h"

class TownReportView : public BasicComponent {
 public:
  static TownReportView& on(Node& place) { return place.getOrAttach<TownReportView>(); }
  void show(const TownBattleReport& report, const std::vector<RewardItem>& rewards = {});
  explicit TownReportView(Node& place) : BasicComponent(place) {}  // made by on()

 private:
  enum class Side { ATTACKERS, DEFENDERS };
  struct Pair {  // of teams, one of each side
    std::optional<TownFightTeam> attacker, defender;
  };
  struct Line {
    Node& root;
    Sprite& attacker = root.find("img01");
    Sprite& defender = root.find("img02");
  };
  void draw(Line& line, const Pair& pair, int index);
  void onIdleTeams(Side side);

  std::vector<TownIdleTeam> attackersIdle_, defendersIdle_;
  ListView& list_ = find("list");
  const float fullHeight_ = list_.height();  // the list's, when there are no rewards above it
};
