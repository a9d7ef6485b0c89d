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
#include "framework/look_up.h"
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
  onTap(find("mainPanel/leftBtn"), &MilitaryProjectPanel::turnPages, -1);
  onTap(find("mainPanel/rightBtn"), &MilitaryProjectPanel::turnPages, 1);
  onTap(find("mainPanel/lastCtrlBtn"), &MilitaryProjectPanel::onLastCtrlBtn);
  exposeToGuide("reinforceBtn", reinforceBtn_);
  pages_.setEndless(true);
  pages_.onTurned(handler(this, &MilitaryProjectPanel::onPageTurned));

  auto shown = MilitaryProxy::getAttriTableByConfigInfo(ConfigDataManager::find(ConfigData::MilitaryLevelConfig, 1));
  auto attribute = attributes_.begin();
  for (const auto& [id, value] : shown) {
    if (attribute == attributes_.end()) break;
    Row row = ConfigDataManager::find(ConfigData::ResourceConfig, id);
    attribute->id = id;
    attribute->name.setText(row.text("name"));
    const std::string picture = fmt::format("images/newGui1/{}.png", GlobalConfig::SmallIconRefPath(row.num("icon")));
    constexpr const char* noStandIn = "";  // an attribute without a picture gets no other one
    TextureManager::updateImageView(attribute->icon, picture, noStandIn);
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
  onPageTurned();
  mainPanel_.setVisible(!module().isModuleRunAction());
}

void MilitaryProjectPanel::onAfterActionHandler() { mainPanel_.setVisible(true); }
void MilitaryProjectPanel::onHideHandler() { endScene(); }

void MilitaryProjectPanel::turnPages(int pages) { pages_.turnTo(pages_.current() + pages); }

void MilitaryProjectPanel::onPageTurned() {
  int current = pages_.current();
  for (int page = 0; page < pages_.count(); ++page) card(page).setEffectsPaused(page != current);

  Node& marker = find("mainPanel/indexPanel/showIcon");
  Node& dot = find("mainPanel/indexPanel/indexIcon" + std::to_string(current + 1));
  marker.setX(dot.x());

  showNextStep();
  showAttributes();
}

// ---- the next step

// Each rank has its levels, after which comes the next rank.
MilitaryProjectPanel::Step MilitaryProjectPanel::nextStep() const {
  MilitaryInfo info = proxy<MilitaryProxy>().getMilitaryInfoByType(arm());
  if (Row level = MilitaryProxy::getLevelConfigInfo(info.type, info.level + 1, info.rank)) return {level};
  return {MilitaryProxy::getRankConfiInfo(info.type, info.rank + 1), true};
}

void MilitaryProjectPanel::showNextStep() {
  const auto& institute = proxy<MilitaryProxy>();
  const Step step = nextStep();

  for (Node* part : std::initializer_list<Node*>{&reinforceBtn_, &materials_, &needsTxt_})
    part->setVisible(bool(step.row));
  needsTxt_.setText(step.refusal().requirements);
  offerOn(reinforceBtn_, this, &MilitaryProjectPanel::nextStepOffer);
  setText("mainPanel/reinforceBtn", TextWords::get(step.isRank ? 510003 : 510002));  // 升阶 / 强化

  constexpr const char* partOfRow = "panel0";  // panel01, panel02 and so on
  fillCells(materials_, step.row.cells<RewardItem>("consume"), &MilitaryProjectPanel::drawMaterial, partOfRow);

  MilitaryInfo info = institute.getMilitaryInfoByType(arm());
  bool isHighest = info.rank == kHighestRank && info.level == institute.getMaxLevelByType(info.type);
  maxRankTxt_.setText(isHighest ? nameOf(info.type) + TextWords::get(510025) : "");  // 已达到最高军阶

  lastCtrlTxt_.setText(std::to_string(institute.getAllLastCtrlNum()));
  nextCtrlTxt_.setText(step.isRank && step.row ? fmt::format("+{}", institute.getNextLastCtrlByType(info.type)) : "");
  NodeUtils::alignNodeL2R({&lastCtrlTxt_, &nextCtrlTxt_}, 2);
  Node& button = find("mainPanel/lastCtrlBtn");
  Node& caption = button.find("caption");
  NodeUtils::centerNodes({&caption, &lastCtrlTxt_, &nextCtrlTxt_}, button.width());
  button.setX(step.row ? lastCtrlBtnX_ : mainPanel_.width() / 2);
}

MilitaryProjectPanel::Refusal MilitaryProjectPanel::levelRefusal(Row level) {
  const int neededLevel = level.num("condition");
  if (proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level) < neededLevel)
    return {TextWords::get(510005, neededLevel), 510007};  // 需要主公{}级 / 主公等级不足

  const auto& otherArm = level.cells<int>("preRank");  // an arm and the rank that it needs first
  if (otherArm.size() == 2 && proxy<MilitaryProxy>().getMilitaryInfoByType(otherArm[0]).rank < otherArm[1])
    return {TextWords::get(510004, nameOf(otherArm[0]), otherArm[1]), 510006};  // 需要{}达到{}阶 / 其他兵种的军阶不足
  return {};
}

MilitaryProjectPanel::Refusal MilitaryProjectPanel::rankRefusal(Row rank) {
  Refusal refusal;
  for (const auto& [kind, count] : rank.cells<SoldierCell>("condition")) {
    int64_t owned = proxy<RoleProxy>().getRolePowerValue(GamePowerConfig::Soldier, kind);
    Row soldier = ConfigDataManager::find(ConfigData::ArmKindsConfig, kind);
    // 需要{}{}名（现有{}）
    refusal.requirements += TextWords::get(510009, soldier.text("name"), count, owned);
    if (owned < count) refusal.tip = 510010;  // 士兵数量不足
  }
  return refusal.tip ? refusal : Refusal{};
}

std::optional<Offer> MilitaryProjectPanel::nextStepOffer() const {
  const Step step = nextStep();
  if (!step.row) return {};

  MilitaryInfo info = proxy<MilitaryProxy>().getMilitaryInfoByType(arm());
  auto& institute = proxy<MilitaryProxy>();
  return Offer{
      .key = {arm(), step.isRank},
      .level = step.isRank ? info.rank : info.level,
      .costs = step.row.cells<RewardItem>("consume"),
      .onYes = handler(&institute, step.isRank ? &MilitaryProxy::raiseRank : &MilitaryProxy::raiseLevel, arm()),
      .whyNot = step.refusal().tip};
}

void MilitaryProjectPanel::onLastCtrlBtn() { module().show<MilitaryLastCtrlPanel>(); }

// ---- materials

void MilitaryProjectPanel::drawMaterial(Material& cell, const RewardItem& cost) {
  int64_t owned = proxy<RoleProxy>().getRolePowerValue(cost);
  UIIcon& icon = UIIcon::on(cell.icon);
  icon.updateData({cost.power, cost.typeid_, owned}, {.showNum = false});
  cell.name.setText(icon.look().name);
  RichLabel::on(cell.num).setString({ComponentUtils::ownedOfNeeded(owned, cost.num, StringUtils::formatNumberByK3)});
}

// ---- attributes

void MilitaryProjectPanel::showAttributes() {
  const auto& institute = proxy<MilitaryProxy>();
  auto totals = institute.getCurAttriTable(arm());
  auto gains = institute.getDiffAttriTable(arm());
  for (Attribute& shown : attributes_) {
    auto asText = [&shown](double value) { return RoleProxy::attriToShowStr(shown.id, toWhole<int64_t>(value)); };
    const double* total = lookUp(totals, shown.id);
    const double* gain = lookUp(gains, shown.id);
    shown.total.setText("+" + (total ? asText(*total) : "0"));
    shown.gain.setText(gain ? TextWords::get(510011, asText(*gain)) : "");
    shown.arrow.setVisible(gain != nullptr);
    NodeUtils::alignNodeL2R({&shown.total, &shown.arrow, &shown.gain}, 10);
  }
}

void MilitaryProjectPanel::flashAttributes() {
  for (Attribute& shown : attributes_) Effects::play("rgb-jgs-shuaxin", shown.light, {.once = true});
}

// ---- the server's answer

// The step is shown as a short scene, unless the player looks at another arm by now.
void MilitaryProjectPanel::onUpdateProjecePanel(const MilitaryStep& step) {
  constexpr float markTime = 0.3f, flashTime = 0.5f, numbersTime = 0.2f;  // s that each part of the scene takes
  if (step.arm != arm() || !mainPanel_.isVisible()) return onShowHandler();

  endScene();
  showNextStep();
  card(pages_.current()).playStep(step.action);
  if (step.action == MilitaryAction::MARK) showAttributes();

  veil_.setVisible(true);
  auto end = act::call(handler(this, &MilitaryProjectPanel::endScene));
  if (step.action == MilitaryAction::MARK) return veil_.run(act::sequence(act::delay(markTime), std::move(end)));
  veil_.run(act::sequence(act::delay(flashTime), act::call(handler(this, &MilitaryProjectPanel::flashAttributes)),
                          act::delay(numbersTime), act::call(handler(this, &MilitaryProjectPanel::showAttributes)),
                          std::move(end)));
}

void MilitaryProjectPanel::endScene() {
  veil_.stopActions();
  veil_.setVisible(false);
}
