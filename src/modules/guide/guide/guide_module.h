// Lies over all screens while a guide runs and takes every touch, so that the player acts only through the guide's
// steps. If a step's target doesn't come, the guide goes on without it, so that the player is never stuck.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/question.h"
#include "modules/guide/guide/guide_talk.h"
#include "platform/scene/button.h"

class GuidePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GuidePanel";
  explicit GuidePanel(const PanelPlace& place);
  void beginStep();  // the one that the guide has come to

 private:
  // How far a step is. WAITING: its widget isn't there yet. FOUND: it is, and the step is about to be shown.
  enum class State { WAITING, FOUND, SHOWN, DONE };
  // CLAIM: a click that takes the main task's reward. SCROLL: the city moves. PLOT: people talk. JUMP: a screen opens.
  enum class Kind { CLICK, CLAIM, SCROLL, PLOT, JUMP, BATTLE };

  static Kind kindOf(std::string_view name);
  void onHideHandler() override;
  bool isPressStep() const { return kind_ == Kind::CLICK || kind_ == Kind::CLAIM; }

  // Called again and again while a step is under way: looks for its target, shows it, and notices when it is done.
  void updateStep();
  bool isStepDone() const;
  void followWidget(Node* widget);
  void waitForWidget();
  void leaveStuckStep();
  void goTo(int step);
  // Does this step in place of the present one, which can't be done now.
  void detourTo(int step);
  int& detours();  // how often the present step was left for another
  void showStep(Node* widget);
  void finishStep();

  void onTouch();
  void pressWidget();
  void onSkip();
  std::optional<Offer> skipOffer() const;  // the question whether the guide shall end

  Vec2 centreOf(const Node& widget) const { return getPanelRoot().toLocal(widget.toWorld(widget.middle())); }
  Node* target() const;
  void placeSkipButton(const Node* target);
  bool bringCityTo(Node& widget);
  void startRing(const Node& widget);
  void moveRing(Node& widget);
  void showHint();
  void scrollCity(Node& building);
  void awaitBattle();
  void onBattleEnd() { isBattleOver_ = true; }
  void sayNextLine();

  GuideTalk talk_{getPanelRoot()};
  Node& marker_ = find("marker");
  Node& ring_ = find("marker/ring/light");
  Node& hintBg_ = find("marker/hintBg");
  Text& hint_ = find("marker/hintTxt");
  Button& skipBtn_ = find("skipBtn");

  Row step_;
  Kind kind_{};
  State state_ = State::DONE;
  double timeInState_ = 0;                      // ms, without the time in which the guide was held up
  std::map<std::pair<int, int>, int> detours_;  // by guide and step
  float ringSpeed_ = 0;                         // in canvas units a second; 0: the ring is on its widget
  bool isBattleOver_ = false;                   // the server knows that the player has seen the battle's end
};

class GuideModule : public BasicModule {
 public:
  GuideModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
  void onOpenedAgain(const ExtraMsg& extraMsg) override;
};
