#include "game/function_web_manager.h"

#include "framework/value.h"
#include "game/game_config.h"
#include "platform/core/http.h"
#include "platform/core/log.h"
#include "platform/core/until_restart.h"

namespace {

struct State : Owner {
  Value functions;

  void onAnswer(const HttpAnswer& answer) {
    if (!answer.isOk()) return logger::info("!!!!获取FunctionWebManager失败!!!!!!");
    logger::info("!!!!获取功能开放信息成功info:{}!!!!!", answer.body);
    functions = jsonDecode(answer.body);
  }
};
UntilRestart<State> state;

}  // namespace

void FunctionWebManager::init() {
  const RunState& run = GameConfig::run();
  Http::get(GameConfig::build().admincenter_api_url,
            {{"plat_id", std::to_string(run.platformChanleId)},
             {"channel_id", std::to_string(run.channelId)},
             {"service", "Function.GetFunctionList"}},
            handler(&*state, &State::onAnswer));
}

bool FunctionWebManager::isFunctionOpen(std::string_view name) {
  const Value& open = state->functions[name];
  return !open || open.num() == 1;
}
