// The souls of a general: their levels raise what he is worth, and cost the points that his own levels have brought.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/question.h"
#include "game/proxy/gear/equip_proxy.h"

class EquipSoulModule : public BasicModule {
 public:
  EquipSoulModule();
  int generalId() const { return generalId_; }

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  int generalId_ = 0;
};

class EquipSoulPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EquipSoulPanel";
  explicit EquipSoulPanel(const PanelPlace& place);

 private:
  static constexpr int POINTS = 5;  // of a soul: each level lights one more. After the last, they begin anew
  struct Point {
    Sprite& root;
  };
  struct Link {
    Sprite& root;
    ProgressBar& bar = root.find("bar");
  };
  struct Line {
    Node& root;
    Sprite& title = root.find("titleImg");
    Text& level = root.find("lvTxt");
    Text& info = root.find("infoTxt");
    Point points[POINTS] = {{root.find("point1")},
                            {root.find("point2")},
                            {root.find("point3")},
                            {root.find("point4")},
                            {root.find("point5")}};
    Link links[POINTS - 1] = {{root.find("link1")}, {root.find("link2")}, {root.find("link3")}, {root.find("link4")}};
  };
  void onSoulRaised(int soulId);
  void refresh();
  void onShowHandler() override;
  int generalId() const { return module<EquipSoulModule>().generalId(); }
  const GeneralInfo* shownGeneral() const { return proxy<EquipProxy>().getInfoById(generalId()); }
  void draw();
  void drawSoul(Line& line, const GeneralSoul& soul);
  std::optional<Offer> nextLevelOffer(int soulId) const;
  std::optional<Offer> resetOffer() const;

  std::vector<GeneralSoul> shownSouls_;  // the souls as the player sees them
  EquipProxy::Bonuses bonuses_;          // what all of them add together
  bool isLinkFilling_ = false;           // the link to a soul's new point, which isn't lit yet
  Text& name_ = find("facts/nameTxt");
  Text& level_ = find("facts/lvTxt");
  Text& pointsLeft_ = find("facts/pointsTxt");  // what the general can still spend on his souls
  ListView& list_ = find("list");
  Button& resetBtn_ = find("resetBtn");
};
