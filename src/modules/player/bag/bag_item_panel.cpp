#include "modules/player/bag/bag_item_panel.h"

#include "component/screen/basic_module.h"
#include "component/widget/offer_button.h"
#include "component/widget/ui_icon.h"
#include "component/widget/ui_icon_tip.h"
#include "framework/time_utils.h"
#include "game/text_words.h"
#include "game/words.h"

// The list is filled without losing its place, so the bag may change while the player scrolls.
void BagItemPanel::onShowHandler() {
  bool showsAll = kind_.showType == 0;
  if (showsAll && module().isModuleRunAction()) return;  // the longest list waits until the bag has slid in
  const auto& bag = proxy<ItemProxy>();
  std::vector<ItemProxy::Entry> items = showsAll ? bag.getAllItemList() : bag.getItemByClassify(kind_.showType);
  fillCells(list_, items, &BagItemPanel::drawCell, "itemBtn");  // a row's cells are itemBtn1 to itemBtn3
}

void BagItemPanel::drawCell(Cell& cell, const ItemProxy::Entry& item) {
  const auto& [info, row] = item;
  UIIcon::on(cell.icon).updateWithName({GamePowerConfig::Item, info.typeid_, info.num}, cell.name,
                                       {.tipShowsOwned = true});

  bool isUsable = ItemProxy::isCanUse(info.typeid_);
  bool isPiece = !isUsable && ItemProxy::isSpeItem(row.num("type"));
  cell.use.setVisible(isUsable || isPiece);
  cell.look.setVisible(!isUsable && !isPiece);
  cell.use.setText(TextWords::get(isPiece ? 5058 : Words::use));  // 合成
  const auto offer = isPiece ? &BagItemPanel::composeOffer : &BagItemPanel::useOffer;
  offerOn(cell.use, this, offer, info.typeid_);
  onTap(cell.look, &BagItemPanel::showItem, info.typeid_);
  if (isUsable) {
    exposeToGuide("item" + std::to_string(info.typeid_), cell.root);
    exposeToGuide("use" + std::to_string(info.typeid_), cell.use);
  }

  cell.cooldownGroup = row.num("use") == ItemProxy::USE_TYPE_SINGLE ? row.num("cdgroup") : 0;
  drawCooldown(cell);
}

void BagItemPanel::drawCooldown(Cell& cell) {
  // `totalSeconds` is none if the group never had a pause.
  auto [secondsLeft, totalSeconds] = proxy<ItemProxy>().getCDGroup(cell.cooldownGroup);
  bool isCoolingDown = cell.cooldownGroup > 0 && secondsLeft > 0 && totalSeconds;
  cell.cooldown.setVisible(isCoolingDown);
  if (!isCoolingDown) return;
  cell.cooldown.setPercent(100 * float(secondsLeft) / float(std::max(1, *totalSeconds)));
  cell.cooldownTime.setText(TimeUtils::getStandardFormatTimeString61(secondsLeft));
}

void BagItemPanel::update() {
  for (int i = 0; i < list_.count(); ++i) {
    if (Node* line = list_.item(i))
      for (auto& cell : line->children()) drawCooldown(cell->getOrAttach<Cell>());
  }
}

std::optional<Offer> BagItemPanel::composeOffer(int typeId) const {
  const auto& bag = proxy<ItemProxy>();
  auto question = bag.composeMsg(typeId, bag.getItemNumByType(typeId));
  int whyNot = 0;
  if (!question) whyNot = 5055;          // 数量不足，无法合成
  if (!kind_.canCompose) whyNot = 5051;  // 请在全部或其他分页中合成
  return Offer{.key = {typeId},
               .costs = ItemProxy::recipeOf(typeId).cells<RewardItem>("costID"),
               .content = question.value_or(""),
               .onYes = handler([typeId] { proxy<ItemProxy>().compose(typeId); }),
               .whyNot = whyNot};
}

void BagItemPanel::showItem(int typeId) {
  UIIconTip::show({GamePowerConfig::Item, typeId}, {.isShareable = false, .tipShowsOwned = true});
}
