#include "modules/legion/combat/legion_combat_center_module.h"

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/rich_label.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "game/game_ui.h"
#include "game/modules/war.h"
#include "game/text_words.h"

LegionCombatCenterModule::LegionCombatCenterModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<LegionCombatCenterPanel>();
}

LegionCombatCenterPanel::LegionCombatCenterPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("combatCenter");
  tabs_.add<LegionCapterPanel>(TextWords::get(3600));   // 同盟试炼
  tabs_.add<LegionActivityPanel>(TextWords::get(123));  // 活动
  listen(AppEvent::PROXY_DUNGEONX_CHAPTER_UPDATE, &LegionCombatCenterPanel::updateTabs);
  listen(AppEvent::PROXY_DUNGEONX_TIP_UPDATE, &LegionCombatCenterPanel::updateTabs);
  listen(AppEvent::PROXY_BATTLE_ACTIVITY_UPDATE, &LegionCombatCenterPanel::updateTabs);
}

void LegionCombatCenterPanel::updateTabs() {
  tabs_.setBadge<LegionCapterPanel>(proxy<DungeonXProxy>().canGetAllCurBoxCount());
  const int activityTab = tabs_.indexOf(LegionActivityPanel::NAME);
  const bool hasActivities = !proxy<BattleActivityProxy>().getLegionFightActivity().empty();
  tabs_.strip().setVisible(activityTab, hasActivities);
}

LegionCapterPanel::LegionCapterPanel(const PanelPlace& place) : BasicPanel(place) {
  setText("board/tipTxt", TextWords::get(3605));  // 攻破的据点会为每位盟友留下宝箱
  listen(AppEvent::PROXY_DUNGEONX_CHAPTER_UPDATE, &LegionCapterPanel::refresh);
  listen(AppEvent::PROXY_DUNGEONX_TIP_UPDATE, &LegionCapterPanel::refresh);
}

void LegionCapterPanel::refresh() {
  const LegionDungeonState& state = proxy<DungeonXProxy>().getAllDungeonData();
  constexpr int fontSize = 22;
  const Color countColor = state.curCount > 0 ? ColorUtils::wordColorDark03 : ColorUtils::wordColorDark04;
  const RichLine attempts{{TextWords::get(3604), fontSize, ColorUtils::wordColorDark02},  // 今日挑战次数
                          {std::to_string(state.curCount), fontSize, countColor},
                          {fmt::format("/{}", state.totalCount), fontSize, ColorUtils::wordColorDark02}};
  RichLabel::on(find("board/countTxt")).setString({attempts});

  const std::vector<LegionDungeonInfo> chapters(state.dungeonInfos.begin(), state.dungeonInfos.end());
  fillRows(find("list"), chapters, &LegionCapterPanel::drawChapter);
}

void LegionCapterPanel::drawChapter(Chapter& row, const LegionDungeonInfo& chapter, int index) {
  int id = index + 1;
  auto nameOf = [](int chapterId) {
    return std::string(ConfigDataManager::find(ConfigData::LegionCapterConfig, chapterId).text("name"));
  };

  bool isOpen = chapter.openFlag == 1;
  TextureManager::updateImageView(row.scene, fmt::format("bg/legionCombatCenter/bg{}.png", id));
  NodeUtils::setGray(row.scene, !isOpen);
  row.name.setText(nameOf(id));
  row.counts.setVisible(isOpen);
  row.lock.setVisible(!isOpen);

  const std::string whyClosed = id == 1 ? TextWords::get(3606)                   // 加入同盟后开启
                                        : TextWords::get(3603, nameOf(id - 1));  // 攻克{}后开启
  row.tip.setText(isOpen ? "" : whyClosed);

  row.strongholdsLeft.setText(fmt::format("{}/{}", chapter.curCapterCount, chapter.maxCapterCount));
  row.boxCount.setText(fmt::format("{}/{}", chapter.curBoxCount, chapter.maxBoxCount));
  row.light.setVisible(chapter.curBoxCount > 0);
  if (chapter.curBoxCount > 0 && row.light.children().empty()) Effects::play("rgb-zy-xiang", row.light);
  onTap(row.root, &LegionCapterPanel::onChapter, id);
}

void LegionCapterPanel::onChapter(int id) {
  if (proxy<DungeonXProxy>().getAllDungeonData().dungeonInfos[size_t(id - 1)].openFlag != 1) return;
  GameUi::current().openModule(Modules::DungeonXModule, {id});
}

LegionActivityPanel::LegionActivityPanel(const PanelPlace& place) : BasicPanel(place) {
  listen(AppEvent::PROXY_BATTLE_ACTIVITY_UPDATE, &LegionActivityPanel::refresh);
}

void LegionActivityPanel::refresh() { battles_.updateData(proxy<BattleActivityProxy>().getLegionFightActivity()); }
