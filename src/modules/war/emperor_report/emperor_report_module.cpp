#include "modules/war/emperor_report/emperor_report_module.h"

#include "component/widget/rich_label.h"
#include "framework/color_utils.h"
#include "framework/time_utils.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

EmperorReportPanel::EmperorReportPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("huangcheng");
  tabs_.add<EmperorLegionPanel>(TextWords::get(371006));  // 全部战报
  tabs_.add<EmperorPersonPanel>(TextWords::get(Words::ownReports));
}

void EmperorReportList::onShowHandler() {
  auto fights = proxy<EmperorCityProxy>().getCityFightInfoList();
  const std::string& ownName = proxy<RoleProxy>().getRoleName();
  if (fights_ == Fights::OWN)
    std::erase_if(fights, [&ownName](const EmperorFightInfo& fight) { return fight.ourSideName != ownName; });
  std::ranges::sort(fights, std::greater(),
                    [](const EmperorFightInfo& fight) { return std::pair(fight.fightTime, fight.battleId); });
  fillRows(find("list"), std::move(fights), &EmperorReportList::drawFight);
}

void EmperorReportList::drawFight(Line& line, const EmperorFightInfo& fight) {
  enum Result { LOST, WON };
  const RichText beats(TextWords::get(550011), ColorUtils::commonColor::BiaoTi);  // 击败
  const RichText by(TextWords::get(3513), ColorUtils::commonColor::BiaoTi);       // 被
  const RichText legion(fight.legionName.empty() ? "" : "(" + fight.legionName + ")", ColorUtils::commonColor::Green);

  RichLine sentence;
  if (fight.result == WON) sentence = {{fight.ourSideName}, beats, {fight.enemyName}, legion};
  if (fight.result == LOST) sentence = {{fight.ourSideName}, by, {fight.enemyName}, legion, beats};
  RichLabel::on(line.sentence).setString({sentence});

  line.place.setText(fight.positionName);
  line.time.setText(TimeUtils::setTimestampToString4(fight.fightTime));
  onTap(line.watch, &EmperorReportList::onWatch, fight.battleId);
}

void EmperorReportList::onWatch(int battleId) { proxy<BattleProxy>().watchStored(battleId); }
