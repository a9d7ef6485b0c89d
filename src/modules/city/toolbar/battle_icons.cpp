#include "modules/city/toolbar/battle_icons.h"

#include <fmt/format.h>

#include "game/battle_door.h"
#include "game/proxy/war/legion_war_proxy.h"
#include "platform/scene/pictures.h"

namespace {

// The war of the legions has its icon before it begins, since legions sign up for it.
bool hasIcon(const ServerActivityInfo& activity) {
  return activity.type == ServerAction::LEGION_WAR ? activity.realState != LegionMeleeInfo::NONE
                                                   : activity.state == ServerActivityInfo::OPEN;
}

}  // namespace

BattleIcons::BattleIcons(Node& layout) : BasicComponent(layout) { update(); }

void BattleIcons::update() {
  size_t used = 0;
  for (const BattleDoor& door : BattleDoor::all()) {
    const ServerActivityInfo* activity = proxy<BattleActivityProxy>().getBattleActivityByType(door.kind);
    if (!activity || !hasIcon(*activity) || used == icons_.size()) continue;

    Icon& icon = icons_[used];
    ++used;
    icon.root.setVisible(true);
    bool isSignUp = door.kind == ServerAction::LEGION_WAR && activity->realState == LegionMeleeInfo::SIGN_UP;
    std::string_view picture = isSignUp ? "signUp" : door.picture;
    if (icon.picture != picture) {
      icon.picture = picture;
      icon.img.setPictures(Pictures::find(fmt::format("images/team/{}.png", picture)));
    }

    icon.name.setText(activity->name);
    onTap(icon.img, &BattleIcons::onIcon, door.kind);
  }
  for (size_t i = used; i < icons_.size(); ++i) icons_[i].root.setVisible(false);
}

Vec2 BattleIcons::nextPlace() const {
  auto used = std::ranges::count_if(icons_, [](const Icon& icon) { return icon.root.isVisible(); });
  float spacing = icons_[1].root.x() - icons_[0].root.x();
  return getPanelRoot().toWorld(icons_[0].root.position() + Vec2{spacing * float(used), 0});
}

void BattleIcons::onIcon(ServerAction kind) { BattleDoor::open(kind); }
