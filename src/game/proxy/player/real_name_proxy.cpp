#include "game/proxy/player/real_name_proxy.h"

#include "game/game_config.h"

namespace {
struct RealNameAnswer {
  int rs = 0;
  RealNameInfo info;
  FIELDS(rs, info)
};
}  // namespace

RealNameProxy::RealNameProxy() {
  onNet<460001>([](const RealNameAnswer& answer) {
    if (answer.rs == 0) GameConfig::run().isOpenRealNameVerify = answer.info.state != RealNameInfo::NOT_ASKED_FOR;
  });
}
