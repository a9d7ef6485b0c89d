#include "modules/war/town_rank/town_rank_module.h"

#include "component/widget/rich_label.h"
#include "component/widget/ui_head_img.h"
#include "framework/color_utils.h"
#include "game/proxy/player/own_legion.h"
#include "game/text_words.h"

namespace {

RichText orNobody(const std::string& name) {
  return name.empty() ? RichText(TextWords::get(360010), ColorUtils::wordBadColor) : RichText(name);  // 虚位以待
}

const TownKingInfo* viceOf(const TownRankInfo& info, size_t index) {
  return index < info.viceKingInfoList.size() ? &info.viceKingInfoList[index] : nullptr;
}

}  // namespace

TownRankPanel::TownRankPanel(const PanelPlace& place) : BasicPanel(place) { setTitleImg("town_krank"); }

// The first legion has the upper part of the screen to itself.
void TownRankPanel::onShowHandler() {
  constexpr int kingsFrame = 1;
  std::vector<TownRankInfo> legions = proxy<CityWarProxy>().getTownRankInfoList();
  const TownRankInfo first = legions.empty() ? TownRankInfo{} : legions.front();

  UIHeadImg::on(find("first/master/head"))
      .updateData({.icon = legions.empty() ? UIHeadImg::nullHead : first.townKingInfo.headIcon,
                   .frameId = kingsFrame,
                   .playerId = first.townKingInfo.playerId});
  RichLabel::on(find("first/master/nameTxt")).setString({{orNobody(first.townKingInfo.name)}});
  setText("first/plate/legionTxt", legions.empty() ? "" : orNobody(first.legionName).text);
  setText("first/plate/areaTxt", legions.empty() ? "" : std::to_string(first.totalArea));

  for (int i = 0; i < 2; ++i) setVice(i + 1, viceOf(first, size_t(i)));
  if (!legions.empty()) legions.erase(legions.begin());
  fillRows(find("list"), std::move(legions), &TownRankPanel::drawLegion);
}

void TownRankPanel::setVice(int number, const TownKingInfo* vice) {
  std::string path = "first/vice" + std::to_string(number);
  RichLabel::on(find(path + "/nameTxt")).setString({{orNobody(vice ? vice->name : "")}});
  UIHeadImg::on(find(path + "/head"))
      .updateData({.icon = vice ? vice->headIcon : UIHeadImg::nullHead, .playerId = vice ? vice->playerId : Id()});
}

void TownRankPanel::drawLegion(LegionRow& row, const TownRankInfo& info, int index) {
  constexpr int firstRank = 2;  // of the list: the first legion isn't in it
  row.own.setVisible(isOwnLegion(info.legionName));
  row.rank.setText(std::to_string(index + firstRank));
  row.king.setText(info.townKingInfo.name);
  row.legion.setText(info.legionName);
  auto viceName = [&info](size_t i) {
    const TownKingInfo* vice = viceOf(info, i);
    return orNobody(vice ? vice->name : "");
  };
  RichLabel::on(row.vices).setString({{viceName(0), {"  "}, viceName(1)}});
  row.area.setText(std::to_string(info.totalArea));
}
