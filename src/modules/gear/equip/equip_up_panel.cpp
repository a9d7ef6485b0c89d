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
  onTap(chooseBtn_, &EquipUpNewPanel::onChoose);
  listen(AppEvent::PROXY_UPDATE_All_EQUIPS, &EquipUpNewPanel::refresh);
  listen(AppEvent::PROXY_EQUIP_STRENGTHENED, &EquipUpNewPanel::playEquipLvUpEffect);
}

void EquipUpNewPanel::setSubject(int64_t id) {
  pieceId_ = id;
  useids_.clear();
}

void EquipUpNewPanel::onShowHandler() {
  const EquipInfo* piece = strengthenedPiece();
  if (!piece) return onClosePanelHandler();  // devoured meanwhile: back to the panel before
  EquipPiece::showIcon(icon_, *piece);
  drawBonus(piece->level);
  expBar_.show({piece->level, piece->exp});
  drawDevourable();
}

// Pieces that were ticked stay so while they lie in the house.
void EquipUpNewPanel::refresh() {
  const EquipInfo* piece = strengthenedPiece();
  if (!piece) return onClosePanelHandler();  // devoured meanwhile: back to the panel before

  const auto pieces = devourable();
  std::erase_if(useids_, [&](int64_t id) { return std::ranges::count(pieces, id, &EquipInfo::id) == 0; });
  drawDevourable();

  expBar_.runTo({piece->level, piece->exp});
  if (expForNextLevel(piece->level) == 0) drawBonus(piece->level);  // the bar doesn't run to the highest level
}

int EquipUpNewPanel::expForNextLevel(int level) const {
  const EquipInfo* piece = strengthenedPiece();
  return piece ? EquipProxy::getLevelRow(piece->quality, level).num("expneed") : 0;
}

void EquipUpNewPanel::drawBonus(int level) {
  const EquipInfo* piece = strengthenedPiece();
  if (!piece) return;

  EquipInfo atLevel = *piece;
  atLevel.level = level;
  name_.setText(EquipPiece::nameOf(atLevel));
  name_.setColor(ColorUtils::getColorByQuality(atLevel.quality));

  std::string attribute = EquipPiece::attributeOf(atLevel.upproperty) + "：";
  bonusNow_.setText(attribute + EquipPiece::plus(EquipProxy::getBonus(atLevel)));
  if (expForNextLevel(level) == 0) return bonusNext_.setText(TextWords::get(Words::topLevel));
  ++atLevel.level;
  bonusNext_.setText(attribute + EquipPiece::plus(EquipProxy::getBonus(atLevel)));
}

// Light runs through the bar, behind its figures.
void EquipUpNewPanel::onLevel(int reached) {
  constexpr auto beam = "rpg-the-light-beam";
  Node& bar = find("piece/expBar/bar");
  Sprite& light = Effects::playClip(beam, bar);
  light.setPosition(bar.middle());
  light.stopActions();  // playClip() lets the clip repeat without end, but the light is to run through once
  light.run(act::sequence(act::frames(clipFrames(beam)), act::removeSelf()));
  drawBonus(reached);
}

void EquipUpNewPanel::playEquipLvUpEffect(int64_t strengthenedId) {
  if (strengthenedId != pieceId_) return;  // the player has opened another piece meanwhile
  Effects::playInMiddle("rgb-qianghua", icon_, {.once = true});
}

std::vector<EquipInfo> EquipUpNewPanel::devourable() const {
  auto pieces = proxy<EquipProxy>().getEquipAllHome();
  std::erase_if(pieces, [this](const EquipInfo& piece) { return piece.id == pieceId_; });
  return pieces;
}

void EquipUpNewPanel::drawDevourable() {
  auto pieces = devourable();
  int exp = 0;
  for (const EquipInfo& piece : pieces)
    if (useids_.contains(piece.id)) exp += EquipProxy::getEatenExp(piece);
  totalExp_.setText(std::to_string(exp));
  offerOn(upBtn_, this, &EquipUpNewPanel::strengthenOffer);
  fillCells(list_, pieces, &EquipUpNewPanel::drawCell, "item");
}

void EquipUpNewPanel::drawCell(Cell& cell, const EquipInfo& equip) {
  EquipPiece::showIcon(cell.icon, equip);
  cell.level.setText(fmt::format("Lv.{}", equip.level));
  cell.exp.setText(fmt::format("经验{}", EquipProxy::getEatenExp(equip)));
  cell.mark.setVisible(useids_.contains(equip.id));
  onGuardedTap(cell.root, &EquipUpNewPanel::onPiece, equip.id, {.lockMs = 0});
}

void EquipUpNewPanel::onPiece(int64_t id) {
  if (useids_.contains(id)) {
    useids_.erase(id);
  } else {
    useids_.insert(id);
  }
  drawDevourable();
}

void EquipUpNewPanel::chooseQualities(const std::set<int>& qualities) {
  useids_.clear();
  for (const EquipInfo& piece : devourable())
    if (qualities.contains(piece.quality)) useids_.insert(piece.id);
  drawDevourable();
}

void EquipUpNewPanel::onChoose() { module().show<EquipQualityPanel>(); }

std::optional<Offer> EquipUpNewPanel::strengthenOffer() const {
  constexpr int violet = 4;
  const EquipInfo* piece = strengthenedPiece();
  const std::vector<int64_t> devouredIds(useids_.begin(), useids_.end());

  bool isAnyPrecious = false;
  std::string piecesAsRead;
  for (const EquipInfo& other : devourable()) {
    if (!useids_.contains(other.id)) continue;
    isAnyPrecious |= other.quality >= violet && !other.isVoucher();  // vouchers are made to be devoured
    piecesAsRead += fmt::format("{} Lv.{},", other.id, other.level);
  }

  int whyNot = 0;
  if (devouredIds.empty()) whyNot = 743;                           // 请选择你需要吞噬的装备！
  if (!piece || expForNextLevel(piece->level) == 0) whyNot = 742;  // 该装备已达到最大等级！

  return Offer{
      .key = {pieceId_, piecesAsRead},
      .content = isAnyPrecious ? "提示：您要吞噬的强化材料中含有紫色品质的装备，是否确认消耗进行强化操作？" : "",
      .onYes = handler([id = pieceId_, devouredIds] { proxy<EquipProxy>().strengthen(id, devouredIds); }),
      .whyNot = whyNot};
}

// ---- by quality

EquipQualityPanel::EquipQualityPanel(const PanelPlace& place) : BasicPanel(place) {
  for (int i = 0; i <= ALL; ++i) {
    choices_[size_t(i)].box.setTouchEnabled(false);  // the whole place is tapped
    onGuardedTap(choices_[size_t(i)].root, &EquipQualityPanel::onChoice, i);
  }
  onGuardedTap(okBtn_, &EquipQualityPanel::onOk);
}

void EquipQualityPanel::onShowHandler() {
  for (Choice& choice : choices_) choice.box.setSelected(false);
}

void EquipQualityPanel::onChoice(int choice) {
  CheckBox& box = choices_[size_t(choice)].box;
  CheckBox& all = choices_[ALL].box;
  bool isTicked = !box.isSelected();
  if (choice == ALL) {
    for (Choice& other : choices_) other.box.setSelected(isTicked);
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
