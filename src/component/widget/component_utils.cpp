#include "component/widget/component_utils.h"

#include <fmt/format.h>

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/ui_icon.h"
#include "framework/color_utils.h"
#include "game/filter_word_manager.h"
#include "game/sdk_manager.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/core/whole.h"
#include "platform/scene/action.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/list_view.h"
#include "platform/scene/sprite.h"

namespace {

int divideUp(int count, int by) { return (count + by - 1) / by; }

// Fills the places of a list's rows ("icon1", "icon2" and so on); each row stands in the middle.
void showInRows(ListView& list, const char* name, int perRow, const std::vector<RewardItem>& goods,
                void (*draw)(Node& place, const RewardItem& good)) {
  auto drawRow = [=](const ListRow& row) {
    size_t next = size_t(row.index * perRow);
    for (Node* place : NodeUtils::showRow(row.widget, name, goods.size() - next)) {
      draw(*place, goods[next]);
      ++next;
    }
  };
  list.showRows(divideUp(int(goods.size()), perRow), handler(&list, drawRow));
}

// Shares what is shown evenly among the layout's rows, each in the middle. A single row stays on the left if its places
// don't fill the width.
void shareRows(Node& place, const std::vector<Node*>& cells, int count) {
  if (count == 0) return;

  const int places = int(cells.size());
  const float top = cells.front()->y();
  const float bottom = cells.back()->y();
  const Size size = cells.front()->size();
  const int columns = toWhole(place.width() / size.width, 1, places);
  const int rowsOfLayout = divideUp(places, columns);

  if (rowsOfLayout == 1) {
    const bool fillsWidth = place.width() < size.width * float(places + 1);  // there is no room for one more
    if (places > 1 && fillsWidth) NodeUtils::showRow(place, "reward", size_t(count));
    return;
  }
  if (top == bottom) return;  // all places stand in one row, though it is too short for them

  const int perRow = divideUp(count, divideUp(count, columns));
  const float columnWidth = place.width() / float(columns);
  const float rowHeight = (top - bottom) / float(rowsOfLayout - 1);
  for (int i = 0; i < count; ++i) {
    Node& cell = *cells[size_t(i)];
    const int row = i / perRow;
    const int inRow = std::min(perRow, count - row * perRow);
    const float columnsFromMiddle = float(i % perRow) - float(inRow - 1) / 2;
    const float middle = place.width() / 2 + columnWidth * columnsFromMiddle;
    const float anchorOffset = size.width * (cell.anchor().x - 0.5f);
    cell.setPosition(middle + anchorOffset, top - rowHeight * float(row));
  }
}

}  // namespace

void ComponentUtils::renderAllGoods(ListView& list, const std::vector<RewardItem>& rewards) {
  auto draw = [](Node& icon, const RewardItem& reward) { UIIcon::on(icon).updateData(reward, {.showName = true}); };
  showInRows(list, "icon", 5, rewards, draw);
}

void ComponentUtils::renderReturns(ListView& list, const std::vector<RewardItem>& goods) {
  showInRows(list, "cell", 2, goods, &ComponentUtils::renderGood);
}

void ComponentUtils::renderRewards(Node& place, const std::vector<RewardItem>& rewards) {
  std::vector<Node*> cells;
  while (Node* cell = place.child("reward" + std::to_string(cells.size() + 1))) {
    const size_t index = cells.size();
    cells.push_back(cell);
    cell->setVisible(index < rewards.size());
    if (index >= rewards.size()) continue;
    UIIcon::on(cell->find("icon")).updateWithName(rewards[index], cell->find("nameTxt"));
  }
  shareRows(place, cells, int(std::min(rewards.size(), cells.size())));
}

void ComponentUtils::renderGood(Node& cell, const RewardItem& good) {
  UIIcon::on(cell.find("icon")).updateWithName(good, cell.find("nameTxt"), {.showNum = false});
  Text& num = cell.find("numTxt");
  num.setText("×" + std::to_string(good.num));
}

RichLine ComponentUtils::ownedOfNeeded(int64_t owned, int64_t needed, AmountText amountText) {
  // formatHeldAgainst writes only what is owned, and rounds it so that too little never looks like enough.
  return {{StringUtils::formatHeldAgainst(owned, needed, amountText),
           owned >= needed ? ColorUtils::wordGreenColor : ColorUtils::wordRedColor},
          {"/" + amountText(double(needed)), ColorUtils::wordWhiteColor}};
}

void ComponentUtils::renderStar(Node& stars, int count, int total) {
  for (int i = 0; i < int(stars.children().size()); ++i) {
    Sprite& star = stars.find("star" + std::to_string(i + 1));
    star.setVisible(i < std::max(count, total));
    TextureManager::updateImageView(star, i < count ? "images/newGui1/IconStar.png" : "images/newGui1/IconStarBg.png");
  }
  constexpr float centre = 0.5f;  // a row that is anchored there has its stars in the middle
  if (stars.anchor().x == centre) NodeUtils::showRow(stars, "star", size_t(std::max(count, total)));
}

void ComponentUtils::renderPlace(Sprite& medal, Text& number, int place) {
  bool hasMedal = place >= 1 && place <= 3;
  medal.setVisible(hasMedal);
  number.setVisible(!hasMedal);
  number.setText(place > 0 ? std::to_string(place) : "");

  Node* honour = medal.parent()->child("honour");  // a band behind the row, in the medal's metal; not every row has it
  if (honour) honour->setVisible(hasMedal);
  if (!hasMedal) return;

  TextureManager::updateImageView(medal, fmt::format("images/newGui2/IconNum_{}.png", place));
  constexpr uint32_t metals[] = {0xf0c050, 0xb4bcc4, 0xd99a68};
  if (honour) honour->setTint(color(metals[place - 1]));
}

std::string ComponentUtils::placeText(int64_t place) {
  return place > 0 ? std::to_string(place) : TextWords::get(Words::notRanked);
}

void ComponentUtils::colorByPlace(Text& name, int place) {
  constexpr Color firsts[] = {ColorUtils::wordAddColor, ColorUtils::wordPurpleColor, ColorUtils::wordBlueColor};
  name.setColor(place >= 1 && place <= int(std::size(firsts)) ? firsts[place - 1] : name.ownColor());
}

Node* ComponentUtils::playFullScreenWarningAction(Node& parent, int times, bool forever) {
  constexpr int frontmost = 9999;
  constexpr float halfBlink = 0.6f;  // s
  if (Node* before = parent.child("warningLayer")) before->removeFromParent();

  Sprite& frame = parent.addChild(TextureManager::createImageViewFile("bg/ui/hongkuang.png"), frontmost);
  frame.setName("warningLayer");
  frame.setSize(parent.size());
  frame.setPosition(parent.middle());
  frame.setOpacity(0);

  auto blink = act::sequence(act::fadeIn(halfBlink), act::fadeOut(halfBlink));
  if (forever) {
    frame.run(act::forever(std::move(blink)));
    return &frame;
  }
  frame.run(act::sequence(act::repeat(times, std::move(blink)), act::removeSelf()));
  return nullptr;
}

void ComponentUtils::editBoxFilterWorld(EditBox& box, const Handler<void()>& onReturn) {
  box.onConfirmed(handler(&box, [&box, onReturn] {
    const std::string withoutEmoji = SDKManager::filterEmoji(box.text());
    box.setText(FilterWordManager::wordFilter(withoutEmoji));
    onReturn();
  }));
}
