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
  std::vector<TownRankInfo> all = proxy<CityWarProxy>().getTownRankInfoList();
  const TownRankInfo first = all.empty() ? TownRankInfo{} : all.front();

  UIHeadImg::on(find("first/master/head"))
      .updateData({.icon = all.empty() ? UIHeadImg::nullHead : first.townKingInfo.headIcon,
                   .frameId = kingsFrame,
                   .playerId = first.townKingInfo.playerId});
  RichLabel::on(find("first/master/nameTxt")).setString({{orNobody(first.townKingInfo.name)}});
  setText("first/plate/legionTxt", all.empty() ? "" : orNobody(first.legionName).text);
  setText("first/plate/areaTxt", all.empty() ? "" : std::to_string(first.totalArea));

  for (int i = 0; i < 2; ++i) setVice(i + 1, viceOf(first, size_t(i)));
  if (!all.empty()) all.erase(all.begin());
  fillRows(find("list"), std::move(all), &TownRankPanel::draw);
}

void TownRankPanel::setVice(int number, const TownKingInfo* vice) {
  std::string place = "first/vice" + std::to_string(number);
  RichLabel::on(find(place + "/nameTxt")).setString({{orNobody(vice ? vice->name : "")}});
  UIHeadImg::on(find(place + "/head"))
      .updateData({.icon = vice ? vice->headIcon : UIHeadImg::nullHead, .playerId = vice ? vice->playerId : Id()});
}

void TownRankPanel::draw(Legion& row, const TownRankInfo& info, int index) {
  constexpr int firstRank = 2;
  row.own.setVisible(isOwnLegion(info.legionName));
  row.rank.setText(std::to_string(index + firstRank));
  row.king.setText(info.townKingInfo.name);
  row.legion.setText(info.legionName);
  auto vice = [&](size_t i) { return orNobody(viceOf(info, i) ? viceOf(info, i)->name : ""); };
  RichLabel::on(row.vices).setString({{vice(0), {"  "}, vice(1)}});
  row.area.setText(std::to_string(info.totalArea));
}
