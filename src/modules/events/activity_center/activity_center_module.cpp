#include "modules/events/activity_center/activity_center_module.h"

#include "component/screen/texture_manager.h"
#include "framework/look_up.h"
#include "framework/time_utils.h"
#include "game/battle_door.h"
#include "game/game_ui.h"
#include "game/modules/legion.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/words.h"
#include "platform/scene/action.h"

ActivityCenterModule::ActivityCenterModule() {
  isFullScreen = false;
  addPanels<ActivityCenterPanel>();
}

ActivityCenterPanel::ActivityCenterPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(394006));  // 盛会
  for (Kind kind : {LIMITED, BATTLES}) onTap(lanterns_[kind].root, &ActivityCenterPanel::choose, kind);
  swing(tail_.find("knot"));
  listen(AppEvent::PROXY_UPDATE_LIMIT, &ActivityCenterPanel::refresh);
  listen(AppEvent::PROXY_BATTLE_ACTIVITY_UPDATE, &ActivityCenterPanel::refresh);
  listen(AppEvent::PROXY_REDPOINT_UPDATE, &ActivityCenterPanel::updateRedPoint);
}

void ActivityCenterPanel::swing(Node& node) {
  constexpr float angle = 3, time = 0.5f;
  node.run(act::forever(act::sequence(act::rotateBy(time, angle), act::rotateBy(time, -angle),
                                      act::rotateBy(time, -angle), act::rotateBy(time, angle))));
}

void ActivityCenterPanel::refresh() {
  const auto& limited = proxy<LimitedActivityProxy>().getLimitActivityInfo();
  const auto& battles = proxy<BattleActivityProxy>().getActivityInfo();
  if (limited.empty()) kind_ = BATTLES;
  if (battles.empty()) kind_ = LIMITED;

  lanterns_[LIMITED].root.setVisible(!limited.empty());
  lanterns_[BATTLES].root.setVisible(!battles.empty());
  hangLanterns();

  if (kind_ == LIMITED) {
    fillRows(list_, limited, &ActivityCenterPanel::drawLimited);
  } else {
    auto all = valuesOf(battles);
    constexpr int order[] = {ServerActivityInfo::OPEN, ServerActivityInfo::CLOSED};  // all others come last
    std::ranges::stable_sort(all, {}, [&order](const ServerActivityInfo& battle) {
      return std::ranges::find(order, battle.state) - std::begin(order);
    });
    fillRows(list_, all, &ActivityCenterPanel::drawBattle);
  }
  updateRedPoint();
}

void ActivityCenterPanel::hangLanterns() {
  constexpr float top = 200, step = 190, tailDrop = 140, frame = 24;
  constexpr const char* words[] = {"XianShi", "ChangGui"};  // by Kind
  float y = getPanelRoot().height() - top;

  for (Kind kind : {LIMITED, BATTLES}) {
    Lantern& lantern = lanterns_[kind];
    const bool isChosen = kind == kind_;
    if (!lantern.root.isVisible()) continue;

    lantern.root.setY(y);
    tail_.setY(y - tailDrop);
    y -= step;

    lantern.glow.setVisible(isChosen);
    lantern.light.setTint(isChosen ? Color{} : Color{125, 115, 115});
    TextureManager::updateImageView(lantern.light,
                                    isChosen ? "images/gameActivity/BtnDengLong2" : "images/gameActivity/BtnDengLong1");
    TextureManager::updateImageView(lantern.word,
                                    fmt::format("images/activityCenter/Txt{}{}", words[kind], isChosen ? 1 : 2));
  }

  Node& cord = tail_.find("cord");  // the lanterns hang on it
  cord.setSize(cord.width(), getPanelRoot().height() - frame - tail_.y());
}

void ActivityCenterPanel::choose(Kind kind) {
  if (kind == kind_) return;
  kind_ = kind;
  list_.jumpToTop();
  refresh();
}

int ActivityCenterPanel::badgeCount(Kind kind, int activityId) {
  return kind == LIMITED ? proxy<RedPointProxy>().getRedPointById(activityId)
                         : proxy<BattleActivityProxy>().getRedPointNum(activityId);
}

void ActivityCenterPanel::updateRedPoint() {
  int sums[2] = {};
  for (const LimitActivityInfo& activity : proxy<LimitedActivityProxy>().getLimitActivityInfo())
    sums[LIMITED] += badgeCount(LIMITED, activity.activityId);
  for (const auto& [id, battle] : proxy<BattleActivityProxy>().getActivityInfo())
    sums[BATTLES] += badgeCount(BATTLES, id);
  for (Kind kind : {LIMITED, BATTLES}) lanterns_[kind].dot.show(sums[kind]);
  eachShown<Tile>(list_, [this](Tile& tile) { tile.dot.show(badgeCount(kind_, tile.activityId)); });
}

// ---- for a limited time

void ActivityCenterPanel::drawLimited(Tile& tile, const LimitActivityInfo& activity) {
  constexpr int oddIcon = 24, pictureOfOddIcon = 9999;  // the one icon whose picture has another number
  int picture = activity.bgIcon == oddIcon ? pictureOfOddIcon : activity.bgIcon;
  TextureManager::updateImageViewFile(tile.scene, "bg/limitActivity/" + std::to_string(picture) + ".pvr.ccz");
  TextureManager::updateImageView(tile.art, "images/activityCenter/kind_" + std::to_string(activity.uitype));
  tile.name.setText(activity.name);
  tile.info.setText(TimeUtils::setTimestampToString(activity.startTime) + " - " +
                    TimeUtils::setTimestampToString(activity.endTime));

  bool isOver = !proxy<LimitedActivityProxy>().isLimitActivityOpen(activity.activityId);
  tile.stamp.setVisible(isOver);
  if (isOver) TextureManager::updateImageView(tile.stamp, "images/activityCenter/StateOver");
  tile.mask.setVisible(false);
  tile.running.setVisible(false);

  tile.activityId = activity.activityId;
  tile.dot.show(badgeCount(LIMITED, activity.activityId));
  onTap(tile.root, &ActivityCenterPanel::onLimited, activity.activityId);
}

void ActivityCenterPanel::onLimited(int activityId) {
  const LimitActivityInfo* activity = proxy<LimitedActivityProxy>().getLimitActivityInfoById(activityId);
  if (!activity) return;
  const bool needsLegion = activity->uitype == ActivityDefine::LIMIT_LEGIONRICH_ID;
  if (!needsLegion || proxy<RoleProxy>().hasLegion()) return LimitedActivityProxy::onOpenActivityModule(*activity);

  if (!proxy<RoleProxy>().isOpenOrSay(FunctionId::LEGION)) return;  // the player can't join a legion yet
  auto join = handler([] { GameUi::current().openModule(Modules::LegionApplyModule); });
  // 同盟致富需要加入同盟，是否前往加入？
  GameUi::current().showMessageBox({.content = TextWords::get(394005), .onOk = join});
}

// ---- battles and exams

void ActivityCenterPanel::drawBattle(Tile& tile, const ServerActivityInfo& activity) {
  using enum ServerActivityInfo::State;
  const char* stamp = "StateReady";  // CLOSED: it will open again
  if (activity.state == OPEN) stamp = "StateOpen";
  if (activity.state == DISABLED) stamp = "NotOpen";

  TextureManager::updateImageViewFile(tile.scene, "bg/limitActivity/" + std::to_string(activity.icon) + ".pvr.ccz");
  TextureManager::updateImageView(tile.art, "images/activityCenter/kind_" + std::to_string(int(activity.type)));
  tile.name.setText(activity.name);
  tile.info.setText(activity.info);

  tile.stamp.setVisible(true);
  TextureManager::updateImageView(tile.stamp, fmt::format("images/activityCenter/{}", stamp));
  tile.mask.setVisible(activity.state == DISABLED);
  tile.running.setVisible(activity.state == OPEN);

  tile.activityId = activity.activityId;
  tile.dot.show(badgeCount(BATTLES, activity.activityId));
  onTap(tile.root, &ActivityCenterPanel::onBattle, activity.activityId);
}

void ActivityCenterPanel::onBattle(int activityId) {
  const ServerActivityInfo* battle = lookUp(proxy<BattleActivityProxy>().getActivityInfo(), activityId);
  if (!battle) return;
  if (battle->state == ServerActivityInfo::DISABLED) return say(Words::activityNotOpen);
  BattleDoor::open(battle->type);
}
