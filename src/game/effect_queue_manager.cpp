#include "game/effect_queue_manager.h"

#include "framework/timer_manager.h"
#include "game/game_ui.h"
#include "game/modules/war.h"
#include "platform/core/log.h"
#include "platform/core/per_run.h"

namespace {

struct Effect {
  EffectQueueType type;
  Handler<void()> play;
};

// What asks the player to tap: it must not lie under the mask that a guide puts up.
bool takesTouches(EffectQueueType type) {
  return type == EffectQueueType::GET_REWARD_LIST || type == EffectQueueType::PUB_CARDS ||
         type == EffectQueueType::UNLOCK || type == EffectQueueType::GET_HERO || type == EffectQueueType::MessageBox;
}

struct State : Owner {
  std::vector<Effect> waiting;  // in the order of playing
  EffectQueueType current{};
  bool running = false;  // a start is pending or an effect plays
  bool complete = true;

  // While a player is guided nothing waits for the playing effect: the guide must not hang on it.
  bool mustWait() const { return running && !GameUi::current().isStartGuide(); }
  void startSoon() {
    if (mustWait()) return;
    running = true;
    TimerManager::addOnce(100, handler(this, &State::start));
  }
  void start() {
    GameUi& ui = GameUi::current();
    std::erase_if(waiting, [](const Effect& e) { return !e.play; });
    // A battle covers whatever an effect would show, and a question must not take the place of one that is being read.
    bool isQuestion = !waiting.empty() && waiting.front().type == EffectQueueType::MessageBox;
    bool waitsForAnswer = isQuestion && ui.isAsking();
    if (waitsForAnswer) ui.setMask(false);  // or there would never be one
    if (waitsForAnswer || ui.isModuleShow(Modules::BattleModule)) {
      TimerManager::addOnce(300, handler(this, &State::start));
      return;
    }
    ui.setMask(ui.isStartGuide());
    if (waiting.empty()) {
      running = false;
      complete = true;
      logger::info("~~~~~~~~~~~~特效队列播放结束~~~~~~~~~~~~~~~");
      ui.setMask(false);
      return;
    }
    Effect effect = waiting.front();
    waiting.erase(waiting.begin());
    current = effect.type;
    if (takesTouches(current)) ui.setMask(false);
    effect.play();
  }
};
PerRun<State> state;

}  // namespace

void EffectQueueManager::addEffect(EffectQueueType type, const Handler<void()>& effect, bool replace) {
  auto& waiting = state->waiting;
  if (replace && state->mustWait()) {
    auto same = std::find_if(waiting.begin(), waiting.end(), [&](const Effect& e) { return e.type == type; });
    if (same != waiting.end()) waiting.erase(same);
  }
  auto later = [](EffectQueueType a, const Effect& b) { return a < b.type; };
  waiting.insert(std::upper_bound(waiting.begin(), waiting.end(), type, later), {type, effect});
  state->complete = false;
  state->startSoon();
  logger::error("~~~~~添加特效~~类型：{}~~~剩余特效:{}~~~", int(type), waiting.size());
}

void EffectQueueManager::completeEffect() {
  logger::error("~~~~~特效~completeEffect~类型：{}~~~~剩余特效:{}~~", int(state->current), state->waiting.size());
  state->running = false;
  state->startSoon();
}

void EffectQueueManager::removeEffectByType(EffectQueueType type) {
  std::erase_if(state->waiting, [&](const Effect& e) { return e.type == type; });
  completeEffect();
  logger::error("~~~~~~~~~清空特效完毕，重新触发~~~~~~~~~~~~~~~~~~");
}

bool EffectQueueManager::isComplete() { return state->complete; }

void EffectQueueManager::reset() {
  state->waiting.clear();
  state->running = false;
  state->complete = true;
  logger::info("~~~~~~~~~~~~重连特效队列状态重置~~~~~~~~~~~~~~~");
  GameUi::current().setMask(false);
}
