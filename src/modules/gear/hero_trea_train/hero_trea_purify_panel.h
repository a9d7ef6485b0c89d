// A treasure's further attributes are rolled anew, for materials or for gold. Earlier results can be had back.
#pragma once
#include "component/widget/question.h"
#include "modules/gear/hero_trea_train/treasure_tab.h"
#include "platform/scene/button.h"

class HeroTreaPurifyPanel final : public TreasureTab {
 public:
  static constexpr auto NAME = "HeroTreaPurifyPanel";
  explicit HeroTreaPurifyPanel(const PanelPlace& place);
  void updateView();

 private:
  struct Line {
    Node& root;
    Node& body = root.find("body");
    Node& light = root.find("light");
    Sprite& icon = body.find("icon");
    Text& name = body.find("nameTxt");
    Text& level = body.find("levelTxt");
    Text& value = body.find("valueTxt");
    Text& extra = body.find("extraTxt");
  };
  void purifySuccess(int64_t purified);
  void onShowHandler() override;
  void drawPurified();
  void drawPrices();
  void showChanges(const std::vector<TreasureAttribute>& before, const std::vector<TreasureAttribute>& now);
  void play();
  std::optional<Offer> purifyOffer(bool forGold) const;
  void onRestore();

  int64_t shownId_ = 0;                   // the treasure
  std::vector<TreasureAttribute> shown_;  // and its further attributes, as the player sees them
  bool isPurified_ = false;               // the server is about to deliver the new attributes
  std::vector<Line> lines_ = findNumbered<Line>("high", 4);
  Node& lock_ = find("high4/lock");
};
