#include "modules/city/toolbar/battle_icons.h"

#include <fmt/format.h>

#include "game/game_ui.h"
#include "game/modules.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/legion_war_proxy.h"
#include "platform/scene/pictures.h"

namespace {

struct Entry {
  ServerAction kind;
  const char* picture;
  std::string_view module;
  int needs = 0;  // a function that must be unlocked
};
constexpr Entry entries[] = {{ServerAction::LEGION_WAR, "battlefield", Modules::WarlordsModule.name},
                             {ServerAction::PROVINCIAL_EXAM, "keju", Modules::ProvincialExamModule.name},
                             {ServerAction::PALACE_EXAM, "keju", Modules::PalaceExamModule.name},
                             {ServerAction::REBELS, "dijunlaixi", Modules::RebelsModule.name},
                             {ServerAction::WORLD_BOSS, "boss", Modules::WorldBossModule.name},
                             {ServerAction::EMPEROR_CITY, "huangcheng", Modules::EmperorCityModule.name},
                             {ServerAction::LORDCITY_BATTLE, "lordcity", Modules::LordCityModule.name, 57}};

constexpr int signUp = 1;  // the legion war's first state

bool isOpen(const ServerActivityInfo& activity) {
  return activity.type == ServerAction::LEGION_WAR ? activity.realState != 0
                                                   : activity.state == ServerActivityInfo::OPEN;
}

}  // namespace

BattleIcons::BattleIcons(Node& layout) : BasicComponent(layout) {
  for (int i = 0; i < int(icons.size()); ++i) onTap(icons[size_t(i)].img, &BattleIcons::onIcon, i);
  update();
}

void BattleIcons::update() {
  size_t used = 0;
  for (const Entry& entry : entries) {
    const ServerActivityInfo* activity = proxy<BattleActivityProxy>().getBattleActivityByType(entry.kind);
    if (!activity || !isOpen(*activity) || used == icons.size()) continue;
    Icon& icon = icons[used++];
    icon.root.setVisible(true);
    bool isSignUp = entry.kind == ServerAction::LEGION_WAR && activity->realState == signUp;
    std::string_view picture = isSignUp ? "signUp" : entry.picture;
    if (icon.picture != picture) {
      icon.picture = picture;
      icon.img.setPictures(Pictures::find(fmt::format("images/team/{}.png", picture)));
    }
    icon.name.setText(activity->name);
    icon.kind = entry.kind;
  }
  for (size_t i = used; i < icons.size(); ++i) icons[i].root.setVisible(false);
}

void BattleIcons::onIcon(int icon) {
  ServerAction kind = icons[size_t(icon)].kind;
  if (kind == ServerAction::LEGION_WAR) return proxy<LegionWarProxy>().open();
  const Entry& entry = *std::ranges::find(entries, kind, &Entry::kind);
  if (!entry.needs || proxy<RoleProxy>().isFunctionUnLock(entry.needs))
    GameUi::current().openModule({std::string(entry.module)});
}
