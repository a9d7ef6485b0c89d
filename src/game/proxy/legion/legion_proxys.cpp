#include "game/proxy/game_proxys.h"
#include "game/proxy/legion/legion_donation_proxy.h"
#include "game/proxy/legion/legion_help_proxy.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/legion/legion_shop_proxy.h"
#include "game/proxy/legion/legion_task_proxy.h"
#include "game/proxy/legion/legion_welfare_proxy.h"

void GameProxys::createLegion() {
  // A line for each proxy of the subject.
  proxy<LegionHelpProxy>();
  proxy<LegionProxy>();
  proxy<LegionDonationProxy>();
  proxy<LegionShopProxy>();
  proxy<LegionTaskProxy>();
  proxy<LegionWelfareProxy>();
}
