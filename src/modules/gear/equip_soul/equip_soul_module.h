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
  static constexpr int GROUP = 5;  // a soul's points, which light up level by level and then begin anew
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
    Point points[GROUP] = {{root.find("point1")},
                           {root.find("point2")},
                           {root.find("point3")},
                           {root.find("point4")},
                           {root.find("point5")}};
    Link links[GROUP - 1] = {{root.find("link1")}, {root.find("link2")}, {root.find("link3")}, {root.find("link4")}};
  };
  void onSoulRaised(int soul);
  void refresh();
  void onShowHandler() override;
  const GeneralInfo* general() const { return proxy<EquipProxy>().getInfoById(generalId_); }
  void draw();
  void drawSoul(Line& line, const GeneralSoul& soul);
  std::optional<Offer> nextLevelOffer(int soul) const;
  std::optional<Offer> resetOffer() const;

  int generalId_ = 0;
  std::vector<GeneralSoul> drawn_;  // the souls as the player sees them
  EquipProxy::Bonuses plus_;        // what all of them add together
  bool isRising_ = false;           // the link to a soul's new point fills
  Text& name_ = find("facts/nameTxt");
  Text& level_ = find("facts/lvTxt");
  Text& points_ = find("facts/pointsTxt");
  ListView& list_ = find("list");
  Button& resetBtn_ = find("resetBtn");
};
