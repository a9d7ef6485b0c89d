// Celestial soldiers: pieces fly to the two kinds that are recruited, and a full set makes a troop.
#pragma once
#include "game/proxy/events/general_and_soldier_proxy.h"
#include "modules/events/activity_module.h"

class GeneralAndSoldierPanel : public ActivityPanel {
 public:
  static constexpr auto NAME = "GeneralAndSoldierPanel";
  explicit GeneralAndSoldierPanel(const PanelPlace& place);

 private:
  static constexpr size_t LEFT = 0, RIGHT = 1;  // indices of the sides
  struct Side {
    Node& root;
    Sprite& figure = root.find("figure");
    Sprite& arm = root.find("plate/arm");
    Sprite& grade = root.find("plate/grade");
    Text& name = root.find("plate/nameTxt");
    Text& count = root.find("bar/num");
    ProgressBar& bar = root.find("bar/bar");
    Node& flight = root.find("flight");
    Node& arrival = root.find("effectEndPos");
    Node& feet = root.find("feet");
    Button& trainBtn = root.find("trainBtn");
    GeneralAndSoldierProxy::Pieces pieces = {};
  };
  void updateIfIdle();
  void onRecruited(const SoldierRecruit& recruit);
  WinningsShown onTrained(const SoldierTraining& training);
  void startAnew() override;
  void onShowHandler() override { updateIfIdle(); }
  void updateThisPanel();
  void drawSide(Side& side, const GeneralAndSoldierProxy::Pieces& pieces);
  void setBtn();  // draws the buttons that recruit, with their prices
  std::optional<Offer> recruitOffer(int times) const;
  std::optional<Offer> trainSoldiersOffer(int id) const;
  void onFigure(size_t sideIndex);
  void onHelp();
  void fly(size_t sideIndex, int pieces, int firstStart);  // firstStart: index of the first piece's start
  void land(Side& side, bool isLast);
  void onAllLanded();

  std::vector<Side> sides_ = findNumbered<Side>("side", 2);
  Button& recruitBtn_ = find("recruitBtn");
  Button& recruitTenBtn_ = find("recruitTenBtn");
};

using GeneralAndSoldierModule = ActivityScreenOf<ActivityDefine::LIMIT_JIANG_BING_ID, GeneralAndSoldierPanel>;
