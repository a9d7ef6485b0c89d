#include "game/effect_queue_manager.h"

#include "framework/timer_manager.h"
#include "game/game_ui.h"
#include "game/modules/war.h"
#include "platform/core/cause.h"
#include "platform/core/log.h"
#include "platform/core/until_restart.h"

struct EffectTurn::Effect {
  EffectQueueType type;
  Handler<void(const EffectTurn&)> play;
  ~Effect();

  // An effect that asks the player to tap must not lie under the mask that a guide puts up.
  bool takesTouches() const {
    return type == EffectQueueType::GET_REWARD_LIST || type == EffectQueueType::PUB_CARDS ||
           type == EffectQueueType::UNLOCK || type == EffectQueueType::GET_HERO || type == EffectQueueType::MessageBox;
  }
};

namespace {

using Effect = EffectTurn::Effect;

struct State : Owner {
  std::vector<std::shared_ptr<Effect>> waiting;  // in the order of playing
  std::vector<const Effect*> playing;            // more than one only while a player is guided
  bool isTimerSet = false;                       // the timer that calls playNext()
  TouchMask mask;                                // while an effect plays that no touch may disturb
  bool wasInBattle = false;                      // when playNext() was called last

  // While a player is guided, effects don't wait for each other: one that never ends would stop the guide.
  bool mustWait() const { return (isTimerSet || !playing.empty()) && !GameUi::current().isStartGuide(); }
  bool isComplete() const { return !isTimerSet && playing.empty() && waiting.empty(); }

  void playNextSoon() {
    if (mustWait()) return;
    isTimerSet = true;
    constexpr int pause = 100;  // ms
    TimerManager::addOnce(pause, handler(this, &State::playNext));
  }

  void playNext() {
    ScopedCause itsTurn({});  // an effect is played whatever the player has tapped since it was caused
    GameUi& ui = GameUi::current();
    std::erase_if(waiting, [](const auto& effect) { return !effect->play; });

    // A battle covers whatever an effect would show, and so does a question that the player reads.
    bool waitsForAnswer = !waiting.empty() && ui.isAnyBoxOpen();
    // Between two battles, or when the player watches one again, the screen closes for a moment.
    const bool isInBattle = ui.isModuleShow(Modules::BattleModule);
    const bool hasJustLeft = wasInBattle && !isInBattle;
    wasInBattle = isInBattle;
    if (waitsForAnswer || isInBattle || hasJustLeft) {
      // Under the mask the player couldn't leave the battle.
      mask.set(false);
      constexpr int closedFor = 50, pause = 300;  // ms
      TimerManager::addOnce(hasJustLeft ? closedFor : pause, handler(this, &State::playNext));
      return;
    }

    isTimerSet = false;
    std::shared_ptr<Effect> next;
    if (!waiting.empty()) {
      next = waiting.front();
      waiting.erase(waiting.begin());
      playing.push_back(next.get());
    }

    mask.set(ui.isStartGuide() && !playing.empty() && std::ranges::none_of(playing, &Effect::takesTouches));
    if (next) return next->play(EffectTurn(next));
    if (isComplete()) logger::info("~~~~~~~~~~~~特效队列播放结束~~~~~~~~~~~~~~~");
  }

  void end(const Effect& effect) {
    if (std::erase(playing, &effect) == 0) return;
    logger::error("~~~~~特效~completeEffect~类型：{}~~~~剩余特效:{}~~", int(effect.type), waiting.size());
    playNextSoon();
  }
};
UntilRestart<State> state;

}  // namespace

EffectTurn::Effect::~Effect() {
  if (state.exists()) state->end(*this);
}

void EffectTurn::end() const {
  if (!isOpen()) return;
  std::erase(state->waiting, effect_);
  state->end(*effect_);
}

bool EffectTurn::isOpen() const {
  if (!effect_ || !state.exists()) return false;
  return std::ranges::count(state->waiting, effect_) > 0 || std::ranges::count(state->playing, effect_.get()) > 0;
}

bool EffectQueueManager::isNext(EffectQueueType type) {
  return !state->waiting.empty() && state->waiting.front()->type == type;
}

EffectTurn EffectQueueManager::addEffect(EffectQueueType type, const Handler<void(const EffectTurn&)>& play,
                                         bool replace) {
  auto& waiting = state->waiting;
  if (replace && state->mustWait()) {
    auto same = std::ranges::find(waiting, type, &Effect::type);
    if (same != waiting.end()) waiting.erase(same);
  }

  auto effect = std::make_shared<Effect>(type, play);
  waiting.insert(std::ranges::upper_bound(waiting, type, {}, &Effect::type), effect);
  state->playNextSoon();
  logger::error("~~~~~添加特效~~类型：{}~~~剩余特效:{}~~~", int(type), waiting.size());
  return EffectTurn(effect);
}

EffectTurn EffectQueueManager::keepEffectsBack() {
  auto showNothing = handler([] {});  // doesn't end its turn: the caller does
  return addEffect(EffectQueueType::PUB_CARDS, showNothing);
}

void EffectQueueManager::removeWaiting(EffectQueueType type) {
  std::erase_if(state->waiting, [&](const auto& effect) { return effect->type == type; });
}

bool EffectQueueManager::isComplete() { return state->isComplete(); }

void EffectQueueManager::reset() {
  state->waiting.clear();
  endEffects();
}

void EffectQueueManager::endEffects() {
  std::erase_if(state->waiting, [](const auto& effect) { return effect->type != EffectQueueType::MessageBox; });
  state->playing.clear();
  state->isTimerSet = false;
  state->mask.set(false);
  logger::info("~~~~~~~~~~~~重连特效队列状态重置~~~~~~~~~~~~~~~");
  if (!state->waiting.empty()) state->playNextSoon();
}
