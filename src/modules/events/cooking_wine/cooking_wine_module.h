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
    int fidelity = 0;        // the fidelity that is seen
    bool willSpeak = false;  // the guest speaks when the next cup reaches him
  };
  void updateCookingView();
  WinningsShown afterToast(const Toast& toast);
  void startAnew() override;
  void onShowHandler() override { updateCookingView(); }
  void drawSeat(int seatIndex);
  void onSeat(int seatIndex);
  std::optional<Offer> toastOffer(CookingProxy::Times times) const;
  std::vector<int> drinkingSeats() const;  // their indices
  void pour(int seatIndex, float delay);
  void onPoured(int seatIndex);
  void showPrize(size_t prizeIndex);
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
  void setSubject(int seatPos);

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
  void drawGuest(Guest& cell, const int& heroTypeId);
  void onGuest(int heroTypeId);
  std::optional<Offer> inviteHeroOffer() const;

  int seatPos_ = 0;     // the seat for which a guest is chosen: 1 or 2
  int heroTypeId_ = 0;  // the chosen guest; 0: none yet
  Button& sureBtn_ = find("sureBtn");
};
