// What both tabs have in common: the treasure, and effects that wait for their turn on the screen.
#pragma once
#include "component/screen/basic_panel.h"
#include "game/effect_turn.h"
#include "game/proxy/gear/hero_treasure_proxy.h"

class TreasureTab : public BasicPanel {
 public:
  explicit TreasureTab(const PanelPlace& place) : BasicPanel(place) {}
  void endEffects();  // also those that still wait for their turn

 protected:
  const TreasureInfo* getTreasure() const;
  int part() const;  // which of the hero's slots the treasure is for: 0 the weapon's, 1 the horse's
  void showTreasure(const TreasureInfo& treasure);

  void queueEffect(const Handler<void(const EffectTurn&)>& play);
  bool isPlaying() const { return effectTurn_.isOpen(); }  // an effect plays, or waits for its turn
  // Plays an effect over the treasure. When it has ended, the turn is over, and other effects may play.
  void playLast(const char* effect);
  virtual void onEffectsEnded() {}

 private:
  void onHideHandler() override { endEffects(); }
  EffectTurn effectTurn_;
};
