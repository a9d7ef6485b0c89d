#include "game/proxy/legion/legion_donation_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/proxy/legion/legion_welfare_proxy.h"
#include "game/say.h"

namespace {

// What the server is asked.
enum Command {
  GET_OR_RAISE_HALL = 220007,
  DONATE_TO_HALL = 220008,
  DONATE_TO_SCIENCE = 220009,
  GET_OR_RAISE_SCIENCE = 220010,
  GET_HUB = 220600,
  ANNOUNCE_GIFTS = 220700
};

using Power = PlayerPowerDefine;

enum Opt { TELL, RAISE };
struct OptRequest {
  int opt = TELL;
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
int64_t Donation::held() const { return proxy<RoleProxy>().getRoleAttrValue(attribute()); }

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
  MsgCenter::addEventListener(AppEvent::PROXY_LEGION_EXIT_INFO, handler(this, &LegionDonationProxy::forget));

  onGranted<GET_OR_RAISE_HALL>(&LegionDonationProxy::onHall);
  onGranted<GET_HUB>([this](const Hub& answer) { onArmy(answer.armyInfo); });
  onGranted<DONATE_TO_HALL>([this](const HallAnswer& answer, const Gift& gift) {
    onGiven(DonationTo::HALL, gift);
    onHall(answer);
  });

  onGranted<GET_OR_RAISE_SCIENCE>(&LegionDonationProxy::onTech);
  onGranted<DONATE_TO_SCIENCE>([this](const TechAnswer& answer, const Gift& gift) {
    onGiven(DonationTo::SCIENCE, gift);
    onTech(answer);
  });
}

// Since the last login an answer may have been lost with the link, or a day have begun.
void LegionDonationProxy::initSyncData(const Message&) {
  for (auto& counts : counts_) counts.reset();
}

void LegionDonationProxy::resetAttr() { forget(); }

void LegionDonationProxy::forget() {
  army_.reset();
  tech_.reset();
  for (auto& counts : counts_) counts.reset();
  for (Tally& tally : tallies_) tally = {};
}

void LegionDonationProxy::resetCountSyncData() {
  for (auto& counts : counts_)
    if (counts) counts->clear();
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

void LegionDonationProxy::count(DonationTo to, const std::vector<Count>& counts) {
  auto& known = counts_[size_t(to)];
  if (!known) known.emplace();
  for (const Count& count : counts) (*known)[count.resType] = count.curCount;
}

void LegionDonationProxy::onHall(const HallAnswer& answer) {
  count(DonationTo::HALL, answer.resInfo);
  onArmy(answer.armyInfo);
}

void LegionDonationProxy::onArmy(const std::optional<LegionArmyInfo>& army) {
  if (army) army_ = army;
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_HALL_UPDATE);
}

void LegionDonationProxy::onTech(const TechAnswer& answer) {
  count(DonationTo::SCIENCE, answer.resInfo);
  if (answer.techInfo) {
    tech_ = answer.techInfo;
    proxy<RoleProxy>().setRoleAttrValue(Power::POWER_contribute, tech_->myContribute);
  }
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_SCITECH_UPDATE);
}

LegionSubTechInfo LegionDonationProxy::getSubTech(int id) const {
  const LegionSubTechInfo* known = tech_ ? lookUp(tech_->subTech, id, &LegionSubTechInfo::subTechId) : nullptr;
  return known ? *known : LegionSubTechInfo{id};
}

int LegionDonationProxy::expOf(int tech, int level) {
  int type = ConfigDataManager::find(ConfigData::LegionScienceConfig, tech).num("type");
  return ConfigDataManager::find(ConfigData::LegionLevelConfig, {{"type", type}, {"level", level}}).num("reqexp");
}

int LegionDonationProxy::topOf(int tech) {
  int type = ConfigDataManager::find(ConfigData::LegionScienceConfig, tech).num("type");
  auto levels = ConfigDataManager::filter(ConfigData::LegionLevelConfig, {{"type", type}});
  return levels.empty() ? 0 : levels.back().num("level");
}

// Counts that the server hasn't told today are those of a new day.
Donation LegionDonationProxy::next(DonationTo to, int kind) const {
  constexpr int goldTimes = 30, resourceTimes = 6;  // how often a day allows gold, and each resource
  const auto& counts = counts_[size_t(to)];
  const int* known = counts ? lookUp(*counts, kind) : nullptr;
  const int number = known ? std::max(1, *known) : 1;

  const bool isGold = kind == Donation::GOLD;
  const int most = isGold ? goldTimes : resourceTimes;
  const int priced = std::min(number, most);  // the tables end with the day's last donation
  Row row = isGold ? ConfigDataManager::find(ConfigData::GoldContibuteConfig, {{"num", priced}})
                   : ConfigDataManager::find(ConfigData::ResContributeConfig, {{"restype", kind}, {"num", priced}});
  return {.kind = kind,
          .need = row.num(isGold ? "goldneed" : "reqneed"),
          .number = number,
          .contribute = row.num("contribute"),
          .score = row.num("score"),
          .exp = row.num("LegSciexp") * getSciencePercent() / 100,
          .canBeGiven = number <= most};
}

std::optional<std::vector<Donation>> LegionDonationProxy::getResData(DonationTo to) const {
  if (!counts_[size_t(to)]) return {};
  std::vector<Donation> all;
  for (int kind : kinds) all.push_back(next(to, kind));
  return all;
}

bool LegionDonationProxy::donateToHall(int kind) {
  return requestWithContext<DONATE_TO_HALL>(Gift{next(DonationTo::HALL, kind)}, HallGift{kind});
}

bool LegionDonationProxy::donateToTech(int tech, int kind) {
  return requestWithContext<DONATE_TO_SCIENCE>(Gift{next(DonationTo::SCIENCE, kind), tech}, TechGift{tech, kind});
}

// An active legion's members do more for a science with their first donation of the day.
int LegionDonationProxy::getSciencePercent() const {
  const auto& counts = counts_[size_t(DonationTo::SCIENCE)];
  bool isFirst = counts && std::ranges::all_of(*counts, [](const auto& count) { return count.second <= 1; });
  int level = proxy<LegionWelfareProxy>().getLegionActivityLevel();
  int percent = ConfigDataManager::find(ConfigData::LegionActiveConfig, {{"level", level}}).num("scoretimes");
  return isFirst && percent > 0 ? percent : 100;
}

void LegionDonationProxy::onGiven(DonationTo to, const Gift& gift) {
  const Donation& given = gift.given;
  if (to == DonationTo::HALL) {
    say(3217, given.contribute, given.score);  // 获得{}贡献，同盟建设度+{}
  } else {
    say(3216, given.contribute,  // 获得{}贡献，{}经验+{}
        std::string(ConfigDataManager::find(ConfigData::LegionScienceConfig, gift.tech).text("name")), given.exp);
  }

  Tally& tally = tallies_[size_t(to)];
  (given.kind == Donation::GOLD ? tally.gold : tally.resources) += given.need;
  MsgCenter::sendNotification(AppEvent::PROXY_LEGION_CONTRIBUTE_UPDATE, given);
}

void LegionDonationProxy::announce(DonationTo to) {
  constexpr int leastGold = 15;  // less isn't announced; for resources the table says how much it takes
  constexpr int hallPanel = 1, sciencePanel = 2;
  Tally tally = std::exchange(tallies_[size_t(to)], {});
  Row legion =
      ConfigDataManager::find(ConfigData::LegionConfig, proxy<RoleProxy>().getRoleAttrInt(Power::POWER_legionLevel));
  if (legion && tally.resources < legion.num("donateNum")) tally.resources = 0;
  if (tally.gold < leastGold) tally.gold = 0;
  if ((tally.gold == 0 && tally.resources == 0) || !proxy<RoleProxy>().hasLegion()) return;

  send<ANNOUNCE_GIFTS>(Announcement{tally.gold, tally.resources, to == DonationTo::HALL ? hallPanel : sciencePanel});
}
