#include "modules/gear/hero_trea_train/ui_treasure_select.h"

#include "component/screen/texture_manager.h"
#include "component/widget/image_paths.h"
#include "game/text_words.h"

UITreasureSelect::UITreasureSelect(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(3814));  // 选择要还原的属性
  onTapBeside(&UITreasureSelect::cancel);
}

void UITreasureSelect::setSubject(const TreasureSelect& select) {
  select_ = select;
  chosenNumber_.reset();
  fillRows(list_, select.choices, &UITreasureSelect::drawChoice);
}

void UITreasureSelect::drawChoice(Line& line, const TreasureChoice& choice) {
  TextureManager::updateImageView(line.icon, ImagePaths::getTreasureHighAttImgUrl(choice.typeid_));
  line.name.setText(choice.name);
  line.property.setText(choice.propertyName + "  +" + choice.property);
  line.mark.setVisible(choice.number == chosenNumber_);
  onTap(line.root, &UITreasureSelect::onRow, choice.number, {.lockMs = 0});
  onGuardedTap(line.confirm, &UITreasureSelect::onConfirm, choice.number);
}

void UITreasureSelect::onRow(int number) {
  chosenNumber_ = number;
  fillRows(list_, select_.choices, &UITreasureSelect::drawChoice);
}

void UITreasureSelect::onConfirm(int number) {
  const bool isSent = select_.onSelect(number);
  if (isSent) hide();
}

void UITreasureSelect::onClosePanelHandler() {
  if (!chosenNumber_) return hide();
  onConfirm(*chosenNumber_);
}
