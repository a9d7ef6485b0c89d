// A hero in full: portrait, name, stars and power before a hanging in the colour of his quality. It fills the place that
// a layout keeps for it.
//
//   UIHeroCard::on(find("card")).updateData({.heroId = hero.heroId, .starNum = hero.heroStar, .fightting = power});
#pragma once
#include <string>

#include "component/screen/basic_component.h"
#include "platform/scene/button.h"

struct HeroCardData {
  int heroId = 0;
  int starNum = 0;       // how many stars are lit
  double fightting = 0;  // his power, on a badge; 0: no badge
  // Leaves out the light of his quality, as screens with many cards do.
  bool isDisableCCB = false;
};

class UIHeroCard : public BasicComponent {
 public:
  static UIHeroCard& on(Node& holder) { return holder.getOrAttach<UIHeroCard>(); }
  void updateData(const HeroCardData& data);
  void setBtnCommentVisible(bool visible) { commentBtn_.setVisible(visible); }

  explicit UIHeroCard(Node& holder);  // made by on()

 private:
  void showLight(const std::string& effect);
  void onComment();

  int heroId_ = 0;
  std::string lightEffect_;  // the one that plays now
  Node& light_ = find("light");
  Node& power_ = find("power");
  Button& commentBtn_ = find("commentBtn");
};
