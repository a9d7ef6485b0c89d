#include "game/proxy/game_proxys.h"
#include "game/proxy/player/honour_proxy.h"
#include "game/proxy/player/item_buff_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/promotion_proxy.h"
#include "game/proxy/player/rank_proxy.h"
#include "game/proxy/player/real_name_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/setting_proxy.h"
#include "game/proxy/player/skill_proxy.h"
#include "game/proxy/player/talent_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "game/proxy/player/vip_proxy.h"

void GameProxys::createPlayer() {
  // A line for each proxy of the subject.
  proxy<RoleProxy>();
  proxy<ItemProxy>();
  proxy<ItemBuffProxy>();
  proxy<FrameProxy>();
  proxy<PromotionProxy>();
  proxy<RankProxy>();
  proxy<RealNameProxy>();
  proxy<RedPointProxy>();
  proxy<SettingProxy>();
  proxy<SkillProxy>();
  proxy<TalentProxy>();
  proxy<TaskProxy>();
  proxy<TitleProxy>();
  proxy<VipProxy>();
}
