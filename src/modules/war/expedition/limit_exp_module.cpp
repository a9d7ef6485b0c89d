#include "modules/war/expedition/limit_exp_module.h"

#include <fmt/format.h>

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/offer_button.h"
#include "component/widget/player/ui_command.h"
#include "component/widget/rich_label.h"
#include "component/widget/ui_tip.h"
#include "framework/color_utils.h"
#include "framework/config_data_manager.h"
#include "framework/time_utils.h"
#include "game/battle_type.h"
#include "game/player_power_define.h"
#include "game/proxy/trade/item_prices.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/war/expedition/limit_exp_popups.h"
#include "platform/scene/effect.h"

namespace {

constexpr int kEnergyToReturn = 5;

Row stageOf(int id) { return ConfigDataManager::find(ConfigData::AdventureEventConfig, id); }

}  // namespace

LimitExpModule::LimitExpModule() {
  showActionType = ModuleShowType::Animation;
  addPanels<LimitExpPanel, limitExpCityPanel, LimitExpRankPanel, LimitExpReplayPanel, LimitExpRewardPanel,
            LimitExpSweepRewardPanel>();
  listen(AppEvent::PROXY_LIMIT_SWEEP_REWARDS, &LimitExpModule::onSweepRewards);
  listen(AppEvent::PROXY_BATTLE_END, &LimitExpModule::askForState);
  listen(AppEvent::PROXY_BATTLE_REFUSED, &LimitExpModule::askForState);
}

void LimitExpModule::onOpenModule(const ExtraMsg&) { askForState(); }

WinningsShown LimitExpModule::onSweepRewards(const std::vector<RewardItem>& rewards) {
  show<LimitExpSweepRewardPanel>(rewards);
  return WinningsShown::YES;
}

// ---- the stage

LimitExpPanel::LimitExpPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("limitExp");
  onTap(fightBtn_, &LimitExpPanel::onFight);
  onTap(find("indexBtn"), &LimitExpPanel::onRanks);
  onTap(find("againBtn"), &LimitExpPanel::onReplays);
  onTap(find("rewBtn"), &LimitExpPanel::onRewards);
  onTap(find("tipBtn"), &LimitExpPanel::onTip);
  exposeToGuide("fightBtn", fightBtn_);
  listen(AppEvent::PROXY_LIMIT_INFO_UPDATE, &LimitExpPanel::refresh);
}

void LimitExpPanel::refresh() {
  const LimitExpInfo* info = proxy<LimitExpProxy>().getExinfos();
  find("stage")->setVisible(info);
  find<Effect>("awaited").load(info ? "" : "shared/awaited");
  setWaiting(false);

  for (const char* button : {"indexBtn", "againBtn", "clearBtn"}) NodeUtils::setEnable(find(button), info);
  NodeUtils::setEnable(fightBtn_, info && info->fightCount > 0);
  offerOn(setBackBtn_, this, &LimitExpPanel::goBackOffer);
  NodeUtils::setEnable(setBackBtn_, info && info->backCount > 0);
  showSweep();
  if (!info) return;

  Row stage = stageOf(info->id);
  int number = stage.num("sort");
  int icon = stage.num("icon");
  bool isTroop = stage.num("eventype") == 1;  // otherwise a building
  int bestStage = stageOf(info->maxId).num("sort");
  const auto allStages =
      ConfigDataManager::filter(ConfigData::AdventureEventConfig, {{"chapter", LimitExpProxy::ADVENTURE}});
  int stageCount = int(allStages.size());

  setText("stage/plate/curTitle", TextWords::get(4006, number, stage.text("name")));  // 第{}关　{}
  const std::string picture =
      isTroop ? fmt::format("images/barrackIcon/{}.png", icon) : fmt::format("images/map/building{}.png", icon);
  TextureManager::updateImageView(find("stage/scene/stand/curTarget"), picture);
  setText("stage/passTxt", stage.text("passinfo"));
  RichLabel::on(find("stage/infoTxt")).setString(stage.cells<RichLine>("info"));

  setText("stage/way/num", fmt::format("{}/{}", bestStage, stageCount));
  find<ProgressBar>("stage/way/bar").setProgress(bestStage, stageCount);
  setText("fightCount", std::to_string(info->fightCount));
  setText("backCount", std::to_string(info->backCount));
}

void LimitExpPanel::showSweep() {
  const LimitExpInfo* info = proxy<LimitExpProxy>().getExinfos();
  bool sweeps = info && info->isSweeping();
  setText("clearBtn", TextWords::get(sweeps ? 4008 : Words::sweep));  // 停止扫荡
  offerOn(clearBtn_, this, &LimitExpPanel::sweepOffer);
  find("time")->setVisible(sweeps);
  int64_t secondsLeft = proxy<LimitExpProxy>().getMopRemainTime();
  if (sweeps) setText("time", TimeUtils::getStandardFormatTimeString8(secondsLeft));
}

// A sweep wins a stage every half a minute. Each time, the server is asked for the new state.
void LimitExpPanel::update() {
  const auto& expedition = proxy<LimitExpProxy>();
  const LimitExpInfo* info = expedition.getExinfos();
  if (!info) return;
  showSweep();

  constexpr int64_t stageTime = LimitExpProxy::SECONDS_A_STAGE;
  std::optional<int64_t> stagesLeft;
  if (info->isSweeping()) stagesLeft = (expedition.getMopRemainTime() + stageTime - 1) / stageTime;
  const bool hasWon = stagesLeft && stagesLeft < stagesLeft_;
  stagesLeft_ = stagesLeft;
  if (hasWon) expedition.askState();
}

void LimitExpPanel::onFight() {
  const LimitExpInfo* info = proxy<LimitExpProxy>().getExinfos();
  if (!info) return;
  if (info->isSweeping()) return say(4002);  // 扫荡中，不能挑战
  module().showInstead<limitExpCityPanel>(*this, stageOf(info->id));
}

std::optional<Offer> LimitExpPanel::sweepOffer() const {
  const LimitExpInfo* info = proxy<LimitExpProxy>().getExinfos();
  if (!info) return {};
  if (info->isSweeping()) {
    return Offer{.key = {"stop"},
                 .content = TextWords::get(4003),  // 是否停止扫荡？
                 .onYes = handler([] { proxy<LimitExpProxy>().stopSweep(); })};
  }

  bool canSweep = info->maxId != 0 && info->id <= info->maxId && info->atEnd != 1;
  int nextStage = stageOf(info->id).num("sort");  // beyond the best one if there is nothing to sweep
  int bestStage = stageOf(info->maxId).num("sort");
  return Offer{
      .key = {"start", info->id},
      .content = TextWords::get(4004, std::min(nextStage, bestStage), bestStage),  // 是否从第{}关扫荡到第{}关？
      .onYes = handler([] { proxy<LimitExpProxy>().startSweep(); }),
      .whyNot = canSweep ? 0 : 4009};  // 没有可以扫荡的关卡
}

std::optional<Offer> LimitExpPanel::goBackOffer() const {
  const LimitExpInfo* info = proxy<LimitExpProxy>().getExinfos();
  if (!info || info->backCount <= 0) return {};
  Offer back{.key = {info->id, info->backCount},
             .costs = {{GamePowerConfig::Resource, PlayerPowerDefine::POWER_energy, kEnergyToReturn}}};

  if (info->isSweeping()) {
    constexpr int whileSweeping = -3;
    // Shows what the server would answer: 扫荡中，无法退回.
    back.onYes = handler([] { NetChannel::errorCodeHandler(LimitExpProxy::GO_BACK, whileSweeping); });
  } else if (!ItemPrices::canPay(back.costs)) {
    back.onYes = handler([] { UICommand::showWaysToMore(CommandKind::ENERGY); });
  } else {
    back.content = TextWords::get(4005, kEnergyToReturn);  // 是否花费{}点体力，退回到起点重新远征？
    back.onYes = handler([stage = info->id] { proxy<LimitExpProxy>().goBack(stage); });
  }
  return back;
}

void LimitExpPanel::onRanks() {
  if (const LimitExpInfo* info = proxy<LimitExpProxy>().getExinfos()) module().show<LimitExpRankPanel>(*info);
}

void LimitExpPanel::onReplays() {
  if (const LimitExpInfo* info = proxy<LimitExpProxy>().getExinfos()) module().show<LimitExpReplayPanel>(*info);
}

void LimitExpPanel::onRewards() { module().show<LimitExpRewardPanel>(); }

void LimitExpPanel::onTip() {
  constexpr int title = 40000;      // 西域远征
  constexpr int firstRule = 40001;  // 沿途共有三十关，战胜守军即可前进一关。
  constexpr int lastRule = 40010;   // 可以观看最近通关者的战斗。
  constexpr int size = 18;
  RichLabelLines lines{{RichText(TextWords::get(title), size, ColorUtils::commonColor::FuBiaoTi)}};
  for (int text = firstRule; text <= lastRule; ++text)
    lines.push_back({RichText(TextWords::get(text), size, ColorUtils::commonColor::MiaoShu)});
  UITip::show(lines);
}

// ---- the team

limitExpCityPanel::limitExpCityPanel(const PanelPlace& place) : SortiePanel(place) {
  sortie_.opener.onFightCallback = handler(this, &limitExpCityPanel::onAccepted);
  listen(AppEvent::PROXY_LIMIT_INFO_UPDATE, &limitExpCityPanel::onInfo);
}

void limitExpCityPanel::setSubject(const Row& stage) {
  stageId_ = stage.num("ID");
  prepare({.battleType = BattleType::explore,
           .id = stage.num("ID"),
           .monsterGroup = stage.num("monstergroup"),
           .isShowLost = false,
           .allowsHeroes = stage.num("heroBattle") != 0});
}

// Closes the panel if the expedition has left the stage: the player may have ordered a way back or a sweep just before.
void limitExpCityPanel::closeIfGone() {
  const LimitExpInfo* info = proxy<LimitExpProxy>().getExinfos();
  if (!info) return;  // unknown since a new login, until the server sends it
  if (info->id == stageId_ && !info->isSweeping()) return;
  say(Words::changedMeanwhile);
  onClosePanelHandler();
}

// The fight may lead on to another stage. Until the server has said so, nothing can be pressed.
void limitExpCityPanel::onAccepted(const Handler<void()>& start) {
  start();
  onClosePanelHandler();
  module().getPanel<LimitExpPanel>().setWaiting(true);
}
