#include "component/widget/army/ui_show_fight_buff.h"

#include "framework/color_utils.h"
#include "game/text_words.h"
#include "platform/scene/text.h"

UIShowFightBuff::UIShowFightBuff(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(2000));  // 战斗加成
}

void UIShowFightBuff::setSubject(const FightBuffs& buffs) {
  inForce_ = buffs.inForce;
  fillRows(listView_, buffs.lines, &UIShowFightBuff::draw);
}

void UIShowFightBuff::draw(Row& row, const FightBuffs::Line& line) {
  bool isInForce = std::ranges::find(inForce_, line.fightBuffId) != inForce_.end();
  row.str.setText(line.str);
  row.str.setColor(isInForce ? ColorUtils::wordGoodColor : ColorUtils::wordGrayColor);
}
