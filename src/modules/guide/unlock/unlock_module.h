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
  void onShow(const UnlockOpen& opened);

 private:
  void onHideHandler() override { stopLights(); }
  void onNext();
  void showNext();
  void leave();
  void shine();
  void glow();
  void stopLights();

  Node& slot = find("slot");
  Sprite& icon = find("slot/icon");
  Sprite& title = find("slot/title");
  Text& info = find("slot/infoTxt");
  Node& behind = find("slot/behind");
  Node& around = find("slot/around");
  Node& lightTop = find("slot/lightTop");
  Node& lightBottom = find("slot/lightBottom");
  Node& hint = find("hintTxt");
  std::deque<Row> waiting;  // the first one is shown
  bool isLocked = false;    // each function is read for a moment at least
  int guide = 0;            // the guide to what has opened
};

class UnlockModule : public BasicModule {
 public:
  UnlockModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override { turn_.end(); }
  EffectTurn turn_;
};
