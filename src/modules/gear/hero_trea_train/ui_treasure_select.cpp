#include "modules/gear/hero_trea_train/ui_treasure_select.h"

#include "component/screen/texture_manager.h"
#include "component/widget/image_paths.h"
#include "game/text_words.h"

UITreasureSelect::UITreasureSelect(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(3814));  // 选择要还原的属性
  onTapBeside(&UITreasureSelect::leave);
}

void UITreasureSelect::setSubject(const TreasureSelect& select) {
  select_ = select;
  chosen_.reset();
  fillRows(list_, select.choices, &UITreasureSelect::drawChoice);
}

void UITreasureSelect::drawChoice(Line& line, const TreasureChoice& choice) {
  TextureManager::updateImageView(line.icon, ImagePaths::getTreasureHighAttImgUrl(choice.typeid_));
  line.name.setText(choice.name);
  line.property.setText(choice.propertyName + "  +" + choice.property);
  line.mark.setVisible(choice.number == chosen_);
  onHarmlessTap(line.root, &UITreasureSelect::onRow, choice.number, {.lockMs = 0});
  onTap(line.confirm, &UITreasureSelect::onConfirm, choice.number);
}

void UITreasureSelect::onRow(int number) {
  chosen_ = number;
  fillRows(list_, select_.choices, &UITreasureSelect::drawChoice);
}

void UITreasureSelect::onConfirm(int number) {
  if (select_.onSelect(number)) hide();
}

void UITreasureSelect::onClosePanelHandler() {
  if (!chosen_ || select_.onSelect(*chosen_)) hide();
}
