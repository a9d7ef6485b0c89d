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

  // Starts a guide, and returns whether it runs now. `ended` is called when it ends, however that comes.
  enum class IfSeen { SKIP, REPEAT };  // what becomes of a guide that the player has seen
  static bool trigger(int guideId, IfSeen ifSeen = IfSeen::SKIP, const Handler<void()>& ended = {});
  static void triggerNext(int guideId);  // even if seen, after the guide that runs now if there is one
  static void onEnterScene();            // also after the link was lost: an interrupted first guide goes on
  static void askNewPlayerGift();        // asks for the new player's gift, unless a guide leads to it

  // A new player's story and first guide begin once he has his name. awaitRole notes on the device that he has asked
  // for one, since the answer may be lost with the link, or come when the client is closed.
  static void awaitRole();
  static bool beginStory();  // false: he has no name yet, or is no newcomer any more

  // Whether it has to wait: for the story, a battle, a question, an effect that fills the screen, or the link.
  static bool isHeldUp();
  static bool hasLink();  // false from a lost link until the player has logged in again

  static Row getStep();                     // none between two steps
  static Row getPreviousStep();             // none before the first
  static Row getNextStep();                 // none after the last
  static bool isGranted(const Row& step);   // the player has what it asks for: the building's level, the trained men
  static bool isStillTraining();            // the previous step pressed to speed an order up, and the server refused
  static void beginPress();                 // what the step points at is about to be pressed, which may send a request
  static bool noteAnswer();                 // to that request, so that the step isn't repeated; false: none yet
  static bool isRefused();                  // the previous step has pressed something, and the player has what he had
  static void nextAction();                 // the step is done
  static void goTo(int step);               // back to a step that leads to a missing target, or on without it
  static void openScreen(const Row& step);  // the one with the step's target
  static void skipGuide();
  static void finalize();  // the player leaves the game world; what was stored of the guide stays
};
