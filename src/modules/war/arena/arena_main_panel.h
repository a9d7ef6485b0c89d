// The rivals near the player's rank, and what he may do against them today.
#pragma once
#include "component/widget/question.h"
#include "modules/war/arena/arena_module.h"

class ArenaMainPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "ArenaMainPanel";
  explicit ArenaMainPanel(const PanelPlace& place);
  void update() override;

 private:
  struct RivalRow {
    Node& root;
    Text& rank = root.find("score");
    Sprite& medal = root.find("imgNum");
    Text& name = root.find("name");
    Text& level = root.find("level");
    Text& fight = root.find("fight");
    Node& attack = root.find("attackBtn");
    Node& own = root.find("myInfoImg");
  };
  void refresh();
  void showScore();
  void onShowHandler() override;
  void drawRival(RivalRow& row, const ArenaRivalInfo& rival);
  void onRival(const ArenaRivalInfo& rival);
  struct Seat {
    int rank = 0;
    std::string name = {};  // of the player who has this rank
    bool operator==(const Seat&) const = default;
  };
  std::optional<Offer> attackOffer(const Seat& seat) const;
  std::optional<Offer> moreFightsOffer() const;
  Offer endPauseOffer(const Seat& seat, int64_t seconds) const;
  void openTeamTab() const;
  void onHelp();
  void onHistory();
  void onShop();
  void onReward();

  std::vector<RivalRow> rivals_ = findNumbered<RivalRow>("rivals/team", 6);
  Text& coldTime_ = find("top/coldTime");
  Text& rewTxt_ = find("down/rewBtn/rewTxt");
};
