// What both tabs have in common: the treasure, and shows that wait for their turn on the screen.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/effect_turn.h"
#include "game/proxy/gear/hero_treasure_proxy.h"

class TreasureTab : public BasicPanel {
 public:
  explicit TreasureTab(const PanelPlace& place) : BasicPanel(place) {}
  void endShow();  // whatever is left of the show

 protected:
  const TreasureInfo* treasure() const;
  int part() const;  // 0 weapon, 1 horse
  void showTreasure(const TreasureInfo& treasure);

  void queueShow(const Handler<void(const EffectTurn&)>& show);
  bool isShowing() const { return turn_.isOpen(); }  // or about to show something
  // Plays an effect over the treasure. The show ends with it.
  void playLast(const char* effect);
  virtual void onShowEnded() {}

 private:
  void onHideHandler() override { endShow(); }
  EffectTurn turn_;
};
