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
  onHarmlessTap(chooseBtn_, &EquipUpNewPanel::onChoose);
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

  EquipInfo shown = *piece;
  shown.level = level;
  name_.setText(EquipPiece::nameOf(shown));
  name_.setColor(ColorUtils::getColorByQuality(shown.quality));

  std::string attribute = EquipPiece::attributeOf(shown.upproperty) + "：";
  now_.setText(attribute + EquipPiece::plus(EquipProxy::getBonus(shown)));
  bool isAtTop = expOf(level) == 0;
  ++shown.level;
  next_.setText(isAtTop ? TextWords::get(Words::topLevel) : attribute + EquipPiece::plus(EquipProxy::getBonus(shown)));
}

// Light runs through the bar, behind its figures.
void EquipUpNewPanel::onLevel(int reached) {
  constexpr auto beam = "rpg-the-light-beam";
  Node& bar = find("piece/expBar/bar");
  Sprite& light = Effects::playClip(beam, bar);
  light.setPosition(bar.width() / 2, bar.height() / 2);
  light.stopActions();  // they would repeat the clip without end
  light.run(act::sequence(act::frames(clipFrames(beam)), act::removeSelf()));
  drawBonus(reached);
}

void EquipUpNewPanel::playEquipLvUpEffect(int64_t strengthened) {
  if (strengthened != id_) return;  // the player has opened another piece meanwhile
  Effects::play("rgb-qianghua", icon_, {.once = true}).setPosition(icon_.width() / 2, icon_.height() / 2);
}

std::vector<EquipInfo> EquipUpNewPanel::food() const {
  auto pieces = proxy<EquipProxy>().getEquipAllHome();
  std::erase_if(pieces, [this](const EquipInfo& piece) { return piece.id == id_; });
  return pieces;
}

void EquipUpNewPanel::drawFood() {
  auto pieces = food();
  int exp = 0;
  for (const EquipInfo& piece : pieces) exp += useids_.contains(piece.id) ? EquipProxy::getEatenExp(piece) : 0;
  total_.setText(std::to_string(exp));
  offerOn(upBtn_, this, &EquipUpNewPanel::mealOffer);
  fillCells(list_, pieces, &EquipUpNewPanel::drawCell, "item");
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
  for (const EquipInfo& piece : food())
    if (qualities.contains(piece.quality)) useids_.insert(piece.id);
  drawFood();
}

void EquipUpNewPanel::onChoose() { module().show<EquipQualityPanel>(); }

std::optional<Offer> EquipUpNewPanel::mealOffer() const {
  constexpr int violet = 4;
  const EquipInfo* piece = equip();
  const std::vector<int64_t> eaten(useids_.begin(), useids_.end());

  bool isDear = false;
  std::string asRead;
  for (const EquipInfo& other : food()) {
    if (!useids_.contains(other.id)) continue;
    isDear |= other.quality >= violet && !other.isVoucher();  // vouchers are made to be devoured
    asRead += fmt::format("{} Lv.{},", other.id, other.level);
  }

  return Offer{.key = {id_, asRead},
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
  bool isTicked = !box.isSelected();
  if (choice == ALL) {
    for (Choice& each : choices_) each.box.setSelected(isTicked);
  } else {
    box.setSelected(isTicked);
    all.setSelected(false);
  }
}

void EquipQualityPanel::onOk() {
  std::set<int> qualities;
  for (int i = 0; i < QUALITIES; ++i)
    if (choices_[size_t(i)].box.isSelected()) qualities.insert(i + 1);
  hide();
  module().callIfShown(&EquipUpNewPanel::chooseQualities, qualities);
}
