#include "modules/world/map/march_lines.h"

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "game/proxy/war/city_war_proxy.h"
#include "game/proxy/war/emperor_city_proxy.h"
#include "modules/world/map/map_def.h"
#include "platform/core/clock.h"
#include "platform/scene/action.h"

namespace {

constexpr int kFrontZ = 100'000'000;

std::string_view effectOf(March march) {
  switch (march) {
    case March::ATTACK:
      return "rgb-shijie-jingong";
    case March::GO_HELP:  // on the way to an ally's city
      return "rgb-shijian-qianwan";
    case March::HELP_OTHER:  // stands by there
      return "rgb-shijie-zhufang";
    default:
      return "";
  }
}

}  // namespace

MarchLines::MarchLines(WorldMapFloor& floor) : floor_(floor) {
  MsgCenter::addEventListener(AppEvent::PROXY_ROADS_UPDATE, handler(this, &MarchLines::updateLines));
}

void MarchLines::updateLines() {
  const auto& marches = proxy<RoadProxy>().getMarches();
  auto isGone = [&](const auto& line) { return std::ranges::count(marches, line.first, &MarchLineInfo::teamId) == 0; };
  std::erase_if(lines_, isGone);

  for (const MarchLineInfo& march : marches) {
    if (march.hasArrived()) {
      lines_.erase(march.teamId);
      continue;
    }
    auto& line = lines_[march.teamId];
    if (line && line->info() == march) continue;
    if (!line) line = std::make_unique<MarchLine>(floor_);
    line->setInfo(march);
  }
}

void MarchLines::draw(const Rect& seen) {
  std::erase_if(lines_, [](const auto& line) { return line.second->info().hasArrived(); });
  for (const auto& [team, line] : lines_) line->draw(seen);
}

// ---- marks

void MarchLines::updateMarks() {
  std::map<MarkKey, std::unique_ptr<Mark>> newMarks;
  for (const auto& [id, team] : proxy<MarchProxy>().getTaskTeamInfo()) {
    MarkKey key{id, team.type, {team.x, team.y}};
    auto before = marks_.extract(key);
    std::unique_ptr<Mark> mark = before ? std::move(before.mapped()) : makeMark(team.type, {team.x, team.y});
    if (!mark) continue;
    mark->arrives = Clock::preciseNow() + double(proxy<MarchProxy>().getMarchRemainTime(id));
    newMarks[key] = std::move(mark);
  }

  constexpr double clockGap = 3;  // s that the server's clock and ours may differ
  for (auto& [key, oldMark] : marks_) {
    bool hasArrived = std::abs(Clock::preciseNow() - oldMark->arrives) < clockGap;
    if (std::get<March>(key) == March::ATTACK && hasArrived) showClash(oldMark->root.position());
    oldMark->root.removeFromParent();
  }

  marks_ = std::move(newMarks);
}

// Shows that an army of the player has reached its enemy just now. It isn't called for armies that he has called back,
// nor for fights that took place while the map was closed.
void MarchLines::showClash(Vec2 position) {
  Node& root = floor_.layer(WorldMapFloor::MARCH_ACTORS).add<Node>();
  root.setPosition(position);
  auto end = handler(&root, &Node::removeFromParent);
  Effects::play("shared/clash", root, {.onComplete = end});
}

// Towns and imperial cities get no mark, since they show by themselves how their war stands.
std::unique_ptr<MarchLines::Mark> MarchLines::makeMark(March march, WorldTile tile) {
  std::string_view effect = effectOf(march);
  bool isWar = CityWarProxy::getConfigByTile(tile) || EmperorCityProxy::getConfigByTile(tile);
  if (isWar || (effect.empty() && march != March::GATHER)) return nullptr;

  Node& root = floor_.layer(WorldMapFloor::NODES).add<Node>();
  root.setZ(kFrontZ);
  root.setPosition(MapDef::worldTileToScreen(tile.x, tile.y));
  root.setOpacity(0);
  root.run(act::fadeIn(0.5f));

  if (march == March::GATHER) TextureManager::updateImageView(root.add<Sprite>(), "images/map/bg_collection.png");

  auto mark = std::make_unique<Mark>(Mark{root});
  mark->effect.show(effect);
  return mark;
}
