#include "modules/war/campaign/stage_panels.h"

#include "component/screen/node_utils.h"
#include "component/widget/claim_button.h"
#include "component/widget/ui_icon.h"
#include "game/battle_type.h"
#include "game/guide_manager.h"
#include "game/player_power_define.h"
#include "game/reward_manager.h"
#include "game/text_words.h"
#include "modules/war/campaign/dungeon_map_panel.h"

using Prize = UICityInfoPanel::Prize;

// ---- the stage

DungeonCityInfoPanel::DungeonCityInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  info_.onGo = handler(this, &DungeonCityInfoPanel::onGo);
  listen(AppEvent::PROXY_DUNGEON_GET_INFOS, &DungeonCityInfoPanel::onDetails);
}

// The server may report a victory only after the player has opened the stage again.
void DungeonCityInfoPanel::onDetails(const DungeonDetailInfo& details) {
  for (auto [id, star] : details.eventInfo)
    if (id == stage_.row.num("ID") && star != stage_.star) return setSubject({stage_.row, star});
}

void DungeonCityInfoPanel::setSubject(const CampaignStage& stage) {
  stage_ = stage;
  const Row& row = stage.row;
  setTitle(std::string(row.text("name")));

  std::vector<Prize> prizes;
  const bool isChapter = module<DungeonModule>().target().isChapter();
  if (isChapter) {
    prizes.push_back(
        {.item = {GamePowerConfig::Resource, PlayerPowerDefine::POWER_exp, row.num("exp")}, .isCertain = true});
  }

  std::vector<Prize> firstPrizes;
  if (stage.star == 0) {
    using Chance = UICityInfoPanel::Chance;
    // The game marks an adventure's first prizes as possible, though the player is sure to get them.
    firstPrizes = isChapter ? UICityInfoPanel::prizesOf(row.cells<int>("firstfixdrop"), Chance::CERTAIN)
                            : UICityInfoPanel::prizesOf(row.cells<int>("fixdrop"), Chance::POSSIBLE);
  }
  std::ranges::copy(firstPrizes, std::back_inserter(prizes));
  std::ranges::copy(UICityInfoPanel::prizesOf(row.cells<RewardItem>("rewardshow")), std::back_inserter(prizes));

  info_.updateData({.monsterGroup = row.num("monstergroup"),
                    .star = stage.star,
                    .rewards = prizes,
                    .hasFirstPrizes = !firstPrizes.empty()});
}

void DungeonCityInfoPanel::onGo(bool sweeps) {
  hideAtOnce();
  // Until the first victory, the stage's story is told before the fight.
  const int story = stage_.star == 0 ? stage_.row.num("plot", 0) : 0;
  const Handler<void()> afterStory = handler(this, &DungeonCityInfoPanel::openSortie, sweeps);
  bool hasStoryBegun = false;
  if (story != 0) hasStoryBegun = GuideManager::trigger(story, GuideManager::IfSeen::REPEAT, afterStory);
  if (!hasStoryBegun) openSortie(sweeps);
}

void DungeonCityInfoPanel::openSortie(bool sweeps) {
  if (module().isOpen()) module<DungeonModule>().openSortie(stage_, sweeps);
}

// ---- the team

DungeonCityPanel::DungeonCityPanel(const PanelPlace& place) : SortiePanel(place) {
  sortie_.opener.onFightCallback = handler(&module().getPanel<DungeonMapPanel>(), &DungeonMapPanel::playAttack);
}

void DungeonCityPanel::setSubject(const CampaignStage& stage, bool sweeps) {
  const DungeonTarget& target = module<DungeonModule>().target();
  const Row& row = stage.row;
  const Row dungeon = module<DungeonModule>().dungeon();
  prepare({.battleType = target.isChapter() ? BattleType::level : BattleType::explore,
           .subBattleType = DungeonProxy::getSubBattleType(target),
           .id = row.num("ID"),
           .star = stage.star,
           .isSweep = sweeps,
           .monsterGroup = row.num("monstergroup"),
           .loss = FightLoss::ofColumns(dungeon.num("lostShow"), dungeon.num("repairShow")),
           .allowsHeroes = row.num("heroBattle") != 0});
}

// ---- a star box

DungeonRewardPanel::DungeonRewardPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(200108));  // 星级宝箱
  onTap(takeBtn_, &DungeonRewardPanel::onTake);
  exposeToGuide("rewardBtn", takeBtn_);
  listen(AppEvent::PROXY_DUNGEON_GET_BOXREWARD, &DungeonRewardPanel::draw);
  listen(AppEvent::PROXY_DUNGEON_GET_INFOS, &DungeonRewardPanel::draw);
}

void DungeonRewardPanel::setSubject(int boxNumber) {
  boxNumber_ = boxNumber;
  draw();
}

void DungeonRewardPanel::draw() {
  const StarBox box = module<DungeonModule>().starBoxes()[size_t(boxNumber_ - 1)];
  setText("neededTxt", TextWords::get(1202) + std::to_string(box.neededStars));  // 需要星数：
  const auto prizes = RewardManager::getFirstOfEach(box.rewards);
  const auto places = NodeUtils::showRow(icons_, "icon", prizes.size());
  for (size_t i = 0; i < places.size(); ++i) UIIcon::on(*places[i]).updateData(prizes[i], {.showName = true});
  showClaim(takeBtn_, claimOf(box.state == StarBox::FULL, box.state == StarBox::TAKEN));
}

void DungeonRewardPanel::onTake() {
  if (proxy<DungeonProxy>().takeBox(boxNumber_, module<DungeonModule>().target().id)) hide();
}
