// Courting an adviser: a tab with the featured one, and one with the ranking.
#pragma once
#include "game/proxy/events/consort_proxy.h"
#include "modules/events/activity_rank_tab.h"

class ConsortModule : public ActivityModule {
 public:
  ConsortModule();
  std::optional<int64_t> points() const override { return proxy<ConsortProxy>().recordOf(activityId()).score; }
};

class ConsortPanel : public RankedActivityPanel {
 public:
  static constexpr auto NAME = "ConsortPanel";
  explicit ConsortPanel(const PanelPlace& place);
};

class ConsortInfoPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "ConsortInfoPanel";
  explicit ConsortInfoPanel(const PanelPlace& place);

 private:
  static constexpr int PENDANTS = 5;
  struct Pendant {
    Node& root;
    Node& full = root.find("full");
    Node& light = root.find("light");
  };
  void updateUI();
  WinningsShown playerAnima(const Courted& courted);  // shows the advisers who came
  void startAnew() override { closeCards(); }
  void onShowHandler() override;
  void drawFeatured();
  std::optional<Offer> visitOffer(int times) const;
  void showCard(Node& card, int adviserId, float delay);
  void onCardGrows(Node& card, int adviserId);
  void onCardSeen();
  void closeCards();

  std::vector<Pendant> pendants_ = findNumbered<Pendant>("love/pendant", PENDANTS);
  // The first card lies in the middle, for a single visit; the others are for five visits at once.
  std::vector<Node*> cards_;
  Node& cardView_ = find("cards");
  Button& oneBtn_ = find("oneBtn");
  Button& fiveBtn_ = find("fiveBtn");
};

using ConsortRankPanel = PageOf<ActivityRankTab, "ConsortRankPanel">;
