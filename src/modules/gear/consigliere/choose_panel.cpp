#include "modules/gear/consigliere/choose_panel.h"

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "framework/color_utils.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

ChoosePanel::ChoosePanel(const PanelPlace& place) : BasicPanel(place) {
  setText("confirmBtn", TextWords::get(Words::ok));
  onGuardedTap(find("confirmBtn"), &ChoosePanel::onConfirm);
}

void ChoosePanel::setSubject(const AdviserChoice& choice) {
  choice_ = choice;
  setTitle(choice.title.empty() ? TextWords::get(270054) : choice.title);  // 选择军师
  if (choice.candidates.empty()) say(270071);                              // 没有可以选择的军师
  fillCells(list_, choice.candidates, &ChoosePanel::drawCell);
  // If the cells fill less than a row, they stand in its middle.
  if (Node* row = list_.item(0)) NodeUtils::showRow(*row, "cell", choice.candidates.size());
}

void ChoosePanel::drawCell(Cell& cell, const AdviserInfo& adviser) {
  Row kind = ConsigliereProxy::getDataById(adviser.typeId);
  TextureManager::updateImageView(cell.head, "images/counsellorIcon/" + std::to_string(kind.num("head")) + ".png");
  cell.name.setText(std::string(kind.text("name")) + (adviser.lv > 0 ? " +" + std::to_string(adviser.lv) : ""));
  cell.name.setColor(ColorUtils::getColorByQuality(kind.num("quality")));
  cell.box.setVisible(!choice_.isResult);
  cell.box.setTouchEnabled(false);  // the whole cell is tapped
  cell.box.setSelected(std::ranges::count(choice_.chosen, adviser.id) > 0);
  onGuardedTap(cell.root, &ChoosePanel::onTick, adviser.id, {.lockMs = 0});
}

void ChoosePanel::onTick(Id id) {
  if (choice_.isResult) return;
  const bool wasChosen = std::erase(choice_.chosen, id) > 0;
  if (!wasChosen) {
    if (choice_.chosen.size() >= ConsigliereProxy::MERGED) return say(270082);  // 最多选择六位军师
    choice_.chosen.push_back(id);
  }
  fillCells(list_, choice_.candidates, &ChoosePanel::drawCell);
}

void ChoosePanel::onConfirm() {
  hide();
  choice_.onChosen(choice_.chosen);
}
