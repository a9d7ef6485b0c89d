// Announces the functions that have just opened, one after another, each until the next tap. The module takes a turn in
// the effect queue: the next effect plays when it closes.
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
  void closeAndStartGuide();
  void lightUpIcon();
  void lightUpFrame();
  void stopLights();

  Sprite& icon_ = find("slot/icon");
  Sprite& title_ = find("slot/title");
  Text& info_ = find("slot/infoTxt");
  Node& behindIcon_ = find("slot/behind");
  Node& aroundIcon_ = find("slot/around");
  Node& lightTop_ = find("slot/lightTop");
  Node& lightBottom_ = find("slot/lightBottom");
  Node& hint_ = find("hintTxt");
  std::deque<Row> functions_;  // the one that is shown now, and those that follow
  bool ignoresTaps_ = false;   // for a moment, so that the player reads each function
  int guideId_ = 0;            // of the first function that has a guide; 0: none so far
};

class UnlockModule : public BasicModule {
 public:
  UnlockModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onHideModule() override { effectTurn_.end(); }

  EffectTurn effectTurn_;
};
