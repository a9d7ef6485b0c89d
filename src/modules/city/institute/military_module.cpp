#include "modules/city/institute/military_module.h"

#include "component/widget/rich_label.h"
#include "framework/color_utils.h"
#include "game/proxy/city/military_proxy.h"
#include "game/text_words.h"
#include "modules/city/institute/military_project_panel.h"

MilitaryPanel::MilitaryPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("jungongsuo");
  tabs_.add<MilitaryProjectPanel>(TextWords::get(510001));  // 兵种强化
}

MilitaryLastCtrlPanel::MilitaryLastCtrlPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(510012));  // 统御加成
  listen(AppEvent::PROXY_MILITARY_UPDATE, &MilitaryLastCtrlPanel::onShowHandler);
}

void MilitaryLastCtrlPanel::onShowHandler() {
  constexpr Color plain = ColorUtils::commonColor::MiaoShu, good = ColorUtils::commonColor::Green;
  constexpr int size = ColorUtils::tipSize20;
  const auto& institute = proxy<MilitaryProxy>();

  const RichLine total = {{TextWords::get(510013), size, plain},  // 所有部队的统御共 +
                          {std::to_string(institute.getAllLastCtrlNum()), size, good},
                          {TextWords::get(510014), size, plain}};  // 点
  RichLabel::on(find("mainPanel/titleTxt")).setString({total});

  RichLabelLines lines;
  constexpr int ranks[] = {510016, 510017, 510018, 510019};  // 刀兵  {}阶, 骑兵  {}阶, 枪兵  {}阶, 弓兵  {}阶
  for (size_t i = 0; i < std::size(ranks); ++i) {
    int arm = MilitaryProjectPanel::arms[i];
    int nextBonus = institute.getNextLastCtrlByType(arm);
    lines.push_back(
        {{TextWords::get(ranks[i], institute.getMilitaryInfoByType(arm).rank), size, plain},
         {fmt::format("  +{}", institute.getAddingLastCtrlByType(arm)), size, ColorUtils::commonColor::White},
         {nextBonus > 0 ? TextWords::get(510015, nextBonus) : "", size, good}});  // 下一阶再 +{}
  }
  RichLabel::on(find("mainPanel/memoTxt")).setString(lines);
}
