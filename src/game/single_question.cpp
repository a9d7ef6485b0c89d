#include "game/single_question.h"

#include "framework/app_event.h"
#include "platform/core/clock.h"
#include "platform/core/per_run.h"

namespace {

struct State : Owner {
  std::map<int, std::map<std::string, double>> waiting;  // by command and body: since when

  State() {
    MsgCenter::addEventListener(AppEvent::NET_FAIL_CONNECT, handler(this, [this] {
                                  for (auto& [command, questions] : waiting) questions.clear();
                                }));
  }
  std::map<std::string, double>& of(int command) {
    auto [found, isNew] = waiting.try_emplace(command);
    if (isNew)
      MsgCenter::addEventListener(NetEvent<Message>(command),
                                  handler(this, [this, command](const Message&) { waiting[command].clear(); }));
    return found->second;
  }
};
PerRun<State> state;

}  // namespace

bool SingleQuestion::begins(int command, const std::string& body) {
  constexpr double patience = 5;  // s; then the question counts as lost
  auto [since, isNew] = state->of(command).try_emplace(body, Clock::seconds());
  if (!isNew && Clock::seconds() - since->second < patience) return false;
  since->second = Clock::seconds();
  return true;
}
