// Full-screen effects play one after another: a level-up, rewards flying into the bag, a new hero ...
//
//   EffectQueueManager::addEffect(EffectQueueType::LEVEL_UP, handler(this, &X::playLevelUp));
//
//   void X::playLevelUp(const EffectTurn& turn) {
//     Effects::play("light", room(), {.onComplete = handler([turn] { turn.end(); })});
//   }
//
// The next one plays when the turn has ended: with `end()`, or when no copy of it is left. So an effect that goes on in
// a message box (MessageBox::effectTurn), a module or another animation hands its turn to that. To be able to break an
// effect off, keep the turn that addEffect returns, and end it. An effect whose owner is gone is skipped.
#pragma once
#include "game/effect_turn.h"
#include "platform/core/handler.h"

// Of the waiting effects the one with the lowest type plays next.
enum class EffectQueueType {
  PUB_CARDS,  // also for whatever else keeps the other effects back
  LEVEL_UP,
  GET_REWARD,
  TREASURE_ADVANCE,
  WELCOME,
  CAPACTITY,
  DUNGEON_STAR,
  GET_REWARD_LIST,
  UNLOCK,
  GET_HERO,
  MessageBox,
};

class EffectQueueManager {
 public:
  // `replace`: in place of a waiting effect of the same type, if there is one. A guided player sees both.
  static EffectTurn addEffect(EffectQueueType type, const Handler<void(const EffectTurn&)>& play, bool replace = false);
  // Keeps all effects back until this turn ends, so that none covers what the player looks at.
  [[nodiscard]] static EffectTurn keepEffectsBack();
  static void removeWaiting(EffectQueueType type);
  static bool isNext(EffectQueueType type);  // an effect of this type is the next to play
  static bool isComplete();                  // nothing plays and nothing waits

  static void reset();  // drops all effects, since a new game state begins
  // Drops the effects since the player has logged in again. Questions and notices that wait still come.
  static void endEffects();
};
