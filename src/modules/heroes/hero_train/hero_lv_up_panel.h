// A hero rises by what he is fed: experience cards, or other heroes. The longer a button is held, the more he eats.
// Meanwhile the page shows what it would bring.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/question.h"
#include "component/widget/tab_strip.h"
#include "game/proxy/heroes/hero_proxy.h"

struct TouchEvent;

class HeroLvUpPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroLvUpPanel";
  explicit HeroLvUpPanel(const PanelPlace& place);

 private:
  void lvUpSuccess();  // called at every change of heroes, since this one may have risen
  struct Cell {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Button& use = root.find("useBtn");
  };
  enum List { CARDS, HEROES };
  void onRoleUpdate();

  void onShowHandler() override;
  void onHideHandler() override { endHold(); }
  void draw();
  void drawFood();
  void drawCell(Cell& cell, const HeroInfo& food);
  std::vector<HeroInfo> listedFood() const;  // cards or heroes, as the player has chosen
  void preview(int64_t addExp);              // shows what this much more experience would bring

  FollowsFinger onSwipe(const TouchEvent& event);
  void showArrows();
  void leaf(int direction);                   // to the next hero, or with -1 to the one before
  int64_t heroBeside(int direction) const;    // the heroDbId of that hero; 0: there is none
  std::vector<int64_t> heroesToLeaf() const;  // their heroDbIds, in the order in which the player leafs through them

  void onUse(int64_t foodDbId, const TouchEvent& event);
  void eatPortion();  // called again and again while the button is held
  void endHold();     // forgets what the hero has eaten
  void finishMeal();  // sends what he has eaten; if it is dear, only when the player agrees
  struct Meal {
    int64_t heroDbId = 0;  // who eats
    HeroUse food;
  };
  std::optional<Offer> dearMealOffer(const Meal& meal);
  void send(const Meal& meal);

  struct Hold {
    int64_t foodDbId = 0;  // heroDbId of what the hero eats while the button is held; 0: nothing
    int eaten = 0;         // how many he has eaten. They are sent together, when the button is let go or he rises
    double since = 0;      // when the button was pressed, in seconds of Clock::secondsAwake()
  } hold_;

  // The hero as the player sees him. If the same one has a higher level at the next change, that is celebrated.
  int64_t shownHeroDbId_ = 0;
  int shownLevel_ = 0;

  Node& card_ = find("card");
  Node& gains_ = find("gains");
  Node& maxLvImg_ = find("maxLvImg");
  Node& leftBtn_ = find("leftBtn");
  Node& rightBtn_ = find("rightBtn");
  Text& level_ = find("level");
  Text& addedLevels_ = find("more");
  ProgressBar& bar_ = find("bar/bar");
  ProgressBar& nextBar_ = find("bar/next");
  ListView& list_ = find("list");
  TabStrip& lists_ = TabStrip::on(find("lists"));
};
