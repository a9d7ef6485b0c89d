#include "modules/player/fighting_cap/fighting_cap_module.h"

#include "component/screen/node_utils.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_icon.h"
#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/string_utils.h"
#include "game/module_jump_manager.h"
#include "game/modules/player.h"
#include "game/proxy/gear/parts_proxy.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/promotion_proxy.h"
#include "game/proxy/player/rank_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/skill_proxy.h"
#include "game/proxy/player/strength.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/version_manager.h"
#include "game/words.h"

namespace {

constexpr int kAllTeams = 10;  // the measure of whether all teams are full, which isn't listed

// The advice for a measure, with what the player has for it.
RichLine adviceOf(Row measure) {
  constexpr Color factColor = ColorUtils::wordYellowColor;
  std::string advice(Strength::advice(measure));
  auto adviceWith = [&](int number) { return RichLine{{advice}, {std::to_string(number), factColor}}; };

  switch (measure.num("type")) {
    case Strength::COMMAND:
      return adviceWith(proxy<ItemProxy>().getItemNumByType(PromotionProxy::COMMAND_TOKEN));
    case Strength::SKILLS:
      return adviceWith(proxy<ItemProxy>().getItemNumByType(SkillProxy::BOOK));
    case Strength::PARTS_QUALITY:
      return adviceWith(int(proxy<PartsProxy>().getOrdnanceUnEquipInfos().size()));
    case Strength::MAIN_TROOPS: {
      auto soldiers = Strength::strongestSoldiers();
      if (soldiers.name.empty() || soldiers.num >= soldiers.most) break;
      return {{TextWords::get(1703)},  // 最强兵种：
              {soldiers.name, factColor},
              {TextWords::get(1704)},  // ，还差
              {std::to_string(soldiers.most - soldiers.num), factColor},
              {TextWords::get(1705)}};  // 名满编
    }
  }

  return {{advice}};
}

}  // namespace

FightingCapMainPanel::FightingCapMainPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("fightCap");
  setText("summary/rankCaption", TextWords::get(140));  // 战力排名
  setText("summary/rankBtn", TextWords::get(139));      // 排行榜
  find("summary/rankBtn")->setVisible(VersionManager::isShowRank());
  onTap(find("summary/rankBtn"), &FightingCapMainPanel::openRanking);
  listen(AppEvent::PROXY_RANK_INFO_UPDATE, &FightingCapMainPanel::showRank);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &FightingCapMainPanel::refresh);
  listen(AppEvent::PROXY_ITEMINFO_UPDATE, &FightingCapMainPanel::refresh);
}

void FightingCapMainPanel::onShowHandler() {
  proxy<RankProxy>().askForRanks();
  refresh();
}

void FightingCapMainPanel::refresh() {
  int64_t power = proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_highestCapacity);
  setText("summary/powerTxt", std::to_string(power));
  setText("summary/shortTxt", power < 1000 ? "" : "(" + StringUtils::formatNumberByK3(double(power)) + ")");
  showRank();

  std::vector<Row> measures = ConfigDataManager::table(ConfigData::FightvalueConfig).filter([](Row row) {
    return row.num("type") != kAllTeams;
  });
  std::ranges::stable_sort(measures, {}, [](Row row) { return row.num("sort"); });
  fillRows(list_, measures, &FightingCapMainPanel::drawMeasure);
}

void FightingCapMainPanel::showRank() {
  constexpr int powerRanking = 1;  // RankListInfo::typeId
  const RankListInfo* ranks = proxy<RankProxy>().getRankList(powerRanking);
  int rank = ranks && ranks->myRank ? ranks->myRank->rank : 0;
  std::string unranked = ranks ? TextWords::get(Words::notRanked) : "";
  setText("summary/rankTxt", rank > 0 ? "NO." + std::to_string(rank) : unranked);
}

void FightingCapMainPanel::drawMeasure(Line& line, const Row& measure) {
  double percent = Strength::percent(measure.num("type"));
  UIIcon::on(line.icon).updateData({GamePowerConfig::Other, measure.num("icon")}, {.quality = 4, .isTouchable = false});
  line.name.setText(measure.text("name"));
  RichLabel::on(line.info).setString({adviceOf(measure)});
  line.bar.setPercent(float(percent));
  line.percent.setText(fmt::format("{:.1f}%", percent));
  NodeUtils::setEnable(line.go, percent < 100);
  onTap(line.root, &FightingCapMainPanel::showMeasureTip, measure);
  onGuardedTap(line.go, &FightingCapMainPanel::onGo, measure);
}

void FightingCapMainPanel::showMeasureTip(const Row& measure) {
  const RichText info(std::string(measure.text("clickinfo")), ColorUtils::tipSize20, ColorUtils::wordColorDark01);
  UITip::show({{info}}, std::string(measure.text("name")));
}

void FightingCapMainPanel::onGo(const Row& measure) {
  int neededLevel = measure.num("lvneed");
  // 主公{}级后可前往
  if (proxy<RoleProxy>().getRoleAttrValue(PlayerPowerDefine::POWER_level) < neededLevel) return say(1702, neededLevel);

  int type = measure.num("type");
  // The table's link for troops names a screen that the barracks share with other buildings.
  const std::string target = type == Strength::MAIN_TROOPS ? Strength::barracks : std::string(measure.text("linktype"));
  // If no science can be raised, the academy has to grow first.
  const bool mustRaiseAcademy = type == Strength::SCIENCE && !Strength::canRaiseScience();
  const std::string panel = mustRaiseAcademy ? "ScienceBuildPanel" : std::string(measure.text("reaches"));
  ModuleJumpManager::jump(target, panel);
}

void FightingCapMainPanel::openRanking() { ModuleJumpManager::jump(Modules::RankModule); }
