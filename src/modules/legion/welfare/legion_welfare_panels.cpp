#include "modules/legion/welfare/legion_welfare_panels.h"

#include "component/widget/claim_button.h"
#include "component/widget/component_utils.h"
#include "component/widget/offer_button.h"
#include "component/widget/reward_flight.h"
#include "component/widget/ui_head_img.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "framework/string_utils.h"
#include "game/module_jump_manager.h"
#include "game/modules/legion.h"
#include "game/modules/world.h"
#include "game/proxy/legion/legion_welfare_proxy.h"
#include "game/reward_manager.h"
#include "game/say.h"
#include "game/words.h"
#include "platform/scene/touch_area.h"

namespace {

// False for a member who has joined too recently.
bool mayGetSpoils(const LegionMemberInfo& member) { return member.joinTimeEnough > 0; }

}  // namespace

LegionWelfarePanel::LegionWelfarePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("welfare");
  frame().setHtmlStr("html/legion_active.html");
  tabs_.add<LegionWelfareDailyPanel>(TextWords::get(3401));   // 每日福利
  tabs_.add<LegionWelfareWarPanel>(TextWords::get(3402));     // 战利品
  tabs_.add<LegionWelfareActivePanel>(TextWords::get(3403));  // 同盟活跃
  listen(AppEvent::PROXY_LEGION_UPDATE_WELFARE_TIP, &LegionWelfarePanel::showBadges);
}

void LegionWelfarePanel::showBadges() {
  const auto& welfare = proxy<LegionWelfareProxy>();
  tabs_.setBadge<LegionWelfareDailyPanel>(welfare.canGetDailyReward());
  tabs_.setBadge<LegionWelfareActivePanel>(welfare.checkGetResourceState());
}

// ---- each day

LegionWelfareDailyPanel::LegionWelfareDailyPanel(const PanelPlace& place) : BasicPanel(place) {
  setText("board/nameTxt", TextWords::get(3044));  // 福利院
  listen(AppEvent::PROXY_LEGION_UPDATE_WELFARE_TIP, &LegionWelfareDailyPanel::refresh);
  listen(AppEvent::PROXY_LEGION_INFO_UPDATE, &LegionWelfareDailyPanel::refresh);
  listen(AppEvent::PROXY_LEGION_MATE_GAVE, &LegionWelfareDailyPanel::askServer);
  listen(AppEvent::POWER_VALUE_UPDATE, &LegionWelfareDailyPanel::refresh);
}

void LegionWelfareDailyPanel::onShowHandler() {
  askServer();
  refresh();
}

void LegionWelfareDailyPanel::refresh() {
  const auto& hall = proxy<LegionWelfareProxy>().getPanelInfo();
  build_.show(hall);
  offerOn(build_.raise, this, &LegionWelfareDailyPanel::nextLevelOffer);

  ListView& list = find("list");
  if (hall) {
    fillRows(list, shownTiers(hall->welfarelv), &LegionWelfareDailyPanel::drawTier);
  } else {
    list.showWaiting();
  }
}

// Members see the present reward and the next one. If there is a next one, the leader also sees all others, the highest
// first.
std::vector<Row> LegionWelfareDailyPanel::shownTiers(int level) const {
  std::vector<Row> shown, others;
  for (Row row : ConfigDataManager::table(ConfigData::WelfareRewardConfig)) {
    bool isPresent = row.num("welfarelvmin") <= level && level <= row.num("welfarelvmax");
    bool isNext = shown.size() == 1 && row.num("ID") == shown[0].num("ID") + 1;
    if (isPresent || isNext) {
      shown.push_back(row);
    } else {
      others.push_back(row);
    }
  }

  const bool hasNext = shown.size() == 2;
  if (hasNext && proxy<LegionProxy>().isLeader()) shown.insert(shown.end(), others.rbegin(), others.rend());
  return shown;
}

void LegionWelfareDailyPanel::drawTier(TierRow& row, const Row& tier, int index) {
  const auto& welfare = proxy<LegionWelfareProxy>();
  bool isPresent = index == 0;

  const std::string levels = TextWords::get(3045, tier.num("welfarelvmin"), tier.num("welfarelvmax"));  // {}至{}级
  row.title.setText(TextWords::get(3044) + levels + " " + TextWords::get(3046));  // 福利院 … 每日福利
  // The rows of FixRewardConfig that a tier names hold one item each.
  ComponentUtils::renderRewards(row.root, RewardManager::getFirstOfEach(tier.cells<int>("reward")));
  const int neededContribution = tier.num("contrineed");
  row.need.setText(isPresent ? TextWords::get(3419, neededContribution) : "");  // 贡献 {}
  row.need.setColor(ColorUtils::enoughColor(LegionProxy::getMineContribute() >= neededContribution));

  row.take.setVisible(isPresent);
  // The button is on even if the player's contribution is too small: then the server refuses him.
  showClaim(row.take, welfare.isDailyRewardLeft() ? Claim::READY : Claim::TAKEN);
  onTap(row.take, &LegionWelfareDailyPanel::onTake);
}

std::optional<Offer> LegionWelfareDailyPanel::nextLevelOffer() const {
  const auto& hall = proxy<LegionWelfareProxy>().getPanelInfo();
  if (!proxy<LegionProxy>().isAllowed("buildLevel") || !hall || !hall->progress().canRise()) return {};
  return Offer{.key = {hall->welfarelv},
               .content = TextWords::get(3404),  // 确定提升福利院等级吗？
               .onYes = handler([] { proxy<LegionWelfareProxy>().raise(); })};
}

// ---- spoils

LegionWelfareWarPanel::LegionWelfareWarPanel(const PanelPlace& place) : BasicPanel(place) {
  setText("tip/txt", TextWords::get(3418));  // 同盟征战得来的战利品，由盟主和副盟主分给盟友
  onTap(find("detailBtn"), &LegionWelfareWarPanel::onDetail);
  listen(AppEvent::PROXY_LEGION_ALLOT_UPDATE, &LegionWelfareWarPanel::refresh);
}

void LegionWelfareWarPanel::onShowHandler() {
  refresh();
  proxy<LegionWelfareProxy>().askSpoils();
}

void LegionWelfareWarPanel::refresh() {
  ListView& list = find("list");
  auto items = proxy<LegionWelfareProxy>().getWelfareLists();
  if (!items) return list.showWaiting();
  std::erase_if(*items, [](const WelfareItemInfo& item) { return item.number <= 0; });
  fillCells(list, *items, &LegionWelfareWarPanel::drawSpoil);
}

void LegionWelfareWarPanel::drawSpoil(SpoilCell& cell, const WelfareItemInfo& item) {
  UIIcon::on(cell.icon).updateWithName({item.power, item.type, 0}, cell.name, {.isTouchable = false});
  cell.count.setText(TextWords::get(3420, item.number));  // {}件
  onTap(cell.root, &LegionWelfareWarPanel::onSpoil, item.type);
}

void LegionWelfareWarPanel::onSpoil(int itemId) {
  const auto& spoils = proxy<LegionWelfareProxy>().getWelfareLists();
  const WelfareItemInfo* item = spoils ? lookUp(*spoils, itemId, &WelfareItemInfo::type) : nullptr;
  if (!proxy<LegionProxy>().isOfficer()) return say(3034);  // 只有盟主和副盟主可以分配战利品

  if (item && item->number > 0) {
    module().show<LegionWelfareWarAllotPanel>(*item);
  } else {
    say(Words::changedMeanwhile);
  }
}

void LegionWelfareWarPanel::onDetail() {
  ModuleJumpManager::jump(Modules::LegionAdviceModule, "LegionAdvicePeoplePanel");
}

LegionWelfareWarAllotPanel::LegionWelfareWarAllotPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(3030));  // 分配战利品
  slider_.onChange = handler(this, &LegionWelfareWarAllotPanel::onPiecesEach);
  onGuardedTap(find("allBtn"), &LegionWelfareWarAllotPanel::onAll);
  onGuardedTap(find("sureBtn"), &LegionWelfareWarAllotPanel::onSure);
  listen(AppEvent::PROXY_LEGION_ALLOT_UPDATE, &LegionWelfareWarAllotPanel::onSpoils);
  listen(AppEvent::PROXY_LEGION_ALLOTTED, &LegionWelfareWarAllotPanel::onAllotted);
  listen(AppEvent::PROXY_LEGION_MEMBER_UPDATE, &LegionWelfareWarAllotPanel::refresh);
}

void LegionWelfareWarAllotPanel::setSubject(const WelfareItemInfo& item) {
  item_ = item;
  chosenMembers_.clear();
  proxy<LegionWelfareProxy>().askSpoils();
  refresh();
  updateChoice();
}

// Some of the spoils may have been handed out, by the player or by another officer.
void LegionWelfareWarAllotPanel::onSpoils() {
  const auto& spoils = proxy<LegionWelfareProxy>().getWelfareLists();
  const WelfareItemInfo* stock = spoils ? lookUp(*spoils, item_.type, &WelfareItemInfo::type) : nullptr;
  if (!stock || stock->number <= 0) return hide();
  if (stock->number == item_.number) return refresh();

  int piecesBefore = piecesEach_;  // updateChoice() sets the slider back to 1
  item_ = *stock;
  refresh();
  updateChoice();
  slider_.setCount(piecesBefore);
}

void LegionWelfareWarAllotPanel::refresh() {
  if (!proxy<LegionProxy>().isOfficer()) return hide();

  UIIcon::on(find("icon")).updateWithName({item_.power, item_.type, 0}, find("nameTxt"));
  setText("stockTxt", std::to_string(item_.number));

  auto members = proxy<LegionProxy>().getMemberInfoList();
  const size_t departed = std::erase_if(chosenMembers_, [](Id id) { return !proxy<LegionProxy>().getMemberInfo(id); });
  if (departed > 0) updateChoice();
  fillRows(find("list"), std::move(members), &LegionWelfareWarAllotPanel::drawMember);
}

void LegionWelfareWarAllotPanel::drawMember(MemberRow& row, const LegionMemberInfo& member) {
  int limit = proxy<LegionWelfareProxy>().getLimitTimes();
  int left = std::max(0, limit - member.welfareTimes);  // pieces, which is what welfareTimes counts

  UIHeadImg::on(row.head).updateData({.icon = member.iconId, .pendant = member.pendantId, .playerId = member.id});
  row.name.setText(fmt::format("Lv.{} {}", member.level, member.name));
  row.left.setText(TextWords::get(380007) + fmt::format("{}/{}", left, limit));  // 还可领取
  row.left.setColor(ColorUtils::enoughColor(left > 0));

  row.mark.setVisible(chosenMembers_.contains(member.id));
  row.root.setOpacity(mayGetSpoils(member) ? 255 : 130);
  onGuardedTap(row.root, &LegionWelfareWarAllotPanel::onMember, member.id);
}

void LegionWelfareWarAllotPanel::onMember(Id memberId) {
  const LegionMemberInfo* member = proxy<LegionProxy>().getMemberInfo(memberId);
  if (!member) return;
  if (!mayGetSpoils(*member)) return say(380008);  // 入盟不久，还不能分得战利品

  if (chosenMembers_.contains(memberId)) {
    chosenMembers_.erase(memberId);
  } else {
    chosenMembers_.insert(memberId);
  }
  refresh();
  updateChoice();
}

void LegionWelfareWarAllotPanel::onAll() {
  auto members = proxy<LegionProxy>().getMemberInfoList();
  size_t allowed = size_t(std::ranges::count_if(members, mayGetSpoils));
  bool choosesAll = allowed == 0 || chosenMembers_.size() < allowed;  // if nobody is allowed, a message says why

  chosenMembers_.clear();
  if (choosesAll) {
    for (const LegionMemberInfo& member : members)
      if (mayGetSpoils(member)) chosenMembers_.insert(member.id);
  }
  if (choosesAll && allowed < members.size()) say(380011);  // 入盟不久的成员不能分得战利品

  refresh();
  updateChoice();
}

void LegionWelfareWarAllotPanel::updateChoice() {
  auto members = proxy<LegionProxy>().getMemberInfoList();
  int chosenCount = int(chosenMembers_.size());
  find("allBtn/img")->setVisible(chosenCount > 0 && chosenCount == std::ranges::count_if(members, mayGetSpoils));
  setText("countTxt", TextWords::get(3421, chosenCount));  // 已选{}人
  const int mostForEach = item_.number / std::max(1, chosenCount);
  slider_.setEnterCount(std::max(1, mostForEach), UIMoveBtn::Start::Least);
}

void LegionWelfareWarAllotPanel::onPiecesEach(int pieces) {
  piecesEach_ = pieces;
  setText("eachTxt", TextWords::get(3422, pieces));  // 每人 +{}
  find("sureBtn")->dropPressIfChanged({.key = {int(chosenMembers_.size()), pieces}});
}

void LegionWelfareWarAllotPanel::onSure() {
  if (chosenMembers_.empty()) return say(3031);                     // 请先选择成员
  if (item_.number < int(chosenMembers_.size())) return say(3032);  // 战利品不够分给这么多人

  int limit = proxy<LegionWelfareProxy>().getLimitTimes();
  bool isTooMuch = std::ranges::any_of(chosenMembers_, [&](Id id) {
    const LegionMemberInfo* member = proxy<LegionProxy>().getMemberInfo(id);
    return member && limit - member->welfareTimes < piecesEach_;
  });

  if (isTooMuch) {
    Question::ask(this, &LegionWelfareWarAllotPanel::allotItemOffer);
  } else {
    allot();
  }
}

// The question is dropped if another officer hands out some of these spoils while the player reads it.
std::optional<Offer> LegionWelfareWarAllotPanel::allotItemOffer() {
  if (chosenMembers_.empty() || !proxy<LegionProxy>().isOfficer()) return {};
  return Offer{.key = {item_.type, item_.number, int(chosenMembers_.size())},
               .content = TextWords::get(380009),  // 有成员将超出可领取的数量，仍要分配吗？
               .onYes = handler(this, &LegionWelfareWarAllotPanel::allot)};
}

void LegionWelfareWarAllotPanel::allot() {
  proxy<LegionWelfareProxy>().allot({item_.type, item_.power, piecesEach_},
                                    {chosenMembers_.begin(), chosenMembers_.end()});
}

// The share of each member whose row is in sight flies into that row. If the popup shows other spoils by now, the
// player has chosen members for those, and they stay chosen.
void LegionWelfareWarAllotPanel::onAllotted(const AppEvent::Allotted& allotted) {
  constexpr float interval = 0.1f;  // s between two members' shares
  const auto& [type, members] = allotted;
  if (type != item_.type) return;
  for (Id id : members) chosenMembers_.erase(id);
  updateChoice();

  ListView& list = find("list");
  auto allMembers = proxy<LegionProxy>().getMemberInfoList();
  int flown = 0;
  for (int i = 0; i < int(allMembers.size()); ++i) {
    Node* row = list.item(i);
    const bool hasShare = std::ranges::count(members, allMembers[size_t(i)].id) > 0;
    if (!row || !hasShare) continue;
    flyIcon(getPanelRoot(), {item_.power, item_.type, 0}, find("icon"), row->find("head"), interval * float(flown));
    ++flown;
  }
}

// ---- activity

LegionWelfareActivePanel::LegionWelfareActivePanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(find("yield/takeBtn"), &LegionWelfareActivePanel::onTake);
  onGuardedTap(find("yield/gatherBtn"), &LegionWelfareActivePanel::onGather);
  onTap(find("board/rankBtn"), &LegionWelfareActivePanel::onRanks);
  listen(AppEvent::PROXY_LEGION_UPDATE_WELFARE_TIP, &LegionWelfareActivePanel::refresh);
  listen(AppEvent::PROXY_LEGION_MATE_GAVE, &LegionWelfareActivePanel::askServer);
}

void LegionWelfareActivePanel::onShowHandler() {
  askServer();
  refresh();
}

void LegionWelfareActivePanel::refresh() {
  const auto& welfare = proxy<LegionWelfareProxy>();
  const auto& knownHall = welfare.getPanelInfo();
  const WelfarePanelInfo hall = knownHall.value_or(WelfarePanelInfo());
  Row level = ConfigDataManager::find(ConfigData::LegionActiveConfig, {{"level", hall.activityLv}});
  int neededActivity = level ? level.num("activeneed") : 0;

  find("board/value")->setVisible(knownHall.has_value());
  setText("board/levelTxt", knownHall ? TextWords::get(Words::level, hall.activityLv) : "");
  setText("board/value/num", fmt::format("{}/{}", hall.activityValue, neededActivity));
  ProgressBar& bar = find("board/value/bar");
  bar.setProgress(hall.activityValue, neededActivity);
  setText("board/infoTxt", level ? level.text("info") : "");

  auto waitingResources = hall.waiting();
  auto takenResources = hall.taken();
  for (size_t i = 0; i < waitingResources.size(); ++i) {
    setText(fmt::format("yield/waiting{}", i + 1), StringUtils::formatNumberByK3(double(waitingResources[i])));
    setText(fmt::format("yield/taken{}", i + 1), StringUtils::formatNumberByK3(double(takenResources[i])));
  }

  find("yield/takeBtn")->setVisible(welfare.checkGetResourceState());
  find("yield/gatherBtn")->setVisible(knownHall && !welfare.checkGetResourceState());

  if (!knownHall) return find<ListView>("list").showWaiting();
  fillRows(find("list"), ConfigDataManager::filter(ConfigData::LegActMissionConfig, {}),
           &LegionWelfareActivePanel::drawMission);
}

void LegionWelfareActivePanel::drawMission(MissionRow& row, const Row& mission) {
  const WelfarePanelInfo hall = proxy<LegionWelfareProxy>().getPanelInfo().value_or(WelfarePanelInfo());
  const auto doneCounts = hall.missions();
  const size_t index = size_t(mission.num("ID")) - 1;
  const int done = index < doneCounts.size() ? doneCounts[index] : 0;

  UIIcon::on(row.icon).updateData({GamePowerConfig::Other, mission.num("icon"), 0}, {.isTouchable = false});
  row.name.setText(mission.text("name"));
  row.reward.setText(TextWords::get(3423, mission.num("reward")));  // 活跃 +{}
  row.num.setText(fmt::format("{}/{}", done, mission.num("max")));
}

void LegionWelfareActivePanel::onGather() { ModuleJumpManager::jump(Modules::MapModule, "MapPanel"); }
void LegionWelfareActivePanel::onRanks() { module().show<LegionWelfareActiveTipPanel>(); }

LegionWelfareActiveTipPanel::LegionWelfareActiveTipPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(3415));               // 活跃榜
  setText("captionTxt", TextWords::get(3409));  // 盟友本周的活跃度
  listen(AppEvent::PROXY_LEGION_UPDATE_WELFARE_TIP, &LegionWelfareActiveTipPanel::refresh);
}

void LegionWelfareActiveTipPanel::onShowHandler() {
  proxy<LegionWelfareProxy>().askWelfare();
  refresh();
}

void LegionWelfareActiveTipPanel::refresh() {
  fillRows(find("list"), proxy<LegionWelfareProxy>().getMemberActivity(), &LegionWelfareActiveTipPanel::drawMember);
}

void LegionWelfareActiveTipPanel::drawMember(MemberRow& row, const MemberActivityInfo& member) {
  int title = 3412;                                     // 成员
  if (member.job == LegionProxy::DEPUTY) title = 3411;  // 副盟主
  if (member.job == LegionProxy::LEADER) title = 3410;  // 盟主

  ComponentUtils::renderPlace(row.medal, row.rank, member.activityrank);
  row.name.setText(member.name);
  row.job.setText(TextWords::get(title));
  row.value.setText(StringUtils::formatNumberByK3(double(member.activityvalue)));
}
