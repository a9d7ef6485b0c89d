#include "modules/gear/equip/equip_up_panel.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/widget/gear/equip_piece.h"
#include "component/widget/offer_button.h"
#include "framework/color_utils.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/frame_clip.h"

EquipUpNewPanel::EquipUpNewPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("equipup");
  expBar_.onLevel = handler(this, &EquipUpNewPanel::onLevel);
  onSafeTap(chooseBtn_, &EquipUpNewPanel::onChoose);
  listen(AppEvent::PROXY_UPDATE_All_EQUIPS, &EquipUpNewPanel::refresh);
  listen(AppEvent::PROXY_EQUIP_STRENGTHENED, &EquipUpNewPanel::playEquipLvUpEffect);
}

void EquipUpNewPanel::setSubject(int64_t id) {
  id_ = id;
  useids_.clear();
}

void EquipUpNewPanel::onShowHandler() {
  const EquipInfo* piece = equip();
  if (!piece) return onClosePanelHandler();  // devoured meanwhile: back to the panel before
  EquipPiece::showIcon(icon_, *piece);
  drawBonus(piece->level);
  expBar_.show({piece->level, piece->exp});
  drawFood();
}

// Pieces that were ticked stay so while they lie in the house.
void EquipUpNewPanel::refresh() {
  const EquipInfo* piece = equip();
  if (!piece) return onClosePanelHandler();  // devoured meanwhile: back to the panel before
  auto left = food();
  std::erase_if(useids_, [&](int64_t id) { return std::ranges::count(left, id, &EquipInfo::id) == 0; });
  drawFood();
  expBar_.runTo({piece->level, piece->exp});
  if (expOf(piece->level) == 0) drawBonus(piece->level);  // the bar doesn't run to the highest level
}

int EquipUpNewPanel::expOf(int level) const {
  const EquipInfo* piece = equip();
  return piece ? EquipProxy::getLevelRow(piece->quality, level).num("expneed") : 0;
}

void EquipUpNewPanel::drawBonus(int level) {
  const EquipInfo* piece = equip();
  if (!piece) return;
  EquipInfo at = *piece;
  at.level = level;
  name_.setText(EquipPiece::nameOf(at));
  name_.setColor(ColorUtils::getColorByQuality(at.quality));
  std::string attribute = EquipPiece::attributeOf(at.upproperty) + "：";
  now_.setText(attribute + EquipPiece::plus(EquipProxy::getBonus(at)));
  bool isFull = expOf(level) == 0;
  ++at.level;
  next_.setText(isFull ? TextWords::get(Words::topLevel) : attribute + EquipPiece::plus(EquipProxy::getBonus(at)));
}

// Light runs through the bar, behind its figures.
void EquipUpNewPanel::onLevel(int level) {
  constexpr auto beam = "rpg-the-light-beam";
  Node& bar = find("piece/expBar/bar");
  Sprite& light = Effects::playClip(beam, bar);
  light.setPosition(bar.width() / 2, bar.height() / 2);
  light.stopActions();  // the clip would go on and on
  light.run(act::sequence(act::frames(clipFrames(beam)), act::removeSelf()));
  drawBonus(level);
}

void EquipUpNewPanel::playEquipLvUpEffect(int64_t strengthened) {
  if (strengthened != id_) return;  // the player has opened another piece meanwhile
  Effects::play("rgb-qianghua", icon_, {.once = true}).setPosition(icon_.width() / 2, icon_.height() / 2);
}

std::vector<EquipInfo> EquipUpNewPanel::food() const {
  auto all = proxy<EquipProxy>().getEquipAllHome();
  std::erase_if(all, [this](const EquipInfo& one) { return one.id == id_; });
  return all;
}

void EquipUpNewPanel::drawFood() {
  auto all = food();
  int exp = 0;
  for (const EquipInfo& one : all) exp += useids_.contains(one.id) ? EquipProxy::getEatenExp(one) : 0;
  total_.setText(std::to_string(exp));
  offerOn(upBtn_, this, &EquipUpNewPanel::meal);
  cells(list_, all, &EquipUpNewPanel::drawCell, "item");
}

void EquipUpNewPanel::drawCell(Cell& cell, const EquipInfo& equip) {
  EquipPiece::showIcon(cell.icon, equip);
  cell.level.setText(fmt::format("Lv.{}", equip.level));
  cell.exp.setText(fmt::format("经验{}", EquipProxy::getEatenExp(equip)));
  cell.mark.setVisible(useids_.contains(equip.id));
  onTap(cell.root, &EquipUpNewPanel::onFood, equip.id, {.lockMs = 0});
}

void EquipUpNewPanel::onFood(int64_t id) {
  if (useids_.erase(id) == 0) useids_.insert(id);
  drawFood();
}

void EquipUpNewPanel::chooseQualities(const std::set<int>& qualities) {
  useids_.clear();
  for (const EquipInfo& one : food())
    if (qualities.contains(one.quality)) useids_.insert(one.id);
  drawFood();
}

void EquipUpNewPanel::onChoose() { module().show<EquipQualityPanel>(); }

std::optional<Offer> EquipUpNewPanel::meal() const {
  constexpr int violet = 4;
  const EquipInfo* piece = equip();
  const std::vector<int64_t> eaten(useids_.begin(), useids_.end());
  bool isDear = false;
  std::string asRead;
  for (const EquipInfo& one : food()) {
    if (!useids_.contains(one.id)) continue;
    isDear |= one.quality >= violet && !one.isVoucher();  // vouchers are made to be devoured
    asRead += fmt::format("{} Lv.{},", one.id, one.level);
  }
  return Offer{.of = {id_, asRead},
               .content = isDear ? "提示：您要吞噬的强化材料中含有紫色品质的装备，是否确认消耗进行强化操作？" : "",
               .onYes = handler([id = id_, eaten] { proxy<EquipProxy>().strengthen(id, eaten); }),
               .whyNot = !piece || expOf(piece->level) == 0 ? 742  // 该装备已达到最大等级！
                         : eaten.empty()                    ? 743  // 请选择你需要吞噬的装备！
                                                            : 0};
}

// ---- by quality

EquipQualityPanel::EquipQualityPanel(const PanelPlace& place) : BasicPanel(place) {
  for (int i = 0; i <= ALL; ++i) {
    choices_[size_t(i)].box.setTouchEnabled(false);  // the whole place is tapped
    onTap(choices_[size_t(i)].root, &EquipQualityPanel::onChoice, i);
  }
  onTap(okBtn_, &EquipQualityPanel::onOk);
}

void EquipQualityPanel::onShowHandler() {
  for (Choice& choice : choices_) choice.box.setSelected(false);
}

void EquipQualityPanel::onChoice(int choice) {
  CheckBox& box = choices_[size_t(choice)].box;
  CheckBox& all = choices_[ALL].box;
  bool on = !box.isSelected();
  if (choice == ALL) {
    for (Choice& each : choices_) each.box.setSelected(on);
  } else {
    box.setSelected(on);
    all.setSelected(false);
  }
}

void EquipQualityPanel::onOk() {
  std::set<int> qualities;
  for (int i = 0; i < QUALITIES; ++i)
    if (choices_[size_t(i)].box.isSelected()) qualities.insert(i + 1);
  hide();
  module().call(&EquipUpNewPanel::chooseQualities, qualities);
}
