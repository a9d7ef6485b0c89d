#include "modules/legion/welfare/legion_welfare_panels.h"

#include "component/widget/claim_button.h"
#include "component/widget/component_utils.h"
#include "component/widget/legion/ui_legion_info.h"
#include "component/widget/offer_button.h"
#include "component/widget/reward_flight.h"
#include "component/widget/ui_head_img.h"
#include "component/widget/ui_icon.h"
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

// Newcomers get no spoils yet.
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
  listen(AppEvent::PROXY_LEGION_MATE_GAVE, &LegionWelfareDailyPanel::ask);
  listen(AppEvent::POWER_VALUE_UPDATE, &LegionWelfareDailyPanel::refresh);
}

void LegionWelfareDailyPanel::onShowHandler() {
  ask();
  refresh();
}

void LegionWelfareDailyPanel::refresh() {
  const auto& hall = proxy<LegionWelfareProxy>().getPanelInfo();
  build_.show(hall);
  offerOn(build_.raise, this, &LegionWelfareDailyPanel::nextLevelOffer);

  ListView& list = find("list");
  if (hall) {
    fillRows(list, tiers(hall->welfarelv), &LegionWelfareDailyPanel::drawTier);
  } else {
    list.showWaiting();
  }
}

// Members see the present reward and the next one. If there is a next one, the leader also sees all others, the highest
// first.
std::vector<Row> LegionWelfareDailyPanel::tiers(int level) const {
  std::vector<Row> shown, others;
  for (Row row : ConfigDataManager::table(ConfigData::WelfareRewardConfig)) {
    bool isNow = row.num("welfarelvmin") <= level && level <= row.num("welfarelvmax");
    bool isNext = !shown.empty() && shown.size() < 2 && row.num("ID") == shown[0].num("ID") + 1;
    if (isNow || isNext) {
      shown.push_back(row);
    } else {
      others.push_back(row);
    }
  }

  if (shown.size() == 2 && proxy<LegionProxy>().getMineJob() == LegionProxy::LEADER)
    shown.insert(shown.end(), others.rbegin(), others.rend());
  return shown;
}

void LegionWelfareDailyPanel::drawTier(Tier& row, const Row& tier, int index) {
  const auto& welfare = proxy<LegionWelfareProxy>();
  bool isNow = index == 0;

  // 福利院 … {}至{}级 … 每日福利
  row.title.setText(TextWords::get(3044) + TextWords::get(3045, tier.num("welfarelvmin"), tier.num("welfarelvmax")) +
                    " " + TextWords::get(3046));
  // The rows of FixRewardConfig that a tier names hold one item each.
  ComponentUtils::renderRewards(row.root, RewardManager::getFirstOfEach(tier.cells<int>("reward")));
  row.need.setText(isNow ? fmt::format("贡献 {}", tier.num("contrineed")) : "");
  row.need.setColor(enoughColor(LegionProxy::getMineContribute() >= tier.num("contrineed")));

  row.take.setVisible(isNow);
  // The button is on even if the player's contribution is too small: then the server refuses him.
  showClaim(row.take, welfare.isDailyRewardLeft() ? Claim::READY : Claim::TAKEN);
  onHarmlessTap(row.take, &LegionWelfareDailyPanel::onTake);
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
  onHarmlessTap(find("detailBtn"), &LegionWelfareWarPanel::onDetail);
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

void LegionWelfareWarPanel::drawSpoil(Spoil& cell, const WelfareItemInfo& item) {
  UIIcon& icon = UIIcon::on(cell.icon);
  icon.updateData({item.power, item.type, 0}, {.isTouchable = false});
  icon.writeName(cell.name);
  cell.count.setText(fmt::format("{}件", item.number));
  onHarmlessTap(cell.root, &LegionWelfareWarPanel::onSpoil, item.type);
}

void LegionWelfareWarPanel::onSpoil(int type) {
  const auto& spoils = proxy<LegionWelfareProxy>().getWelfareLists();
  const WelfareItemInfo* item = spoils ? lookUp(*spoils, type, &WelfareItemInfo::type) : nullptr;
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
  slider_.onChange = handler(this, &LegionWelfareWarAllotPanel::onEach);
  onTap(find("allBtn"), &LegionWelfareWarAllotPanel::onAll);
  onTap(find("sureBtn"), &LegionWelfareWarAllotPanel::onSure);
  listen(AppEvent::PROXY_LEGION_ALLOT_UPDATE, &LegionWelfareWarAllotPanel::onSpoils);
  listen(AppEvent::PROXY_LEGION_ALLOTTED, &LegionWelfareWarAllotPanel::onAllotted);
  listen(AppEvent::PROXY_LEGION_MEMBER_UPDATE, &LegionWelfareWarAllotPanel::refresh);
}

void LegionWelfareWarAllotPanel::setSubject(const WelfareItemInfo& item) {
  item_ = item;
  chosen_.clear();
  proxy<LegionWelfareProxy>().askSpoils();
  refresh();
  showChoice();
}

// Some of the spoils may have been handed out, by the player or by another officer.
void LegionWelfareWarAllotPanel::onSpoils() {
  const auto& spoils = proxy<LegionWelfareProxy>().getWelfareLists();
  const WelfareItemInfo* stock = spoils ? lookUp(*spoils, item_.type, &WelfareItemInfo::type) : nullptr;
  if (!stock || stock->number <= 0) return hide();
  if (stock->number == item_.number) return refresh();

  int eachBefore = each_;  // showChoice() begins with the least again
  item_ = *stock;
  refresh();
  showChoice();
  slider_.setCount(eachBefore);
}

void LegionWelfareWarAllotPanel::refresh() {
  if (!proxy<LegionProxy>().isOfficer()) return hide();

  UIIcon& icon = UIIcon::on(find("icon"));
  icon.updateData({item_.power, item_.type, 0});
  icon.writeName(find("nameTxt"));
  setText("stockTxt", std::to_string(item_.number));

  auto members = proxy<LegionProxy>().getMemberInfoList();
  if (std::erase_if(chosen_, [](Id id) { return !proxy<LegionProxy>().getMemberInfo(id); }) > 0) showChoice();
  fillRows(find("list"), std::move(members), &LegionWelfareWarAllotPanel::drawMember);
}

void LegionWelfareWarAllotPanel::drawMember(Line& line, const LegionMemberInfo& member) {
  int limit = proxy<LegionWelfareProxy>().getLimitTimes();
  int left = std::max(0, limit - member.welfareTimes);  // pieces, which is what welfareTimes counts

  UIHeadImg::on(line.head).updateData({.icon = member.iconId, .pendant = member.pendantId, .playerId = member.id});
  line.name.setText(fmt::format("Lv.{} {}", member.level, member.name));
  line.left.setText(TextWords::get(380007) + fmt::format("{}/{}", left, limit));  // 还可领取
  line.left.setColor(enoughColor(left > 0));

  line.mark.setVisible(chosen_.contains(member.id));
  line.root.setOpacity(mayGetSpoils(member) ? 255 : 130);
  onTap(line.root, &LegionWelfareWarAllotPanel::onMember, member.id);
}

void LegionWelfareWarAllotPanel::onMember(Id id) {
  const LegionMemberInfo* member = proxy<LegionProxy>().getMemberInfo(id);
  if (!member) return;
  if (!mayGetSpoils(*member)) return say(380008);  // 入盟不久，还不能分得战利品

  if (chosen_.erase(id) == 0) chosen_.insert(id);
  refresh();
  showChoice();
}

void LegionWelfareWarAllotPanel::onAll() {
  auto members = proxy<LegionProxy>().getMemberInfoList();
  size_t allowed = size_t(std::ranges::count_if(members, mayGetSpoils));
  bool isToChooseAll = allowed == 0 || chosen_.size() < allowed;  // if nobody is allowed, the player is told why

  chosen_.clear();
  if (isToChooseAll) {
    for (const LegionMemberInfo& member : members)
      if (mayGetSpoils(member)) chosen_.insert(member.id);
  }
  if (isToChooseAll && allowed < members.size()) say(380011);  // 入盟不久的成员不能分得战利品

  refresh();
  showChoice();
}

void LegionWelfareWarAllotPanel::showChoice() {
  auto members = proxy<LegionProxy>().getMemberInfoList();
  int chosen = int(chosen_.size());
  find("allBtn/img")->setVisible(chosen > 0 && chosen == std::ranges::count_if(members, mayGetSpoils));
  setText("countTxt", fmt::format("已选{}人", chosen));
  const int mostForEach = item_.number / std::max(1, chosen);
  slider_.setEnterCount(std::max(1, mostForEach), UIMoveBtn::Start::Least);
}

void LegionWelfareWarAllotPanel::onEach(int each) {
  each_ = each;
  setText("eachTxt", fmt::format("每人 +{}", each));
  find("sureBtn")->dropPressIfChanged({.key = {int(chosen_.size()), each}});
}

void LegionWelfareWarAllotPanel::onSure() {
  if (chosen_.empty()) return say(3031);                     // 请先选择成员
  if (item_.number < int(chosen_.size())) return say(3032);  // 战利品不够分给这么多人

  int limit = proxy<LegionWelfareProxy>().getLimitTimes();
  bool isTooMuch = std::ranges::any_of(chosen_, [&](Id id) {
    const LegionMemberInfo* member = proxy<LegionProxy>().getMemberInfo(id);
    return member && limit - member->welfareTimes < each_;
  });

  if (isTooMuch) {
    Question::ask(this, &LegionWelfareWarAllotPanel::allotmentOffer);
  } else {
    allot();
  }
}

// While the player is asked, another officer may be quicker.
std::optional<Offer> LegionWelfareWarAllotPanel::allotmentOffer() {
  if (chosen_.empty() || !proxy<LegionProxy>().isOfficer()) return {};
  return Offer{.key = {item_.type, item_.number, int(chosen_.size())},
               .content = TextWords::get(380009),  // 有成员将超出可领取的数量，仍要分配吗？
               .onYes = handler(this, &LegionWelfareWarAllotPanel::allot)};
}

void LegionWelfareWarAllotPanel::allot() {
  proxy<LegionWelfareProxy>().allot({item_.type, item_.power, each_}, {chosen_.begin(), chosen_.end()});
}

// Each member whose row is in sight gets his share before the player's eyes. If the popup shows other spoils by now,
// the player has chosen members for those, and they stay chosen.
void LegionWelfareWarAllotPanel::onAllotted(const AppEvent::Allotted& allotted) {
  constexpr float interval = 0.1f;  // s between two members' shares
  const auto& [type, members] = allotted;
  if (type != item_.type) return;
  for (Id id : members) chosen_.erase(id);
  showChoice();

  ListView& list = find("list");
  auto all = proxy<LegionProxy>().getMemberInfoList();
  int flown = 0;
  for (int i = 0; i < int(all.size()); ++i) {
    Node* row = list.item(i);
    if (!row || std::ranges::count(members, all[size_t(i)].id) == 0) continue;
    flyIcon(getPanelRoot(), {item_.power, item_.type, 0}, find("icon"), row->find("head"), interval * float(flown));
    ++flown;
  }
}

// ---- activity

LegionWelfareActivePanel::LegionWelfareActivePanel(const PanelPlace& place) : BasicPanel(place) {
  onHarmlessTap(find("yield/takeBtn"), &LegionWelfareActivePanel::onTake);
  onTap(find("yield/gatherBtn"), &LegionWelfareActivePanel::onGather);
  onHarmlessTap(find("board/rankBtn"), &LegionWelfareActivePanel::onRanks);
  listen(AppEvent::PROXY_LEGION_UPDATE_WELFARE_TIP, &LegionWelfareActivePanel::refresh);
  listen(AppEvent::PROXY_LEGION_MATE_GAVE, &LegionWelfareActivePanel::ask);
}

void LegionWelfareActivePanel::onShowHandler() {
  ask();
  refresh();
}

void LegionWelfareActivePanel::refresh() {
  const auto& welfare = proxy<LegionWelfareProxy>();
  const auto& told = welfare.getPanelInfo();
  const WelfarePanelInfo hall = told.value_or(WelfarePanelInfo());
  Row level = ConfigDataManager::find(ConfigData::LegionActiveConfig, {{"level", hall.activityLv}});
  int need = level ? level.num("activeneed") : 0;

  find("board/value")->setVisible(told.has_value());
  setText("board/levelTxt", told ? TextWords::get(Words::level, hall.activityLv) : "");
  setText("board/value/num", fmt::format("{}/{}", hall.activityValue, need));
  ProgressBar& bar = find("board/value/bar");
  bar.setProgress(hall.activityValue, need);
  setText("board/infoTxt", level ? level.text("info") : "");

  auto waiting = hall.waiting();
  auto taken = hall.taken();
  for (size_t i = 0; i < waiting.size(); ++i) {
    setText(fmt::format("yield/waiting{}", i + 1), StringUtils::formatNumberByK3(double(waiting[i])));
    setText(fmt::format("yield/taken{}", i + 1), StringUtils::formatNumberByK3(double(taken[i])));
  }

  find("yield/takeBtn")->setVisible(welfare.checkGetResourceState());
  find("yield/gatherBtn")->setVisible(told && !welfare.checkGetResourceState());

  if (!told) return find<ListView>("list").showWaiting();
  const Table& missions = ConfigDataManager::table(ConfigData::LegActMissionConfig);
  fillRows(find("list"), std::vector<Row>(missions.begin(), missions.end()), &LegionWelfareActivePanel::drawMission);
}

void LegionWelfareActivePanel::drawMission(Mission& row, const Row& mission) {
  auto done = proxy<LegionWelfareProxy>().getPanelInfo().value_or(WelfarePanelInfo()).missions();
  const size_t place = size_t(mission.num("ID")) - 1;

  UIIcon::on(row.icon).updateData({GamePowerConfig::Other, mission.num("icon"), 0}, {.isTouchable = false});
  row.name.setText(mission.text("name"));
  row.reward.setText(fmt::format("活跃 +{}", mission.num("reward")));
  row.num.setText(fmt::format("{}/{}", place < done.size() ? done[place] : 0, mission.num("max")));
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

void LegionWelfareActiveTipPanel::drawMember(Line& line, const MemberActivityInfo& member) {
  int title = 3412;                                     // 成员
  if (member.job == LegionProxy::DEPUTY) title = 3411;  // 副盟主
  if (member.job == LegionProxy::LEADER) title = 3410;  // 盟主

  ComponentUtils::renderPlace(line.medal, line.rank, member.activityrank);
  line.name.setText(member.name);
  line.job.setText(TextWords::get(title));
  line.value.setText(StringUtils::formatNumberByK3(double(member.activityvalue)));
}
