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
  void purifySuccess(int64_t treasureId);
  void onShowHandler() override;
  void drawPurified();
  void drawPrices();
  void showChanges(const std::vector<TreasureAttribute>& former, const std::vector<TreasureAttribute>& current);
  void playPurifying();
  std::optional<Offer> purifyOffer(bool forGold) const;
  void onRestore();

  int64_t shownTreasureId_ = 0;
  std::vector<TreasureAttribute> shownAttributes_;  // its further attributes, as the player sees them
  bool awaitsResult_ = false;  // the treasure is purified, and the server is about to deliver its new attributes
  std::vector<Line> lines_ = findNumbered<Line>("high", 4);
  Node& lock_ = find("high4/lock");
};
