#include "modules/city/institute/military_project_panel.h"

#include "component/screen/basic_module.h"
#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "component/widget/offer_button.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "framework/nth.h"
#include "framework/string_utils.h"
#include "game/global_config.h"
#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/city/institute/military_module.h"
#include "platform/core/whole.h"
#include "platform/scene/action.h"

namespace {

constexpr int kHighestRank = 6;

struct SoldierCell {
  int kind = 0, count = 0;
  FIELDS(kind, count)
};

std::string nameOf(int arm) {
  constexpr int names[] = {510021, 510022, 510023, 510024};  // 骑兵, 刀兵, 枪兵, 弓兵
  return TextWords::get(nth(names, arm));
}

}  // namespace

MilitaryProjectPanel::MilitaryProjectPanel(const PanelPlace& place) : BasicPanel(place) {
  onHarmlessTap(find("mainPanel/leftBtn"), &MilitaryProjectPanel::turn, -1);
  onHarmlessTap(find("mainPanel/rightBtn"), &MilitaryProjectPanel::turn, 1);
  onHarmlessTap(find("mainPanel/lastCtrlBtn"), &MilitaryProjectPanel::onLastCtrlBtn);
  exposeToGuide("reinforceBtn", reinforceBtn_);
  pages_.setEndless(true);
  pages_.onTurned(handler(this, &MilitaryProjectPanel::onPage));

  auto shown = MilitaryProxy::getAttriTableByConfigInfo(ConfigDataManager::find(ConfigData::MilitaryLevelConfig, 1));
  auto attribute = attributes_.begin();
  for (const auto& [id, value] : shown) {
    if (attribute == attributes_.end()) break;
    Row row = ConfigDataManager::find(ConfigData::ResourceConfig, id);
    attribute->id = id;
    attribute->name.setText(row.text("name"));
    // If an attribute has no picture, nothing stands in for it.
    TextureManager::updateImageView(
        attribute->icon, fmt::format("images/newGui1/{}.png", GlobalConfig::SmallIconRefPath(row.num("icon"))), "");
    ++attribute;
  }
  listen(AppEvent::PROXY_MILITARY_UPDATE, &MilitaryProjectPanel::onUpdateProjecePanel);
  listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &MilitaryProjectPanel::showNextStep);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &MilitaryProjectPanel::showNextStep);
}

ArmCard& MilitaryProjectPanel::card(int page) { return pages_.page(page)->getOrAttach<ArmCard>(); }

int MilitaryProjectPanel::arm() const {
  constexpr int lastPage = int(std::size(arms)) - 1;
  return arms[size_t(std::clamp(pages_.current(), 0, lastPage))];
}

void MilitaryProjectPanel::onShowHandler() {
  for (int page = 0; page < pages_.count(); ++page) card(page).show(arms[page]);
  onPage();
  main_.setVisible(!module().isModuleRunAction());
}

void MilitaryProjectPanel::onAfterActionHandler() { main_.setVisible(true); }
void MilitaryProjectPanel::onHideHandler() { endStep(); }

void MilitaryProjectPanel::turn(int pages) { pages_.turnTo(pages_.current() + pages); }

void MilitaryProjectPanel::onPage() {
  int current = pages_.current();
  for (int page = 0; page < pages_.count(); ++page) card(page).setResting(page != current);

  Node& marker = find("mainPanel/indexPanel/showIcon");
  Node& dot = find("mainPanel/indexPanel/indexIcon" + std::to_string(current + 1));
  marker.setX(dot.x());

  showNextStep();
  showAttributes();
}

// ---- the next step

Row MilitaryProjectPanel::nextLevel() const {
  MilitaryInfo info = proxy<MilitaryProxy>().getMilitaryInfoByType(arm());
  return MilitaryProxy::getLevelConfigInfo(info.type, info.level + 1, info.rank);
}

Row MilitaryProjectPanel::nextRank() const {
  MilitaryInfo info = proxy<MilitaryProxy>().getMilitaryInfoByType(arm());
  return MilitaryProxy::getRankConfiInfo(info.type, info.rank + 1);
}

void MilitaryProjectPanel::showNextStep() {
  const auto& institute = proxy<MilitaryProxy>();
  Row level = nextLevel();
  Row rank = level ? Row() : nextRank();

  for (Node* part : std::initializer_list<Node*>{&reinforceBtn_, &materials_, &needsTxt_})
    part->setVisible(level || rank);
  needsTxt_.setText(level ? whyNoLevel(level).needs : whyNoRank(rank).needs);
  offerOn(reinforceBtn_, this, &MilitaryProjectPanel::nextStepOffer);
  setText("mainPanel/reinforceBtn", TextWords::get(level ? 510002 : 510003));  // 强化 / 升阶

  const auto& materials = (level ? level : rank).cells<RewardItem>("consume");
  constexpr const char* partOfRow = "panel0";  // panel01, panel02 and so on
  fillCells(materials_, materials, &MilitaryProjectPanel::drawMaterial, partOfRow);

  MilitaryInfo info = institute.getMilitaryInfoByType(arm());
  bool isHighest = info.rank == kHighestRank && info.level == institute.getMaxLevelByType(info.type);
  maxRankTxt_.setText(isHighest ? nameOf(info.type) + TextWords::get(510025) : "");  // 已达到最高军阶

  lastCtrlTxt_.setText(std::to_string(institute.getAllLastCtrlNum()));
  nextCtrlTxt_.setText(rank ? fmt::format("+{}", institute.getNextLastCtrlByType(info.type)) : "");
  NodeUtils::alignNodeL2R({&lastCtrlTxt_, &nextCtrlTxt_}, 2);
  Node& button = find("mainPanel/lastCtrlBtn");
  Node& caption = button.find("caption");
  NodeUtils::centerNodes({&caption, &lastCtrlTxt_, &nextCtrlTxt_}, button.width());
  button.setX(level || rank ? besideNext_ : main_.width() / 2);
}

MilitaryProjectPanel::Refusal MilitaryProjectPanel::whyNoLevel(Row level) {
  if (int needed = level.num("condition"); proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level) < needed)
    return {TextWords::get(510005, needed), 510007};  // 需要主公{}级 / 主公等级不足
  const auto& before = level.cells<int>("preRank");
  if (before.size() == 2 && proxy<MilitaryProxy>().getMilitaryInfoByType(before[0]).rank < before[1])
    return {TextWords::get(510004, nameOf(before[0]), before[1]), 510006};  // 需要{}达到{}阶 / 其他兵种的军阶不足
  return {};
}

MilitaryProjectPanel::Refusal MilitaryProjectPanel::whyNoRank(Row rank) {
  Refusal refusal;
  for (const auto& [kind, count] : rank.cells<SoldierCell>("condition")) {
    int64_t held = proxy<RoleProxy>().getRolePowerValue(GamePowerConfig::Soldier, kind);
    // 需要{}{}名（现有{}）
    refusal.needs +=
        TextWords::get(510009, ConfigDataManager::find(ConfigData::ArmKindsConfig, kind).text("name"), count, held);
    if (held < count) refusal.tip = 510010;  // 士兵数量不足
  }
  return refusal.tip ? refusal : Refusal{};
}

std::optional<Offer> MilitaryProjectPanel::nextStepOffer() const {
  Row level = nextLevel();
  Row rank = level ? Row() : nextRank();
  if (!level && !rank) return {};

  MilitaryInfo info = proxy<MilitaryProxy>().getMilitaryInfoByType(arm());
  auto& institute = proxy<MilitaryProxy>();
  return Offer{.key = {arm(), bool(level)},
               .level = level ? info.level : info.rank,
               .costs = (level ? level : rank).cells<RewardItem>("consume"),
               .onYes = handler(&institute, level ? &MilitaryProxy::raiseLevel : &MilitaryProxy::raiseRank, arm()),
               .whyNot = (level ? whyNoLevel(level) : whyNoRank(rank)).tip};
}

void MilitaryProjectPanel::onLastCtrlBtn() { module().show<MilitaryLastCtrlPanel>(); }

// ---- materials

void MilitaryProjectPanel::drawMaterial(Material& cell, const RewardItem& cost) {
  int64_t held = proxy<RoleProxy>().getRolePowerValue(cost);
  UIIcon& icon = UIIcon::on(cell.icon);
  icon.updateData({cost.power, cost.typeid_, held}, {.showNum = false});
  cell.name.setText(icon.look().name);
  RichLabel::on(cell.num).setString({ComponentUtils::ownedOfNeeded(held, cost.num, StringUtils::formatNumberByK3)});
}

// ---- attributes

void MilitaryProjectPanel::showAttributes() {
  const auto& institute = proxy<MilitaryProxy>();
  auto totals = institute.getCurAttriTable(arm());
  auto gains = institute.getDiffAttriTable(arm());
  for (Attribute& shown : attributes_) {
    auto write = [&shown](double value) { return RoleProxy::attriToShowStr(shown.id, toWhole<int64_t>(value)); };
    auto gain = gains.find(shown.id);
    shown.total.setText("+" + (totals.contains(shown.id) ? write(totals[shown.id]) : "0"));
    shown.gain.setText(gain == gains.end() ? "" : TextWords::get(510011, write(gain->second)));
    shown.arrow.setVisible(gain != gains.end());
    NodeUtils::alignNodeL2R({&shown.total, &shown.arrow, &shown.gain}, 10);
  }
}

void MilitaryProjectPanel::flashAttributes() {
  for (Attribute& shown : attributes_) Effects::play("rgb-jgs-shuaxin", shown.light, {.once = true});
}

// ---- the server's answer

// The step is shown as a short scene, unless the player looks at another arm by now.
void MilitaryProjectPanel::onUpdateProjecePanel(const MilitaryStep& step) {
  constexpr float mark = 0.3f, flash = 0.5f, write = 0.2f;  // s that each part of the scene takes
  if (step.arm != arm() || !main_.isVisible()) return onShowHandler();

  endStep();
  showNextStep();
  card(pages_.current()).play(step.action);
  if (step.action == MilitaryAction::MARK) showAttributes();

  veil_.setVisible(true);
  auto end = act::call(handler(this, &MilitaryProjectPanel::endStep));
  if (step.action == MilitaryAction::MARK) return veil_.run(act::sequence(act::delay(mark), std::move(end)));
  veil_.run(act::sequence(act::delay(flash), act::call(handler(this, &MilitaryProjectPanel::flashAttributes)),
                          act::delay(write), act::call(handler(this, &MilitaryProjectPanel::showAttributes)),
                          std::move(end)));
}

void MilitaryProjectPanel::endStep() {
  veil_.stopActions();
  veil_.setVisible(false);
}
