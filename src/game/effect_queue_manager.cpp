#include "game/effect_queue_manager.h"

#include "framework/timer_manager.h"
#include "game/game_ui.h"
#include "game/modules/war.h"
#include "platform/core/cause.h"
#include "platform/core/log.h"
#include "platform/core/until_restart.h"

struct EffectTurn::Show {
  EffectQueueType type;
  Handler<void(const EffectTurn&)> play;
  ~Show();

  // A show that asks the player to tap must not lie under the mask that a guide puts up.
  bool takesTouches() const {
    return type == EffectQueueType::GET_REWARD_LIST || type == EffectQueueType::PUB_CARDS ||
           type == EffectQueueType::UNLOCK || type == EffectQueueType::GET_HERO || type == EffectQueueType::MessageBox;
  }
};

namespace {

using Show = EffectTurn::Show;

struct State : Owner {
  std::vector<std::shared_ptr<Show>> waiting;  // in the order of playing
  std::vector<const Show*> playing;            // more than one only while a player is guided
  bool starting = false;
  bool masks = false;  // a show must not be disturbed

  // While a player is guided, effects don't wait for each other: one that never ends would stop the guide.
  bool mustWait() const { return (starting || !playing.empty()) && !GameUi::current().isStartGuide(); }
  bool isComplete() const { return !starting && playing.empty() && waiting.empty(); }
  void startSoon() {
    if (mustWait()) return;
    starting = true;
    TimerManager::addOnce(100, handler(this, &State::start));
  }
  void start() {
    ScopedCause itsTurn({});  // a show is played whatever the player has tapped since it was caused
    GameUi& ui = GameUi::current();
    std::erase_if(waiting, [](const auto& show) { return !show->play; });
    // A battle covers whatever an effect would show, and so does a question that the player reads.
    bool waitsForAnswer = !waiting.empty() && ui.isAnyBoxOpen();
    if (waitsForAnswer) ui.setMask(masks = false);  // the player couldn't answer under the mask
    if (waitsForAnswer || ui.isModuleShow(Modules::BattleModule)) {
      TimerManager::addOnce(300, handler(this, &State::start));
      return;
    }
    starting = false;
    std::shared_ptr<Show> next;
    if (!waiting.empty()) {
      next = waiting.front();
      waiting.erase(waiting.begin());
      playing.push_back(next.get());
    }
    const bool mustMask = ui.isStartGuide() && !playing.empty() && std::ranges::none_of(playing, &Show::takesTouches);
    // Others mask, too, and take the mask away when they are done: it is put up anew for each show that needs it.
    if (std::exchange(masks, mustMask) || mustMask) ui.setMask(mustMask);
    if (next) return next->play(EffectTurn(next));
    if (isComplete()) logger::info("~~~~~~~~~~~~特效队列播放结束~~~~~~~~~~~~~~~");
  }
  void end(const Show& show) {
    if (std::erase(playing, &show) == 0) return;
    logger::error("~~~~~特效~completeEffect~类型：{}~~~~剩余特效:{}~~", int(show.type), waiting.size());
    startSoon();
  }
};
UntilRestart<State> state;

}  // namespace

EffectTurn::Show::~Show() {
  if (state.exists()) state->end(*this);
}

void EffectTurn::end() const {
  if (!isOpen()) return;
  std::erase(state->waiting, show_);
  state->end(*show_);
}

bool EffectTurn::isOpen() const {
  if (!show_ || !state.exists()) return false;
  return std::ranges::count(state->waiting, show_) > 0 || std::ranges::count(state->playing, show_.get()) > 0;
}

bool EffectQueueManager::isNext(EffectQueueType type) {
  return !state->waiting.empty() && state->waiting.front()->type == type;
}

EffectTurn EffectQueueManager::addEffect(EffectQueueType type, const Handler<void(const EffectTurn&)>& play,
                                         bool replace) {
  auto& waiting = state->waiting;
  if (replace && state->mustWait()) {
    auto same = std::ranges::find(waiting, type, &Show::type);
    if (same != waiting.end()) waiting.erase(same);
  }
  auto show = std::make_shared<Show>(type, play);
  waiting.insert(std::ranges::upper_bound(waiting, type, {}, &Show::type), show);
  state->startSoon();
  logger::error("~~~~~添加特效~~类型：{}~~~剩余特效:{}~~~", int(type), waiting.size());
  return EffectTurn(show);
}

EffectTurn EffectQueueManager::hold() {
  return addEffect(EffectQueueType::PUB_CARDS, handler([] {}));
}

void EffectQueueManager::removeWaiting(EffectQueueType type) {
  std::erase_if(state->waiting, [&](const auto& show) { return show->type == type; });
}

bool EffectQueueManager::isComplete() { return state->isComplete(); }

void EffectQueueManager::reset() {
  state->waiting.clear();
  endShows();
}

void EffectQueueManager::endShows() {
  std::erase_if(state->waiting, [](const auto& show) { return show->type != EffectQueueType::MessageBox; });
  state->playing.clear();
  state->starting = state->masks = false;
  logger::info("~~~~~~~~~~~~重连特效队列状态重置~~~~~~~~~~~~~~~");
  GameUi::current().setMask(false);
  if (!state->waiting.empty()) state->startSoon();
}
