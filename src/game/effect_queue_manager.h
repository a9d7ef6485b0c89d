// Full-screen effects play one after another: a level-up, rewards flying into the bag, a new hero ...
//
//   EffectQueueManager::addEffect(EffectQueueType::LEVEL_UP, handler(this, &X::playLevelUp));
//
//   void X::playLevelUp(const EffectTurn& turn) {
//     Effects::play("light", room(), {.onComplete = handler([turn] { turn.end(); })});
//   }
//
// The next one plays when the turn has ended: with `end()`, or when nobody holds it any more. So whoever plays on hands
// it to what he plays, to the box that asks (MessageBox::turn) or to the module that opens. An effect that its owner may
// break off keeps the turn that addEffect yields, and ends that. An effect whose owner has gone is passed over.
#pragma once
#include "game/effect_turn.h"
#include "platform/core/handler.h"

// Of the waiting effects the one with the lowest type plays next.
enum class EffectQueueType {
  LEVEL_UP = 1,
  GET_REWARD,
  TREASURE_ADVANCE,
  WELCOME,
  CAPACTITY,
  DUNGEON_STAR,
  GET_REWARD_LIST,
  PUB_CARDS,
  UNLOCK,
  GET_HERO,
  MessageBox,
};

class EffectQueueManager {
 public:
  // `replace`: takes the place of a waiting effect of the same type.
  static EffectTurn addEffect(EffectQueueType type, const Handler<void(const EffectTurn&)>& play, bool replace = false);
  static void removeWaiting(EffectQueueType type);
  static bool isNext(EffectQueueType type);  // such a one waits in front
  static bool isComplete();  // nothing plays and nothing waits
  static void reset();       // a new game state, a new login snapshot
};
