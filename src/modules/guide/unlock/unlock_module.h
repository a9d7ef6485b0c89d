// Announces what has just opened, one function after another, each until the next tap. It is an effect of the effect
// queue, which goes on when the module closes, whatever closes it.
#pragma once
#include <deque>

#include "component/screen/basic_module.h"
#include "framework/table.h"
#include "game/proxy/player/unlocked.h"

class UnlockNewPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "UnlockNewPanel";
  explicit UnlockNewPanel(const PanelPlace& place);
  void setSubject(const UnlockOpen& opened);

 private:
  void onHideHandler() override { stopLights(); }
  void onNext();
  void showNext();
  void leave();
  void shine();
  void glow();
  void stopLights();

  Sprite& icon_ = find("slot/icon");
  Sprite& title_ = find("slot/title");
  Text& info_ = find("slot/infoTxt");
  Node& behind_ = find("slot/behind");
  Node& around_ = find("slot/around");
  Node& lightTop_ = find("slot/lightTop");
  Node& lightBottom_ = find("slot/lightBottom");
  Node& hint_ = find("hintTxt");
  std::deque<Row> functions_;  // the one that is shown now, and those that follow
  // Taps don't count yet, so that the player reads each function for a moment.
  bool isLocked_ = false;
  int guide_ = 0;  // of the first function that has one; 0: none so far
};

class UnlockModule : public BasicModule {
 public:
  UnlockModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override { turn_.end(); }

  EffectTurn turn_;
};
