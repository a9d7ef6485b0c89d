// Takes a new player by the hand: which guide runs, at which of its steps (GuideActionConfig), and where an interrupted
// one goes on. The GuideModule shows the step and presses what it points at. One guide runs at a time.
#pragma once
#include "framework/table.h"
#include "platform/core/handler.h"

class GuideManager {
 public:
  // A new player's first guide, at whose end he gets his gift. 101 to 103 belong to earlier versions.
  static constexpr int EndGuideId = 104;
  static int getCurGuideId();  // 0: none runs
  static bool isStartGuide() { return getCurGuideId() != 0; }

  // Starts a guide, and returns whether it runs now. `onEnd` is called when it ends, however that comes.
  enum class IfSeen { SKIP, REPEAT };  // what becomes of a guide that the player has seen
  static bool trigger(int guideId, IfSeen ifSeen = IfSeen::SKIP, const Handler<void()>& onEnd = {});
  // Starts a guide even if the player has seen it. If another one runs now, it waits for its end.
  static void triggerNext(int guideId);
  // The game world is on screen, perhaps again after the link was lost: an interrupted first guide goes on.
  static void onEnterScene();
  // Asks the server for the new player's gift, unless a guide runs, which leads to it.
  static void askNewPlayerGift();

  // A new player's story and first guide begin once he has his name. awaitRole notes on the device that he has asked
  // for one, since the answer may be lost with the link, or come when the client is closed.
  static void awaitRole();
  static bool beginStory();  // false: the player has no name yet, or is no newcomer

  // Whether the guide has to wait: for the story, a battle, a question, an effect that fills the screen, or the link.
  static bool isHeldUp();
  static bool hasLink();  // false from a lost link until the player has logged in again

  static Row getStep();          // none between two steps
  static Row getPreviousStep();  // none before the first
  static Row getNextStep();      // none after the last

  // Whether the player has what the step asks him to get: a building's level, or trained soldiers.
  static bool isGranted(const Row& step);
  // The previous step pressed a button to speed an order up, the server has refused, and the order still runs.
  static bool isStillTraining();

  // The button that a step points at is about to be pressed, which may send a request.
  static void beginPress();
  // Whether that request has its answer. If so, a later login doesn't repeat the step.
  static bool noteAnswer();
  // Whether the previous step has pressed a button, and the player has only what he had before.
  static bool isRefused();

  static void nextAction();  // the step is done
  // The step's target is missing. Goes back to a step that leads to it, or on to a later one.
  static void goTo(int step);
  static void openScreen(const Row& step);  // opens the screen on which the step's target is
  static void skipGuide();
  static void finalize();  // the player leaves the game world, but what was stored of the guide stays
};
