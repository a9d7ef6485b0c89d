#include "game/proxy/legion/legion_donation_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/legion/legion_welfare_proxy.h"
#include "game/say.h"

namespace {

using Power = PlayerPowerDefine;

enum Opt { GET, RAISE };
struct OptRequest {
  int opt = GET;
  FIELDS(opt)
};
struct HallGift {
  int power = 0;
  FIELDS(power)
};
struct TechGift {
  int techId = 0, power = 0;
  FIELDS(techId, power)
};
struct Announcement {
  int64_t gold = 0, res = 0;
  int panel = 0;
  FIELDS(gold, res, panel)
};

}  // namespace

int Donation::attribute() const { return kind == GOLD ? Power::POWER_gold : kind; }
int64_t Donation::owned() const { return proxy<RoleProxy>().getRoleAttrValue(attribute()); }

struct LegionDonationProxy::Count {
  int resType = 0, curCount = 0;
  FIELDS(resType, curCount)
};
struct LegionDonationProxy::HallAnswer {
  int rs = 0;
  std::optional<LegionArmyInfo> armyInfo;
  std::vector<Count> resInfo;
  FIELDS(rs, armyInfo, resInfo)
};
struct LegionDonationProxy::TechAnswer {
  int rs = 0;
  std::optional<LegionTechInfo> techInfo;
  std::vector<Count> resInfo;
  FIELDS(rs, techInfo, resInfo)
};

LegionDonationProxy::LegionDonationProxy() {
  struct Hub {  // the legion's main page
    int rs = 0;
    std::optional<LegionArmyInfo> armyInfo;
    FIELDS(rs, armyInfo)
  };
  MsgCenter::addEventListener(AppEvent::PROXY_LEGION_EXIT_INFO, handler(this, &LegionDonationProxy::resetAttr));

  onGranted<GET_OR_RAISE_HALL>(&LegionDonationProxy::onHallAnswer);
  onGranted<LegionProxy::GET_HUB>([this](const Hub& answer) { updateHall(answer.armyInfo); });
  onGranted<DONATE_TO_HALL>([this](const HallAnswer& answer, const SentDonation& sent) {
    onDonated(DonationTo::HALL, sent);
    onHallAnswer(answer);
  });

  onGranted<GET_OR_RAISE_SCIENCE>(&LegionDonationProxy::onTechAnswer);
  onGranted<DONATE_TO_SCIENCE>([this](const TechAnswer& answer, const SentDonation& sent) {
    onDonated(DonationTo::SCIENCE, sent);
    onTechAnswer(answer);
  });
}

// Since the last login an answer may have been lost with the link, or a new day have begun.
void LegionDonationProxy::initSyncData(const Message&) {
  for (auto& numbers : nextNumbers_) numbers.reset();
}

void LegionDonationProxy::resetAttr() {
  army_.reset();
  tech_.reset();
  for (auto& numbers : nextNumbers_) numbers.reset();
  for (Tally& tally : tallies_) tally = {};
}

void LegionDonationProxy::resetCountSyncData() {
  for (auto& numbers : nextNumbers_)
    if (numbers) numbers->clear();
  if (!proxy<RoleProxy>().hasLegion()) return;
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_HALL_UPDATE);
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_SCITECH_UPDATE);
  askHall();
  askScience();
}

void LegionDonationProxy::askHall() const { query<GET_OR_RAISE_HALL>(OptRequest{}); }
void LegionDonationProxy::raiseHall() { request<GET_OR_RAISE_HALL>(OptRequest{RAISE}); }
void LegionDonationProxy::askScience() const { query<GET_OR_RAISE_SCIENCE>(OptRequest{}); }
void LegionDonationProxy::raiseScience() { request<GET_OR_RAISE_SCIENCE>(OptRequest{RAISE}); }

void LegionDonationProxy::storeCounts(DonationTo to, const std::vector<Count>& counts) {
  auto& numbers = nextNumbers_[size_t(to)];
  if (!numbers) numbers.emplace();
  for (const Count& count : counts) (*numbers)[count.resType] = count.curCount;
}

void LegionDonationProxy::onHallAnswer(const HallAnswer& answer) {
  storeCounts(DonationTo::HALL, answer.resInfo);
  updateHall(answer.armyInfo);
}

void LegionDonationProxy::updateHall(const std::optional<LegionArmyInfo>& army) {
  if (army) army_ = army;
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_HALL_UPDATE);
}

void LegionDonationProxy::onTechAnswer(const TechAnswer& answer) {
  storeCounts(DonationTo::SCIENCE, answer.resInfo);
  if (answer.techInfo) {
    tech_ = answer.techInfo;
    proxy<RoleProxy>().setRoleAttrValue(Power::POWER_contribute, tech_->myContribute);
  }
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_SCITECH_UPDATE);
}

LegionProgress LegionDonationProxy::progressOf(int techId) const {
  const LegionSubTechInfo* known = tech_ ? lookUp(tech_->subTech, techId, &LegionSubTechInfo::subTechId) : nullptr;
  const LegionSubTechInfo science = known ? *known : LegionSubTechInfo{techId};
  const int type = ConfigDataManager::find(ConfigData::LegionScienceConfig, techId).num("type");
  const auto levels = ConfigDataManager::filter(ConfigData::LegionLevelConfig, {{"type", type}});
  const int top = levels.empty() ? 0 : levels.back().num("level");
  return {science.subTechLv, top, science.subTechExp, expOf(techId, science.subTechLv)};
}

int LegionDonationProxy::expOf(int techId, int level) {
  int type = ConfigDataManager::find(ConfigData::LegionScienceConfig, techId).num("type");
  return ConfigDataManager::find(ConfigData::LegionLevelConfig, {{"type", type}, {"level", level}}).num("reqexp");
}

// A kind without a number was not given yet on this day.
Donation LegionDonationProxy::getNextDonation(DonationTo to, int kind) const {
  constexpr int goldTimes = 30, resourceTimes = 6;  // how often a day allows gold, and each resource
  const auto& numbers = nextNumbers_[size_t(to)];
  const int* known = numbers ? lookUp(*numbers, kind) : nullptr;
  const int number = known ? std::max(1, *known) : 1;

  const bool isGold = kind == Donation::GOLD;
  const int maxNumber = isGold ? goldTimes : resourceTimes;
  const int listed = std::min(number, maxNumber);  // the tables end with the day's last donation
  Row row = isGold ? ConfigDataManager::find(ConfigData::GoldContibuteConfig, {{"num", listed}})
                   : ConfigDataManager::find(ConfigData::ResContributeConfig, {{"restype", kind}, {"num", listed}});
  return {.kind = kind,
          .need = row.num(isGold ? "goldneed" : "reqneed"),
          .number = number,
          .contribute = row.num("contribute"),
          .score = row.num("score"),
          .exp = row.num("LegSciexp") * getSciencePercent() / 100,
          .canBeGiven = number <= maxNumber};
}

std::optional<std::vector<Donation>> LegionDonationProxy::getResData(DonationTo to) const {
  if (!nextNumbers_[size_t(to)]) return {};
  std::vector<Donation> all;
  for (int kind : kinds) all.push_back(getNextDonation(to, kind));
  return all;
}

bool LegionDonationProxy::donateToHall(int kind) {
  return requestWithContext<DONATE_TO_HALL>(SentDonation{getNextDonation(DonationTo::HALL, kind)}, HallGift{kind});
}

bool LegionDonationProxy::donateToTech(int techId, int kind) {
  return requestWithContext<DONATE_TO_SCIENCE>(SentDonation{getNextDonation(DonationTo::SCIENCE, kind), techId},
                                               TechGift{techId, kind});
}

// An active legion's members do more for a science with their first donation of the day.
int LegionDonationProxy::getSciencePercent() const {
  const auto& numbers = nextNumbers_[size_t(DonationTo::SCIENCE)];
  bool isFirst = numbers && std::ranges::all_of(*numbers, [](const auto& number) { return number.second <= 1; });
  int level = proxy<LegionWelfareProxy>().getLegionActivityLevel();
  int percent = ConfigDataManager::find(ConfigData::LegionActiveConfig, {{"level", level}}).num("scoretimes");
  return isFirst && percent > 0 ? percent : 100;
}

void LegionDonationProxy::onDonated(DonationTo to, const SentDonation& sent) {
  const Donation& donation = sent.donation;
  if (to == DonationTo::HALL) {
    say(3217, donation.contribute, donation.score);  // 获得{}贡献，同盟建设度+{}
  } else {
    const std::string science(ConfigDataManager::find(ConfigData::LegionScienceConfig, sent.techId).text("name"));
    say(3216, donation.contribute, science, donation.exp);  // 获得{}贡献，{}经验+{}
  }

  Tally& tally = tallies_[size_t(to)];
  int64_t& sum = donation.kind == Donation::GOLD ? tally.gold : tally.resources;
  sum += donation.need;
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_CONTRIBUTE_UPDATE, donation);
}

void LegionDonationProxy::announce(DonationTo to) {
  constexpr int minGold = 15;  // less isn't announced; the minimum of resources stands in the table
  constexpr int hallPanel = 1, sciencePanel = 2;
  Tally tally = std::exchange(tallies_[size_t(to)], {});
  Row legion =
      ConfigDataManager::find(ConfigData::LegionConfig, proxy<RoleProxy>().getRoleAttrInt(Power::POWER_legionLevel));
  if (legion && tally.resources < legion.num("donateNum")) tally.resources = 0;
  if (tally.gold < minGold) tally.gold = 0;
  if ((tally.gold == 0 && tally.resources == 0) || !proxy<RoleProxy>().hasLegion()) return;

  send<ANNOUNCE_GIFTS>(Announcement{tally.gold, tally.resources, to == DonationTo::HALL ? hallPanel : sciencePanel});
}
