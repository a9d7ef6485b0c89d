// The player's heroes in a list, for a screen that keeps a "UIHeroPanel" in its layout: all of them to be trained, or those
// who can stand in the lineup to choose from. A tap shows the hero.
//
//   UIHeroPanel heroes_{*this, find("heroes")};
//   heroes_.updateView(UIHeroPanel::Mode::Battle, position);       // who is to stand there
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/heroes/hero_head.h"

class UIHeroPanel : public BasicComponent {
 public:
  enum class Mode { Train = 1, Battle };
  UIHeroPanel(BasicPanel& owner, Node& place, bool canResolve = false);

  // Shows the list. It follows the heroes by itself from then on, until it is hidden.
  void updateView(Mode mode = Mode::Train, int position = 1);
  Handler<void(const HeroInfo&)> onExpCard;  // called when the player taps experience cards

 private:
  struct HeroRow {
    Node& root;
    HeroHead head{root};
    Node& traits = root.find("traits");
    Text& num = root.find("numTxt");
    Text& info = root.find("infoTxt");
    Sprite& state = root.find("stateImg");
    Button& train = root.find("trainBtn");
    std::string guideName = {};  // under which the guide finds the button
  };
  std::vector<HeroInfo> heroes() const;
  void onHeroUpdate();
  void drawRow(HeroRow& row, const HeroInfo& hero, int index);
  void drawCard(HeroRow& row, const HeroInfo& card);
  void drawHero(HeroRow& row, const HeroInfo& hero);
  void onHero(const HeroInfo& hero);
  void onTrain(int64_t heroDbId);
  void onPlace(const HeroPlace& place);
  void onHeroNum();

  BasicPanel& owner_;
  bool canResolve_;
  Mode mode_{};
  int position_ = 1;
  ListView& list_ = find("list");
  Node& downPanel_ = find("downPanel");
};
