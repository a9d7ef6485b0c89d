#include "component/widget/heroes/hero_hall_room.h"

#include "game/game_config.h"
#include "game/game_ui.h"
#include "game/module_jump_manager.h"
#include "game/modules/heroes.h"
#include "game/proxy/heroes/hero_proxy.h"
#include "game/text_words.h"

bool hasHeroHallRoomOrSay(const Handler<void()>& leave) {
  if (proxy<HeroProxy>().getAllHeroNum() < GameConfig::heroMaxNum) return true;

  auto toHall = handler([leave] {
    leave();
    ModuleJumpManager::jump(Modules::HeroHallModule);
  });
  GameUi::current().showMessageBox({.content = TextWords::get(290063), .onOk = toHall});  // 将军府已满，是否前往整理？
  return false;
}

bool hasRoomOrSay(const std::vector<RewardItem>& gain) {
  return !lookUp(gain, int(GamePowerConfig::Hero), &RewardItem::power) || hasHeroHallRoomOrSay();
}
