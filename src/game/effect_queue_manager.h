// Full-screen effects play one after another: a level-up, rewards flying into the bag, a new hero ...
//
//   EffectQueueManager::addEffect(EffectQueueType::UNLOCK, handler(this, &X::playUnlock, level));
//
// The handler plays its effect and calls completeEffect() when that has ended. An effect whose owner has gone is
// passed over.
#pragma once
#include "game/game_ui.h"

// The lowest waiting one plays next.
enum class EffectQueueType {
  LEVEL_UP = 1,
  GET_REWARD,
  TREASURE_ADVANCE,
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
  static void addEffect(EffectQueueType type, const Handler<void()>& effect, bool replace = false);
  static void completeEffect();
  // For an effect that is a module, which completes it when it closes. One that can't be shown is passed over.
  template <class P>
  static void playModule(ModuleName<P> name, const std::type_identity_t<P>& data) {
    GameUi::current().openModule(name, data);
    if (!GameUi::current().isModuleShow(name.name)) completeEffect();
  }
  static void removeEffectByType(EffectQueueType type);  // the waiting ones; the playing one counts as complete
  static bool isComplete();                              // nothing plays and nothing waits
  static void reset();                                   // a new game state, a new login snapshot
};
