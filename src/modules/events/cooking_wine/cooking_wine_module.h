// Wine cooking: a tab with two guests at the table, and one with the ranking.
#pragma once
#include "game/proxy/events/cooking_wine_proxy.h"
#include "modules/events/activity_rank_tab.h"
#include "platform/scene/text.h"

class CookingWineModule : public ActivityModule {
 public:
  CookingWineModule();
  std::optional<int64_t> points() const override;
};

class CookingWinePanel : public RankedActivityPanel {
 public:
  static constexpr auto NAME = "CookingWinePanel";
  explicit CookingWinePanel(const PanelPlace& place);
};

class CookingWineMainPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "CookingWineMainPanel";
  explicit CookingWineMainPanel(const PanelPlace& place);

 private:
  static constexpr int SEATS = 2, PRIZES = 5;
  struct Seat {
    Node& root;
    Node& info = root.find("info");
    Sprite& portrait = root.find("portrait");
    Sprite& add = root.find("add");
    Text& name = root.find("info/nameTxt");
    Text& num = root.find("info/numTxt");
    ProgressBar& bar = root.find("info/bar");
    int fidelity = 0;     // the fidelity that is seen
    bool speaks = false;  // he will speak when his next cup comes
  };
  void updateCookingView();
  Winnings afterToast(const Toast& toast);
  void startAnew() override;
  void onShowHandler() override { updateCookingView(); }
  void drawSeat(int index);
  void onSeat(int index);
  std::optional<Offer> cupsOffer(CookingProxy::Times times) const;
  std::vector<int> drinkers() const;
  void pour(int seat, float delay);
  void onPoured(int seat);
  void showPrize(size_t index);
  void endToast();
  void hidePrizes();

  Toast toast_;
  std::vector<Seat> seats_ = findNumbered<Seat>("seat", SEATS);
  std::vector<Node*> prizes_;
  Node& jar_ = find("jar");
  Node& prizeRow_ = find("prizes");
  Button& oneBtn_ = find("oneBtn");
  Button& fiveBtn_ = find("fiveBtn");
};

using CookingWineRankPanel = PageOf<ActivityRankTab, "CookingWineRankPanel">;

// The guests who may sit down at the table.
class CookingSelectHeroPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "CookingSelectHeroPanel";
  explicit CookingSelectHeroPanel(const PanelPlace& place);
  void setSubject(int seat);

 private:
  struct Guest {
    Node& root;
    Node& icon = root.find("icon");
    Node& chosen = root.find("chosen");
    Node& stars = root.find("stars");
    Text& name = root.find("nameTxt");
    Text& state = root.find("stateTxt");
    Text& pieces = root.find("piecesTxt");
  };
  void onSeated(const Seated& seated);
  void draw();
  void drawGuest(Guest& cell, const int& hero);
  void onGuest(int hero);
  std::optional<Offer> invitationOffer() const;

  int seat_ = 0;  // for which a guest is chosen, from 1
  int hero_ = 0;  // the chosen guest; 0: none yet
  Button& sureBtn_ = find("sureBtn");
};
