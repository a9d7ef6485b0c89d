// Celestial soldiers: pieces fly to the two kinds that are recruited, and a full set makes a troop.
#pragma once
#include "game/proxy/events/general_and_soldier_proxy.h"
#include "modules/events/activity_module.h"

class GeneralAndSoldierPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "GeneralAndSoldierPanel";
  explicit GeneralAndSoldierPanel(const PanelPlace& place);

 private:
  struct Side {
    Node& root;
    Sprite& figure = root.find("figure");
    Sprite& arm = root.find("plate/arm");
    Sprite& grade = root.find("plate/grade");
    Text& name = root.find("plate/nameTxt");
    Text& count = root.find("bar/num");
    ProgressBar& bar = root.find("bar/bar");
    Node& flight = root.find("flight");
    Node& end = root.find("effectEndPos");
    Node& feet = root.find("feet");
    Button& trainBtn = root.find("trainBtn");
    GeneralAndSoldierProxy::Pieces pieces = {};
  };
  void onNews();
  void onRecruited(const SoldierRecruit& recruit);
  Winnings onTrained(const SoldierTraining& training);
  void startAnew() override;
  void onShowHandler() override { onNews(); }
  void updateThisPanel();
  void setInfo(Side& side, const GeneralAndSoldierProxy::Pieces& pieces);
  void setBtn();
  std::optional<Offer> recruitsOffer(int times) const;
  std::optional<Offer> trainingOffer(int id) const;
  void onFigure(size_t side);
  void onHelp();
  void fly(size_t side, int pieces, int firstStart);  // firstStart: index of the first piece's start
  void land(Side& side, bool isLast);
  void onAnimated();

  std::vector<Side> sides_ = findNumbered<Side>("side", 2);
  Button& recruitBtn_ = find("recruitBtn");
  Button& recruitTenBtn_ = find("recruitTenBtn");
};

using GeneralAndSoldierModule = ActivityScreenOf<ActivityDefine::LIMIT_JIANG_BING_ID, GeneralAndSoldierPanel>;
