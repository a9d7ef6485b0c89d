// What both tabs have in common: the treasure, and effects that wait for their turn on the screen.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/effect_turn.h"
#include "game/proxy/gear/hero_treasure_proxy.h"

class TreasureTab : public BasicPanel {
 public:
  explicit TreasureTab(const PanelPlace& place) : BasicPanel(place) {}
  void endEffects();  // whatever is left of them

 protected:
  const TreasureInfo* treasure() const;
  int part() const;  // 0 weapon, 1 horse
  void showTreasure(const TreasureInfo& treasure);

  void queueEffect(const Handler<void(const EffectTurn&)>& play);
  bool isPlaying() const { return turn_.isOpen(); }  // or about to
  // Plays an effect over the treasure, the last one of its turn.
  void playLast(const char* effect);
  virtual void onEffectsEnded() {}

 private:
  void onHideHandler() override { endEffects(); }
  EffectTurn turn_;
};
