#include "modules/events/game_activity/game_activity_module.h"

#include <fmt/format.h>

#include "component/screen/texture_manager.h"
#include "game/function_web_manager.h"
#include "game/module_jump_manager.h"
#include "game/modules/events.h"
#include "game/modules/trade.h"
#include "game/proxy/events/charge_card_proxy.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/version_manager.h"
#include "game/words.h"
#include "modules/events/game_activity/activity_pages.h"
#include "platform/scene/pictures.h"

namespace {

// An entry that the hall adds to the server's activities.
struct OwnEntry {
  int id;
  const char* name;
  int uitype, group, sort, icon;
};

ActivityInfo activityOf(const OwnEntry& own) {
  ActivityInfo entry;
  entry.activityId = own.id;
  entry.name = own.name;
  entry.uitype = own.uitype;
  entry.type = own.group;
  entry.sort = own.sort;
  entry.titleIcon = entry.artIcon = own.icon;
  return entry;
}

const ActivityInfo& giftCode() {
  static const ActivityInfo entry = activityOf({.id = GameActivityOpen::GIFT_CODE,
                                                .name = "兑换礼包",
                                                .uitype = ActivityInfo::GIFT_CODE,
                                                .group = 4,
                                                .sort = GameActivityOpen::GIFT_CODE,  // the last one
                                                .icon = 53});
  return entry;
}

const ActivityInfo& weekCard() {
  static const ActivityInfo entry = activityOf({.id = GameActivityOpen::WEEK_CARD,
                                                .name = "周卡特供",
                                                .uitype = ActivityInfo::WEEK_CARD,
                                                .group = 1,
                                                .sort = 4,
                                                .icon = 52});
  return entry;
}

int badgeCount(const ActivityInfo& activity) {
  if (activity.uitype == ActivityInfo::WEEK_CARD) return proxy<ChargeCardProxy>().isRewardReady();
  if (activity.uitype == ActivityInfo::GIFT_CODE) return proxy<RedPointProxy>().isGiftCodeNew();
  return ActivityProxy::getRedPoint(activity);
}

std::string_view pageOf(int uitype) {
  switch (uitype) {
    case ActivityInfo::FIRST_RECHARGE:
      return ActivityTwoPanel::NAME;
    case ActivityInfo::INVESTMENT:
      return ActivityFourPanel::NAME;
    case ActivityInfo::REWARDS:
    case ActivityInfo::RECHARGE:
      return ActivityOnePanel::NAME;
    case ActivityInfo::RANKING:
      return ActivityThreePanel::NAME;
    case ActivityInfo::OFFERS:
    case ActivityInfo::OFFERS_AND_BUFF:
      return ActivityFivePanel::NAME;
    case ActivityInfo::GIFT_CODE:
      return GiftCodePanel::NAME;
    case ActivityInfo::WEEK_CARD:
      return WeekCardPanel::NAME;
    default:
      return ActivityTextPanel::NAME;
  }
}

}  // namespace

GameActivityModule::GameActivityModule() {
  showActionType = ModuleShowType::LEFT;
  // While the player pays for something in the hall, it is closed, but still has to hear that the activity has ended.
  hideRemoveEvent = false;
  addPanels<GameActivityPanel, ActivityOnePanel, ActivityTwoPanel, ActivityThreePanel, ActivityFourPanel,
            ActivityFivePanel, ActivityTextPanel, GiftCodePanel, WeekCardPanel>();
  listen(AppEvent::PROXY_ACTIVITY_INFO, &GameActivityModule::onActivitiesChanged);
}

void GameActivityModule::onOpenModule(const ExtraMsg& extraMsg) {
  const GameActivityOpen* wanted = extraMsg.get(Modules::GameActivityModule);
  chosenId_ = wanted ? wanted->jumpToId : 0;
  proxy<ActivityProxy>().askRanks();
}

void GameActivityModule::onOpenedAgain(const ExtraMsg& extraMsg) {
  if (const GameActivityOpen* wanted = extraMsg.get(Modules::GameActivityModule)) chosenId_ = wanted->jumpToId;
  refresh();
  getPanel<GameActivityPanel>().revealTab();  // the player may have scrolled away from it
  showAskedPanel(extraMsg);
}

// If the player has gone from here to pay, chosenId_ stays, so that onActivitiesChanged() can tell him when the activity
// ends.
void GameActivityModule::onHideModule() {
  if (!GameUi::current().isModuleShow(Modules::RechargeModule)) chosenId_ = 0;
}

// A player who has gone from here to pay can't see that the activity has been withdrawn.
void GameActivityModule::onActivitiesChanged() {
  if (chosenId_ == 0 || activity()) return;
  chosenId_ = 0;
  if (GameUi::current().isModuleShow(Modules::RechargeModule)) say(Words::activityOver);
}

std::vector<ActivityInfo> GameActivityModule::listedActivities() const {
  constexpr int groupCount = 4;
  std::vector<ActivityInfo> all;
  for (const ActivityInfo& activity : proxy<ActivityProxy>().getActivityInfo())
    if (ActivityProxy::isListed(activity)) all.push_back(activity);
  if (VersionManager::isShowCDKey()) all.push_back(giftCode());

  const auto& cards = proxy<ChargeCardProxy>();
  const bool isForSale = cards.getWeekCardOpenInfo() != 0;
  const bool isBought = cards.getWeekCardInfo() != nullptr;
  if ((isForSale || isBought) && proxy<RoleProxy>().isOpen(FunctionId::WEEK_CARD)) all.push_back(weekCard());

  // If the server knows no groups, the activities are spread over them: the first one is in group 2, the next in 3.
  bool isSpread = !all.empty() && all[0].type == 0;
  for (size_t i = 0; i < all.size(); ++i) {
    const int spreadGroup = int(i + 1) % groupCount + 1;
    all[i].type = isSpread ? spreadGroup : std::max(1, all[i].type);
  }
  std::ranges::stable_sort(all, {}, [](const ActivityInfo& a) { return std::pair(a.type, a.sort); });
  return all;
}

const ActivityInfo* GameActivityModule::activity() const {
  for (const ActivityInfo* own : {&giftCode(), &weekCard()})
    if (own->activityId == chosenId_) return own;
  return proxy<ActivityProxy>().getDataById(chosenId_);
}

void GameActivityModule::leaveFor(const std::string& module, const std::string& panel) {
  if (ModuleJumpManager::jump(module, panel)) hideSelf();
}

void writeName(Text& name, Sprite& art, const ActivityInfo& activity, const std::string& picture) {
  bool isPainted = Pictures::exists(picture);
  name.setVisible(!isPainted);
  art.setVisible(isPainted);
  name.setText(activity.name);
  if (isPainted) TextureManager::updateImageView(art, picture);
}

bool hasGreetingPicture(const ActivityInfo& activity) {
  constexpr int artIconOfLogin = 28;
  return activity.artIcon == artIconOfLogin && !FunctionWebManager::isFunctionOpen(FunctionWebConfig::MR_CHANNEL);
}

// ---- groups and tabs

GameActivityPanel::GameActivityPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("activity");
  listen(AppEvent::PROXY_ACTIVITY_INFO, &GameActivityPanel::refresh);
  listen(AppEvent::PROXY_ACTIVITY_WEEKCARD_UPDATE, &GameActivityPanel::refresh);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &GameActivityPanel::onRole);
  listen(AppEvent::PROXY_REDPOINT_UPDATE, &GameActivityPanel::drawTabs);
}

void GameActivityPanel::onHideHandler() {
  page_ = {};
  shownActivityId_ = shownGroup_ = shownTab_ = 0;
}

// Some entries and some buttons of the hall open with a level.
void GameActivityPanel::onRole(const RoleInfoChange& change) {
  using Power = PlayerPowerDefine;
  if (change.mayConcern(Power::POWER_level) || change.mayConcern(Power::POWER_vipLevel)) refresh();
}

void GameActivityPanel::refresh() {
  const ActivityInfo* chosen = drawTabs();
  if (!chosen) return;
  showPage(*chosen);
  if (chosen->activityId == shownActivityId_) return;
  shownActivityId_ = chosen->activityId;
  revealTab();
}

// Scrolls to the chosen tab unless all of it is seen: a guide may have chosen it, or a tap on the part that was seen.
void GameActivityPanel::revealTab() {
  constexpr float tolerance = 1;
  tabs_.layOut();
  const Node* tab = tabs_.item(shownTab_);
  const Rect seen = tabs_.worldBox();
  const Rect box = tab ? tab->worldBox() : Rect{};
  const bool isWhollySeen = tab && box.x > seen.x - tolerance && box.x + box.width < seen.x + seen.width + tolerance;
  if (!isWhollySeen) tabs_.jumpToRow(std::max(0, shownTab_ - 1));
}

std::vector<ActivityInfo>::iterator GameActivityPanel::nextInGroup() {
  // If the group is empty, its range begins where the next group does.
  auto group = std::ranges::equal_range(activities_, shownGroup_, {}, &ActivityInfo::type);
  if (!group.empty()) return group.begin() + std::min(shownTab_, int(group.size()) - 1);
  const auto nextGroup = group.begin();
  return nextGroup == activities_.end() ? activities_.begin() : nextGroup;
}

// The chosen activity stays, wherever it stands now. Once all of it is taken it isn't listed any more, and the next one
// is chosen; if the server has withdrawn it, the first one of all.
const ActivityInfo* GameActivityPanel::drawTabs() {
  auto& hall = module<GameActivityModule>();
  activities_ = hall.listedActivities();
  const ActivityInfo* shown = hall.activity();
  auto chosen = std::ranges::find(activities_, shown ? shown->activityId : 0, &ActivityInfo::activityId);
  if (chosen == activities_.end()) chosen = shown ? nextInGroup() : activities_.begin();
  hall.choose(chosen == activities_.end() ? 0 : chosen->activityId);

  std::vector<Group> groups;
  std::vector<ActivityInfo> tabActivities;
  for (const ActivityInfo& activity : activities_) {  // if any is listed, one is chosen
    if (groups.empty() || groups.back().type != activity.type)
      groups.push_back({.type = activity.type, .isChosen = activity.type == chosen->type});
    groups.back().waiting += badgeCount(activity);
    if (activity.activityId == chosen->activityId) {
      shownGroup_ = activity.type;
      shownTab_ = int(tabActivities.size());
    }
    if (activity.type == chosen->type) tabActivities.push_back(activity);
  }

  fillRows(groups_, groups, &GameActivityPanel::drawGroup);
  fillRows(tabs_, tabActivities, &GameActivityPanel::drawTab);
  return chosen == activities_.end() ? nullptr : &*chosen;
}

void GameActivityPanel::showPage(const ActivityInfo& activity) {
  std::string_view page = pageOf(activity.uitype);
  if (!page_.empty() && page_ != page) module().getPanel(page_)->hide();
  page_ = page;
  greeting_.setVisible(hasGreetingPicture(activity));
  module().getPanel(page)->show();
}

void GameActivityPanel::drawGroup(GroupBtn& button, const Group& group) {
  TextureManager::updateImageView(
      button.art, "images/gameActivity/SpItem" + std::to_string(group.type) + (group.isChosen ? "1" : "2"));
  button.light.setVisible(group.isChosen);
  button.lantern.setVisible(group.isChosen);
  button.dot.show(group.waiting);
  onTap(button.root, &GameActivityPanel::onGroup, group.type);
}

void GameActivityPanel::drawTab(TabBtn& button, const ActivityInfo& activity) {
  bool isChosen = activity.activityId == module<GameActivityModule>().chosenId();
  button.on.setVisible(isChosen);
  writeName(button.name, button.art, activity,
            fmt::format("bg/activity/title{}{}.png", isChosen ? "On" : "", activity.titleIcon));
  button.name.setColor(color(isChosen ? 0xffeec4 : 0xd9c195));
  button.dot.show(badgeCount(activity));
  onTap(button.root, &GameActivityPanel::onTab, activity.activityId);
}

void GameActivityPanel::onGroup(int type) {
  for (const ActivityInfo& activity : module<GameActivityModule>().listedActivities()) {
    if (activity.type == type) {
      tabs_.jumpToTop();
      return onTab(activity.activityId);
    }
  }
}

void GameActivityPanel::onTab(int activityId) {
  module<GameActivityModule>().choose(activityId);
  refresh();
}
