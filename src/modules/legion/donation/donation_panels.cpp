#include "modules/legion/donation/donation_panels.h"

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/widget/offer_button.h"
#include "component/widget/reward_flight.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/proxy/legion/legion_proxy.h"
#include "game/words.h"

namespace {

std::string nameOf(const Row& tech) { return std::string(tech.text("name")); }

std::string textOf(const LegionProgress& progress) {
  return progress.isTop() ? TextWords::get(Words::topLevel) : fmt::format("{}/{}", progress.gathered, progress.needed);
}

}  // namespace

void LegionBuild::showProgress(const std::optional<LegionProgress>& progress) {
  contribution.setText(std::to_string(LegionProxy::getMineContribute()));
  num.setVisible(progress.has_value());
  bar.setVisible(progress.has_value());
  raise.setVisible(progress && !progress->isTop() && proxy<LegionProxy>().isAllowed("buildLevel"));
  level.setText(progress ? TextWords::get(Words::level, progress->level) : "");
  if (!progress) return;

  num.setText(textOf(*progress));
  if (progress->isTop()) {
    bar.setPercent(100);
  } else {
    bar.setProgress(progress->gathered, progress->needed);
  }
  NodeUtils::setEnable(raise, progress->canRise());
}

void DonationRow::show(const Donation& next, int points) {
  UIIcon::on(icon).updateData({GamePowerConfig::Resource, next.attribute(), 0}, {.isTouchable = false});
  need.setText(StringUtils::formatNumberByK3(double(next.need)));
  owned.setText(StringUtils::formatHeldAgainst(next.owned(), next.need, StringUtils::formatNumberByK3));
  owned.setColor(ColorUtils::enoughColor(next.owned() >= next.need));
  score.setText(fmt::format("+{}", points));
  contribute.setText(fmt::format("+{}", next.contribute));
}

void DonationPanel::listDonations(DonationTo target) {
  target_ = target;
  fillRows(find("list"), proxy<LegionDonationProxy>().getResData(target), &DonationPanel::drawDonation);
}

void DonationPanel::drawDonation(DonationRow& row, const Donation& next) {
  row.show(next, target_ == DonationTo::HALL ? next.score : next.exp);
  NodeUtils::setGray(row.give, !next.canBeGiven || !acceptsDonations());
  offerOn(row.give, this, &DonationPanel::donationOffer, next.kind);
}

// Each donation costs more than the last one, until the price falls back at the beginning of a new day.
std::optional<Offer> DonationPanel::donationOffer(int kind) {
  if (!proxy<RoleProxy>().hasLegion()) return {};

  Donation next = proxy<LegionDonationProxy>().getNextDonation(target_, kind);
  Offer offer{.key = {int(target_), kind}, .onYes = handler(this, &DonationPanel::give, kind)};
  if (kind == Donation::GOLD) {
    offer.gold = next.need;
    offer.content = TextWords::get(3213, next.need);  // 是否捐献{}元宝？
    offer.checksGoldFirst = true;
  } else {
    // Each amount is several times the last one, and a player who taps on would give all he has. With the amount in
    // `key`, a tap that was meant for one donation doesn't make the next.
    offer.key = {int(target_), kind, next.need};
    offer.costs = {{GamePowerConfig::Resource, kind, next.need}};

    constexpr int unasked = 2;  // the day's first donations are small, and need no question
    if (next.number > unasked) {
      const std::string amount = StringUtils::formatNumberByK3(double(next.need));
      offer.content = TextWords::get(3220, amount, ItemLook::of(offer.costs[0]).name);  // 是否捐献{}{}？
    }
    offer.whyNot = next.owned() < next.need ? Words::resourcesShort : 0;
  }

  if (!next.canBeGiven) offer.whyNot = 3158;     // 今日该项捐献次数已用完
  if (!acceptsDonations()) offer.whyNot = 3210;  // 科技等级不能超过科技院等级
  return offer;
}

// ---- the hall

LegionHallModule::LegionHallModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<LegionHallPanel>();
}

HallDonationPanel::HallDonationPanel(const PanelPlace& place) : DonationPanel(place) {
  if (PanelFrame::isIn(getPanelRoot())) {
    setTitleImg("legionHall");
    frame().setHtmlStr("html/help_legion.html");
  }

  listen(AppEvent::PROXY_LEGION_HALL_UPDATE, &HallDonationPanel::refresh);
  listen(AppEvent::PROXY_LEGION_CONTRIBUTE_UPDATE, &HallDonationPanel::onGiven);
  listen(AppEvent::PROXY_LEGION_INFO_UPDATE, &HallDonationPanel::refresh);
  listen(AppEvent::PROXY_LEGION_MATE_GAVE, &HallDonationPanel::askServer);
  listen(AppEvent::POWER_VALUE_UPDATE, &HallDonationPanel::refresh);
}

void HallDonationPanel::onShowHandler() {
  shownLevel_.reset();
  askServer();
  refresh();
}

void HallDonationPanel::refresh() {
  const auto& hall = proxy<LegionDonationProxy>().getArmyInfo();
  setText("board/nameTxt", hall ? hall->armyName : proxy<RoleProxy>().getLegionName());
  build_.show(hall);
  offerOn(build_.raise, this, &HallDonationPanel::nextLevelOffer);

  const bool hasRisen = hall && shownLevel_ && hall->armyLv > *shownLevel_;
  if (hasRisen) {
    Node& image = find("board/image");
    Effects::playInMiddle("rpg-upgrade", image, {.once = true});
  }
  shownLevel_ = hall ? std::optional(hall->armyLv) : std::nullopt;

  listDonations(DonationTo::HALL);
}

// The icon of what was given flies from its row into the bar of the hall's progress.
void HallDonationPanel::onGiven(const Donation& given) {
  ListView& list = find("list");
  const auto index = std::ranges::find(LegionDonationProxy::kinds, given.kind) - LegionDonationProxy::kinds.begin();
  Node* row = list.item(int(index));
  if (!row) return;  // the player has scrolled it out of view

  flyIcon(getPanelRoot(), {GamePowerConfig::Resource, given.attribute(), 0}, row->find("icon"), find("board/build"));
}

std::optional<Offer> HallDonationPanel::nextLevelOffer() const {
  const auto& hall = proxy<LegionDonationProxy>().getArmyInfo();
  if (!proxy<LegionProxy>().isAllowed("buildLevel") || !hall || !hall->progress().canRise()) return {};
  return Offer{.key = {hall->armyLv},
               .content = TextWords::get(3212),  // 确定提升同盟大厅等级吗？
               .onYes = handler([] { proxy<LegionDonationProxy>().raiseHall(); })};
}

// ---- sciences

LegionScienceTechModule::LegionScienceTechModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<LegionScienceDonatePanel, ScienceTechUpgratePanel>();
}

LegionScienceDonatePanel::LegionScienceDonatePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("legionHall");
  tabs_.add<LegionScienceHallPanel>(TextWords::get(560206));  // 大厅捐献
  tabs_.add<LegionScienceTechPanel>(TextWords::get(3219));    // 同盟科技
  tabs_.keepsTab = true;
}

LegionScienceTechPanel::LegionScienceTechPanel(const PanelPlace& place) : BasicPanel(place) {
  setText("board/nameTxt", TextWords::get(3221));  // 科技院
  listen(AppEvent::PROXY_LEGION_SCITECH_UPDATE, &LegionScienceTechPanel::refresh);
  listen(AppEvent::PROXY_LEGION_INFO_UPDATE, &LegionScienceTechPanel::refresh);
  listen(AppEvent::PROXY_LEGION_MATE_GAVE, &LegionScienceTechPanel::askServer);
  listen(AppEvent::POWER_VALUE_UPDATE, &LegionScienceTechPanel::refresh);
}

void LegionScienceTechPanel::onShowHandler() {
  askServer();
  refresh();
}

void LegionScienceTechPanel::refresh() {
  const auto& academy = proxy<LegionDonationProxy>().getTechInfo();
  build_.show(academy);
  offerOn(build_.raise, this, &LegionScienceTechPanel::nextLevelOffer);
  if (!academy) return find<ListView>("list").showWaiting();  // the academy's level says which sciences are open

  auto techs = ConfigDataManager::filter(ConfigData::LegionScienceConfig, {});
  std::ranges::stable_sort(techs, {}, [](const Row& tech) { return tech.num("sort"); });
  fillRows(find("list"), std::move(techs), &LegionScienceTechPanel::drawTech);
}

void LegionScienceTechPanel::drawTech(Tech& row, const Row& tech) {
  const auto& donations = proxy<LegionDonationProxy>();
  int id = tech.num("ID");
  int academyLevel = donations.getScienceLevel();
  const LegionProgress science = donations.progressOf(id);
  bool isOpen = tech.num("seciencelv") <= academyLevel;

  UIIcon::on(row.icon).updateData({GamePowerConfig::Other, tech.num("icon"), 0}, {.isTouchable = false});
  row.name.setText(nameOf(tech));
  row.level.setText(isOpen ? TextWords::get(Words::level, science.level) : TextWords::get(3201));  // 未解锁
  row.lock.setText(isOpen ? "" : TextWords::get(3202, tech.num("seciencelv")));                    // 科技院{}级解锁

  row.exp.setVisible(isOpen);
  row.num.setText(textOf(science));
  row.bar.setProgress(science.gathered, science.needed);  // full at the top, where nothing more is needed

  NodeUtils::setEnable(row.give, isOpen && !science.isTop() && science.level < academyLevel);
  onTap(row.give, &LegionScienceTechPanel::onGive, id);
  onTap(row.root, &LegionScienceTechPanel::onTech, id);
}

void LegionScienceTechPanel::onTech(int techId) {
  UITip::show(handler(this, &LegionScienceTechPanel::techTip, techId));
}

UITip::Content LegionScienceTechPanel::techTip(int techId) const {
  const auto& donations = proxy<LegionDonationProxy>();
  Row tech = ConfigDataManager::find(ConfigData::LegionScienceConfig, techId);
  const LegionProgress science = donations.progressOf(techId);
  auto line = [](const std::string& text, bool isMet = true) {
    return RichLine{{text, ColorUtils::tipSize20, isMet ? ColorUtils::wordColorDark01 : ColorUtils::wordColorDark04}};
  };

  RichLabelLines lines{line(TextWords::get(Words::level, science.level)), line(std::string(tech.text("info"))),
                       line(TextWords::get(3204))};  // 升级条件
  if (science.isTop()) {
    lines.push_back(line(TextWords::get(3215)));  // 已达到最高等级
  } else {
    const int nextLevel = science.level + 1;
    lines.push_back(line(TextWords::get(3205, nextLevel), donations.getScienceLevel() >= nextLevel));  // 科技院达到{}级
    lines.push_back(line(TextWords::get(3206, science.needed), science.gathered >= science.needed));   // 科技经验达到{}
  }
  return {lines, nameOf(tech)};
}

void LegionScienceTechPanel::onGive(int techId) { module().show<ScienceTechUpgratePanel>(techId); }

std::optional<Offer> LegionScienceTechPanel::nextLevelOffer() const {
  const auto& academy = proxy<LegionDonationProxy>().getTechInfo();
  if (!proxy<LegionProxy>().isAllowed("buildLevel") || !academy || !academy->progress().canRise()) return {};
  return Offer{.key = {academy->techLv},
               .content = TextWords::get(3211),  // 确定提升科技院等级吗？
               .onYes = handler([] { proxy<LegionDonationProxy>().raiseScience(); })};
}

ScienceTechUpgratePanel::ScienceTechUpgratePanel(const PanelPlace& place) : DonationPanel(place) {
  setTitle(TextWords::get(3207));  // 科技捐献
  listen(AppEvent::PROXY_LEGION_SCITECH_UPDATE, &ScienceTechUpgratePanel::refresh);
  listen(AppEvent::POWER_VALUE_UPDATE, &ScienceTechUpgratePanel::refresh);
}

void ScienceTechUpgratePanel::setSubject(int techId) {
  techId_ = techId;
  refresh();
}

void ScienceTechUpgratePanel::refresh() {
  Row tech = ConfigDataManager::find(ConfigData::LegionScienceConfig, techId_);
  const LegionProgress science = proxy<LegionDonationProxy>().progressOf(techId_);

  UIIcon::on(find("icon")).updateData({GamePowerConfig::Other, tech.num("icon"), 0}, {.isTouchable = false});
  setText("nameTxt", nameOf(tech));
  setText("levelTxt", TextWords::get(Words::level, science.level));
  setText("infoTxt", tech.text("info"));

  setText("exp/num", textOf(science));
  ProgressBar& bar = find("exp/bar");
  if (acceptsDonations()) {
    bar.setProgress(science.gathered, science.needed);
  } else {
    // Unlike in the list, the game shows an empty bar here when the science is as high as the academy lets it be.
    bar.setPercent(0);
  }

  listDonations(DonationTo::SCIENCE);
}

bool ScienceTechUpgratePanel::acceptsDonations() const {
  const auto& donations = proxy<LegionDonationProxy>();
  return donations.progressOf(techId_).level < donations.getScienceLevel();
}
