#include "game/proxy/legion/legion_proxy.h"

struct LegionProxy::MineAnswer {
  int rs = 0;
  LegionMineInfo mineInfo;
  FIELDS(rs, mineInfo)
};

LegionProxy::LegionProxy() { onNet<220200>(&LegionProxy::onMine); }

void LegionProxy::resetAttr() {
  BasicProxy::resetAttr();
  mineInfo_ = {};
}

void LegionProxy::onMine(const MineAnswer& answer) {
  if (answer.rs != 0) return;
  mineInfo_ = answer.mineInfo;
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_INFO_UPDATE);
}
