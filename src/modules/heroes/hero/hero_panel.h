// The six places of the lineup, and all about the hero on the chosen one. Cards slide in from the side that the player
// leafs to; what is said of the hero follows line by line.
#pragma once
#include "component/screen/basic_panel.h"
#include "component/widget/fact_line.h"
#include "component/widget/heroes/hero_post.h"
#include "component/widget/heroes/ui_hero_panel.h"
#include "modules/heroes/hero/treasure_slots.h"

class HeroPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroPanel";
  explicit HeroPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void onHideHandler() override;
  void updateView();
  void onClosePanelHandler() override;
  void showList(bool isShown);  // the list of heroes to choose from, in place of all else
  void closeList();
  bool isChoosing() const { return heroes_.getPanelRoot().isVisible(); }
  void drawPosts();
  // `direction`: the side from which the card slides in, -1 the left, 1 the right. 0: it is there at once.
  void choosePost(int post, int direction);
  void showArrows();
  void drawHero(const HeroInfo& hero);
  void slideCard(int direction);
  void showDetails(int direction);
  enum Turn { AT_ONCE, SLIDING };
  void leaf(int direction, Turn turn);  // to the next open place, or with -1 to the one before
  void showChangePanel();
  void onPlaced();
  const HeroInfo* chosenHero() const { return proxy<HeroProxy>().getHeroInfoWithPos(curPos_); }

  void onPost(int post);
  void onArrow(int direction);
  void onCard(const Tap& tap);
  FollowsFinger onSwipe(const TouchEvent& event);
  void onMiddle(const Tap& tap);
  void onTrain();
  void onChange() { showChangePanel(); }
  void onOrigins();
  void onRearrange();
  void onMansion();
  void onPokedex();
  void onTreasures();

  int curPos_ = 1;             // the chosen place
  int64_t shownHeroDbId_ = 0;  // of the hero on the card; 0: the place is empty
  int frontCard_ = 0;          // which of the two cards is seen
  // The list was opened for an empty place. If the player closes it without a choice, the next place is shown.
  bool wasPlaceEmpty_ = false;
  std::vector<HeroPost> posts_ = findNumbered<HeroPost>("topPanel/item", HeroProxy::ITEM_COUNT);
  Node& topPanel_ = find("topPanel");
  Node& middlePanel_ = find("middlePanel");
  Node& bottomPanel_ = find("bottomPanel");
  Node& content_ = find("middlePanel/content");
  Node& hint_ = find("pnlQingShangZhen");
  Node& leftBtn_ = find("middlePanel/leftBtn");
  Node& rightBtn_ = find("middlePanel/rightBtn");
  const float rightArrowX_ = rightBtn_.x();  // where the right arrow stands while there is a card
  struct Card {
    Node& root;
  };
  std::vector<Card> cards_ = findNumbered<Card>("middlePanel/content/panel", 2);
  const float cardHome_ = cards_[0].root.x();  // where the front card rests
  std::vector<FactLine> lines_ = findNumbered<FactLine>("middlePanel/content/item", 8);
  std::vector<Node*> details_;      // all that is said of the hero, in the order in which it follows his card
  std::vector<float> detailHomes_;  // where they stand when they rest
  UIHeroPanel heroes_{*this, find("heroes")};
  TreasureSlots treasures_{*this, middlePanel_};
};
