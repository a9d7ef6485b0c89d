#include "modules/events/tiger_machine/tiger_machine_module.h"

#include "component/widget/player/ui_get_prop.h"
#include "component/widget/ui_icon.h"
#include "game/audio_manager.h"
#include "game/player_power_define.h"
#include "game/proxy/events/open_server_gift_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

constexpr int kResultRow = 2;                          // the middle one of the three that are seen
constexpr size_t kResultEntry = 3;                     // of a column: what was drawn takes its place
constexpr int kResultPicture = int(kResultEntry) + 1;  // pictures count from 1

RewardItem gold(int num) { return {GamePowerConfig::Resource, PlayerPowerDefine::POWER_gold, num}; }
RewardItem prosperity(int num) { return {GamePowerConfig::Resource, PlayerPowerDefine::POWER_boom, num}; }
RewardItem item(int id) { return {GamePowerConfig::Item, id, 1}; }
RewardItem soldier(int id) { return {GamePowerConfig::Soldier, id, 1}; }
RewardItem hero(int id) { return {GamePowerConfig::Hero, id, 1}; }

// What the columns show before a draw.
const std::vector<std::vector<RewardItem>> kColumns = {
    {gold(5), gold(10), gold(15), gold(20), gold(50)},
    {prosperity(150), prosperity(200), prosperity(250), prosperity(300), prosperity(500)},
    {item(4013), item(4014), soldier(405), soldier(404), soldier(305), soldier(304), soldier(205), soldier(204),
     soldier(105), soldier(104), hero(101), hero(102), hero(103)}};

}  // namespace

TigerMachineModule::TigerMachineModule() {
  uiLayerName = ModuleLayer::UI_TOP_LAYER;
  showActionType = ModuleShowType::RIGHT;
  isFullScreen = false;
  addPanels<TigerMachinePanel>();
}

TigerMachinePanel::TigerMachinePanel(const PanelPlace& place) : BasicPanel(place), entries_(kColumns) {
  setTitle(TextWords::get(340));  // 每日转轮
  for (int i = 1; i <= COLUMNS; ++i)
    reels_.push_back(&find("reel" + std::to_string(i) + "/glass/window").getOrAttach<UIMoveNode>());
  onGuardedTap(drawBtn_, &TigerMachinePanel::onDraw);
  listen(AppEvent::PROXY_EVERYDAYLOGGIFT_INFO_UPDATE, &TigerMachinePanel::updatePanel);
  listen(AppEvent::PROXY_OPENSERVERGIFT_INFO_UPDATE, &TigerMachinePanel::onNewDay);
}

void TigerMachinePanel::onShowHandler() {
  if (isTurning_) return;  // after a new login the reels show first what was won
  for (size_t i = 0; i < reels_.size(); ++i) fillReel(i);
  prizes_.clear();
  drawBtn_.setVisible(false);
  doneTxt_.setVisible(false);
  askState();
}

// What a draw brings is seen before the player can leave.
void TigerMachinePanel::onClosePanelHandler() {
  bool isBusy = isTurning_ || proxy<OpenServerGiftProxy>().isRequesting();
  if (isBusy) {
    say(Words::underWay);
  } else {
    BasicPanel::onClosePanelHandler();
  }
}

void TigerMachinePanel::askState() {
  awaited_ = Wait::STATE;
  proxy<OpenServerGiftProxy>().askReel(OpenServerGiftProxy::Reel::SHOW);
}

// A draw of the last day is shown to its end first.
void TigerMachinePanel::onNewDay() {
  if (awaited_ != Wait::PRIZES && !isTurning_) onShowHandler();
}

void TigerMachinePanel::fillReel(size_t column) {
  constexpr float spacing = 1.06f;
  const auto& entries = entries_[column];
  reels_[column]->setImages(std::vector<std::string>(entries.size(), "images/newGui1/IconPinZhi1.png"), spacing);
  for (size_t i = 0; i < entries.size(); ++i)
    UIIcon::on(reels_[column]->image(int(i) + 1)).updateData(entries[i], {.isTouchable = false});
  reels_[column]->stand(kResultRow, kResultPicture);
}

void TigerMachinePanel::onDraw() {
  if (awaited_ != Wait::NOTHING) return;
  const bool isAsked = proxy<OpenServerGiftProxy>().askReel(OpenServerGiftProxy::Reel::DRAW);
  if (!isAsked) return;

  awaited_ = Wait::PRIZES;
  drawBtn_.setVisible(false);
  AudioManager::playEffect("yx_equip");
}

// A draw brings prizes, which stay in the frame for the day. Any refusal means that today's draw is over.
WinningsShown TigerMachinePanel::updatePanel(const ReelAnswer& answer) {
  constexpr int rounds = 3;
  constexpr float firstStop = 1.2f, interval = 0.6f;
  if (isTurning_) return WinningsShown::NO;

  bool isDrawn = awaited_ == Wait::PRIZES && !answer.rewardInfo.empty();
  awaited_ = Wait::NOTHING;
  bool isOpen = answer.rs == 0 && answer.rewardInfo.empty();
  drawBtn_.setVisible(isOpen);
  doneTxt_.setVisible(!isOpen && !isDrawn);
  if (isOpen) entries_ = kColumns;

  prizes_ = answer.rewards();
  prizes_.resize(std::min(reels_.size(), prizes_.size()));
  for (size_t i = 0; i < prizes_.size(); ++i) entries_[i][kResultEntry] = prizes_[i];
  for (size_t i = 0; i < reels_.size(); ++i) fillReel(i);
  if (!isDrawn) return WinningsShown::NO;

  isTurning_ = true;
  for (size_t i = 0; i < prizes_.size(); ++i) {
    reels_[i]->startMove(kResultRow, kResultPicture, rounds, firstStop + interval * float(i), UIMoveNode::Down,
                         handler(this, &TigerMachinePanel::onReelStopped, int(i)));
  }
  return WinningsShown::YES;
}

void TigerMachinePanel::onReelStopped(int column) {
  AudioManager::playEffect("yx_dianbing");
  if (column + 1 < int(prizes_.size())) return;
  isTurning_ = false;
  UIGetProp::show(prizes_);
  askState();  // a new day may have begun
}
