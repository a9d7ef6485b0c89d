#include "modules/war/region/region_module.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/badge.h"
#include "component/widget/rich_label.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/modules/player.h"
#include "game/modules/war.h"
#include "game/proxy/player/red_point_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/proxy/war/limit_exp_proxy.h"
#include "game/text_words.h"
#include "game/words.h"

// ---- the module

RegionModule::RegionModule() {
  showActionType = ModuleShowType::Animation;
  addPanels<RegionPanel>();
}

// A player whom a task has led here doesn't come back to the tasks when he leaves.
void RegionModule::onOpenModule(const ExtraMsg&) {
  if (GameUi::current().isModuleShow(Modules::TaskModule)) GameUi::current().closeModule(Modules::TaskModule);
}

RegionPanel::RegionPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("Region");
  tabs_.add<CenterRegionPanel>(TextWords::get(619));  // 战役
  tabs_.add<TravelPanel>(TextWords::get(620));        // 远征
  onTap(find("heartBtn"), &RegionPanel::openSupport);
  exposeToGuide("heartBtn", find("heartBtn"));
  listen(AppEvent::PROXY_DUNGEON_LIST_INFO_UPDATE, &RegionPanel::refreshBadges);
  listen(AppEvent::PROXY_LIMIT_INFO_UPDATE, &RegionPanel::refreshBadges);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &RegionPanel::refreshBadges);
}

void RegionPanel::refreshBadges() {
  const auto& role = proxy<RoleProxy>();
  const int64_t triesLeft = int64_t(proxy<DungeonProxy>().getTimesLeft()) + role.getlimitExp();
  tabs_.setBadge<TravelPanel>(asCount(triesLeft));
  const int support = role.getRoleAttrInt(PlayerPowerDefine::POWER_support);
  Badge{find("heartBtn/dot")}.show(role.isOpen(FunctionId::SUPPORT) ? support : 0);
  proxy<RedPointProxy>().recount(RedPointType::DUNGEON);
}

void RegionPanel::openSupport() {
  if (proxy<RoleProxy>().isOpenOrSay(FunctionId::SUPPORT)) GameUi::current().openModule(Modules::PopularSupportModule);
}

// ---- what chapters and adventures have in common

RegionItem::RegionItem(Node& row)
    : root(row),
      box(Effects::play("rgb-zy-xiang", row.find("boxPlace"))),
      knife(Effects::play("rgb-ditu-pishou", row.find("knifePlace"))) {}

void RegionItem::showLoss(Row dungeon) {
  int wounded = dungeon.num("repairShow");  // in hundredths of a percent, as the next one
  int lost = dungeon.num("lostShow");
  const std::string loss = wounded > 0 ? TextWords::get(624, wounded / 100)  // 伤兵 {}%
                                       : TextWords::get(623, lost / 100);    // 损兵 {}%
  root.find<Text>("lossTxt").setText(loss);
}

void RegionItem::showPortrait(Row dungeon) {
  const int heroId = dungeon.num("heroID", 10);
  TextureManager::updateImageViewFile(root.find("head"), fmt::format("bg/region/itemHead/{}.pvr.ccz", heroId));
}

void RegionItem::setLocked(bool locked) {
  root.find("lock")->setVisible(locked);
  for (const char* part : {"ground", "head", "nameImg"}) NodeUtils::setGray(root.find(part), locked);
}

// ---- chapters

void CenterRegionPanel::onShowHandler() {
  openChapters_ = 0;
  refresh();
}

void CenterRegionPanel::refresh() {
  fillRows(list_, ConfigDataManager::filter(ConfigData::ChapterConfig, {}), &CenterRegionPanel::drawChapter);

  const int open = int(proxy<DungeonProxy>().getDungeonListInfo().dungeoInfos.size());
  if (openChapters_ == open) return;
  openChapters_ = open;
  list_.jumpToRow(std::max(0, open - 1));
}

void CenterRegionPanel::scrollToChapter(int id) {
  list_.jumpToRow(ConfigDataManager::find(ConfigData::ChapterConfig, id).num("sort") - 1);
}

void CenterRegionPanel::drawChapter(RegionItem& item, const Row& chapter, int index) {
  const auto& chapters = proxy<DungeonProxy>().getDungeonListInfo().dungeoInfos;
  const DungeonChapterInfo* info = lookUp(chapters, chapter.num("ID"), &DungeonChapterInfo::id);

  TextureManager::updateImageView(item.ground, fmt::format("images/region/SpBg{}.png", chapter.num("panelIcon", 1)));
  TextureManager::updateImageView(item.root.find("nameImg"), fmt::format("images/region/Txt{}.png", chapter.num("ID")));
  item.showPortrait(chapter);
  RichLabel::on(item.root.find("infoTxt")).setString(chapter.cells<RichLine>("describe"));
  item.showLoss(chapter);

  int star = info ? info->star : 0;
  int most = info ? info->totalStar : chapter.num("starNum");
  item.star.setText(std::to_string(star) + "/" + std::to_string(most));

  const bool isPassed = info && star == most;
  item.root.find("passed")->setVisible(isPassed);
  item.box.setPlaying(info && info->haveBox == 1);
  item.knife.setPlaying(chapter.num("sort") == int(chapters.size()) && !isPassed);
  item.setLocked(chapter.num("sort") > int(chapters.size()));

  onTap(item.root, &CenterRegionPanel::onChapter, chapter, {.tint = true});
  exposeToGuide(fmt::format("panel1{:02}", index + 1), item.root);
}

TapAnswer CenterRegionPanel::onChapter(Row chapter) {
  int id = chapter.num("ID");
  if (!proxy<DungeonProxy>().isDungeonOpen(id)) {
    GameUi::current().showMessageBox({.content = TextWords::get(350006)});  // 请先通关前面的章节
    return TapAnswer::Shut;
  }

  if (!DungeonProxy::hasRankFor(chapter)) {
    auto toProfile = handler(this, [] { GameUi::current().openModule(Modules::PersonInfoModule); });
    Row rankRow = ConfigDataManager::find(ConfigData::MilitaryRankConfig, chapter.num("rankneed"));
    const std::string rank(rankRow.text("name"));
    // 军衔达到“ / ”才能进入，是否前往提升？
    GameUi::current().showMessageBox({.content = TextWords::get(610) + rank + TextWords::get(611), .onOk = toProfile});
    return TapAnswer::Shut;
  }

  GameUi::current().openModule(Modules::DungeonModule, {DungeonTarget::CHAPTER, id});
  return TapAnswer::None;
}

// ---- adventures

// During a sweep, the expedition goes on from stage to stage by itself.
void TravelPanel::update() {
  if (shownStage_ != proxy<LimitExpProxy>().getStage()) refresh();
}

void TravelPanel::refresh() {
  shownStage_ = proxy<LimitExpProxy>().getStage();
  auto adventures = ConfigDataManager::filter(ConfigData::AdventureConfig, {});
  std::ranges::stable_sort(adventures, {}, [](Row adventure) { return adventure.num("level"); });
  fillRows(list_, adventures, &TravelPanel::drawAdventure);
  if (!proxy<LimitExpProxy>().getExinfos()) proxy<LimitExpProxy>().askState();
}

void TravelPanel::drawAdventure(RegionItem& item, const Row& adventure) {
  const auto& dungeons = proxy<DungeonProxy>();
  int id = adventure.num("ID");
  bool isExpedition = id == LimitExpProxy::ADVENTURE;
  bool isLocked = !DungeonProxy::hasLevelFor(adventure);
  const DungeonExploreInfo* info = lookUp(dungeons.getDungeonListInfo().dungeoExplore, id, &DungeonExploreInfo::id);

  TextureManager::updateImageView(item.ground,
                                  fmt::format("images/region/SpBgEx{}.png", adventure.num("panelIcon", 1)));
  item.root.find<Text>("nameTxt").setText(adventure.text("name"));
  item.showPortrait(adventure);
  item.showLoss(adventure);

  constexpr int size = 22;
  RichLine line;
  if (isLocked) {
    line = {RichText(TextWords::get(Words::opensAtLordLevel, adventure.num("level")), size, ColorUtils::wordBadColor)};
  } else if (isExpedition) {
    if (proxy<LimitExpProxy>().getExinfos()) {  // otherwise its stage isn't known yet
      line = {RichText(TextWords::get(621), size, ColorUtils::wordYellowColor02),  // 当前关卡：
              RichText(TextWords::get(627, proxy<LimitExpProxy>().getStage()), size, ColorUtils::wordWhiteColor)};
    }
  } else {
    int timesLeft = info ? info->count : 0;
    // Once the server has sent the details, they are never older than the list.
    const DungeonDetailInfo* detail = dungeons.getDungeonById(id);
    if (detail) timesLeft = detail->times;
    line = {RichText(TextWords::get(622), size, ColorUtils::wordYellowColor02),  // 剩余次数：
            RichText(fmt::format("{}/{}", std::max(0, timesLeft), adventure.num("time")), size,
                     ColorUtils::wordWhiteColor)};
  }
  RichLabel::on(item.root.find("infoTxt")).setString({line});

  bool hasStars = adventure.num("starThree") > 0;
  int star = info ? info->star : 0;
  int most = info ? info->totalStar : adventure.num("starThree");
  item.star.setVisible(hasStars);
  item.root.find("starIcon")->setVisible(hasStars);
  item.star.setText(fmt::format("{}/{}", star, most));
  item.root.find("passed")->setVisible(hasStars && info && star == most);
  item.box.setPlaying(info && info->haveBox == 1);
  item.knife.setPlaying(false);
  item.setLocked(isLocked);

  onTap(item.root, &TravelPanel::onAdventure, adventure, {.tint = true});
  exposeToGuide("asiaPanel" + std::to_string(id), item.root);
}

void TravelPanel::onAdventure(Row adventure) {
  if (!DungeonProxy::hasLevelForOrSay(adventure)) return;
  int id = adventure.num("ID");
  if (id == LimitExpProxy::ADVENTURE) return GameUi::current().openModule(Modules::LimitExpModule);
  GameUi::current().openModule(Modules::DungeonModule, {DungeonTarget::ADVENTURE, id});
}
