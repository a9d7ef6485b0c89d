#include "modules/events/pull_bar/pull_bar_module.h"

#include "component/screen/effects.h"
#include "component/widget/events/ui_other_icon.h"
#include "component/widget/player/ui_get_prop.h"
#include "component/widget/ui_icon.h"
#include "component/widget/ui_tip.h"
#include "framework/config_data_manager.h"
#include "game/audio_manager.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/core/chance.h"

namespace {

constexpr int kPictures = 4;
constexpr int kResultRow = 2;  // the row that counts, from below
constexpr int kDrawsAtOnce = 10;

}  // namespace

PullBarActivityPanel::PullBarActivityPanel(const PanelPlace& place) : ActivityPanel(place) {
  setTitleImg("junduilaba");
  setBusyWhileAsking(proxy<LabaProxy>());
  for (Reel& reel : reels_) Effects::play("rgb-laba-zhixu", reel.light);
  for (Lever& lever : levers_) {
    Effects::play("rgb-zzq-bashou", lever.up);
    Effects::play("rgb-zzq-bashoud", lever.down);
  }
  onTap(find("tableBtn"), &PullBarActivityPanel::onPayTable);
  onTap(find("head/infoBtn"), &PullBarActivityPanel::onInfo);
  listen(AppEvent::PROXY_LABA_INFO, &PullBarActivityPanel::updateInfo);
  listen(AppEvent::PROXY_LABA_DRAWN, &PullBarActivityPanel::onDrawn);
}

void PullBarActivityPanel::onShowHandler() {
  constexpr float spacing = 1.2f;
  if (isRevealing()) return;

  std::vector<std::string> pictures;
  for (int i = 1; i <= kPictures; ++i) pictures.push_back(fmt::format("images/pullBarActivity/0{}.png", i));
  for (Reel& reel : reels_) reel.strip.setImages(pictures, spacing);

  if (activity()) {
    setText("head/infoTxt", TextWords::get(260000));  // 拉动摇杆，三军列阵，阵势越齐，奖励越丰厚
    setText("head/moreTxt", activity()->info);
    showPeriod("head/timeTxt");
  }
  updateInfo();
}

void PullBarActivityPanel::updateInfo() {
  const LabaInfo& machine = proxy<LabaProxy>().recordOf(activityId());
  bool isFree = machine.free == 1;
  oneBtn_.setText(isFree ? TextWords::get(Words::free) : TextWords::get(1874, 1));  // 拉{}次
  tenBtn_.setText(TextWords::get(1874, kDrawsAtOnce));
  find("onePrice")->setVisible(!isFree);
  setText("onePrice/numTxt", std::to_string(machine.price));
  setText("tenPrice/numTxt", std::to_string(machine.tenPrice));

  for (Lever& lever : levers_) offerOn(lever.root, &PullBarActivityPanel::drawOffer, 1);
  offerOn(oneBtn_, &PullBarActivityPanel::drawOffer, 1);
  offerOn(tenBtn_, &PullBarActivityPanel::drawOffer, kDrawsAtOnce);

  const bool isPulled = isRevealing() || proxy<LabaProxy>().isRequesting();
  setLevers(isPulled ? DOWN : UP);
}

// ---- pulling

std::optional<Offer> PullBarActivityPanel::drawOffer(int times) {
  const LabaInfo& machine = proxy<LabaProxy>().recordOf(activityId());
  LabaInfo::Type type = machine.free == 1 ? LabaInfo::FREE : LabaInfo::ONE;
  int price = machine.free == 1 ? 0 : machine.price;
  if (times == kDrawsAtOnce) {
    type = LabaInfo::TEN;
    price = machine.tenPrice;
  }

  return Offer{.key = {times},
               .gold = price,
               .isOnlyAboutGold = true,
               .content = TextWords::get(250006, price, times),  // 是否花费{}元宝，拉动{}次？
               .onYes = handler(this, &PullBarActivityPanel::pull, type),
               .whyNot = type != LabaInfo::FREE && price == 0 ? Words::underWay : 0};
}

void PullBarActivityPanel::pull(LabaInfo::Type type) {
  if (isRevealing()) return;
  const bool isAsked = proxy<LabaProxy>().draw(activityId(), type);
  if (!isAsked) return;

  AudioManager::playEffect("yx_equip");
  setLevers(DOWN);
}

void PullBarActivityPanel::setLevers(Levers levers) {
  for (Lever& lever : levers_) {
    lever.up.setVisible(levers == UP);
    lever.down.setVisible(levers == DOWN);
  }
  for (Reel& reel : reels_) reel.light.setVisible(levers == DOWN);
}

// The pictures that were drawn may come in any order. The reels stop one after another.
WinningsShown PullBarActivityPanel::onDrawn(const LabaInfo& drawn) {
  constexpr int rounds = 6;
  constexpr float firstStop = 2.2f, interval = 0.6f;
  if (drawn.activityId != activityId()) return WinningsShown::NO;

  drawn_ = drawn;
  std::vector<int> pictures =
      ConfigDataManager::find(ConfigData::LaBaRewardConfig, drawn.rewardgroupId).cells<int>("typegroup");
  if (pictures.size() != reels_.size()) {
    showPrizes();
    return WinningsShown::YES;
  }

  Chance::shuffle(pictures);
  beginReveal(LabaProxy::getPrizes(drawn));
  setLevers(DOWN);
  for (int i = 0; i < REELS; ++i) {
    const int picture = std::clamp(pictures[size_t(i)], 1, kPictures);
    const float stopTime = firstStop + interval * float(i);
    const auto direction = i % 2 ? UIMoveNode::Down : UIMoveNode::Up;
    reels_[size_t(i)].strip.startMove(kResultRow, picture, rounds + i, stopTime, direction,
                                      handler(this, &PullBarActivityPanel::onReelStopped, i));
  }
  return WinningsShown::YES;
}

void PullBarActivityPanel::onReelStopped(int reelIndex) {
  constexpr float showTime = 1;
  if (!isRevealing()) return;  // the screen was left meanwhile

  Reel& reel = reels_[size_t(reelIndex)];
  AudioManager::playEffect("yx_dianbing");
  reel.light.setVisible(false);
  Effects::play("rpg-zp-hq", reel.root, {.once = true}).setPosition(reel.light.position());
  if (reelIndex + 1 < REELS) return;

  setLevers(UP);
  after(showTime, handler(this, &PullBarActivityPanel::showPrizes));
}

void PullBarActivityPanel::showPrizes() {
  endReveal();
  updateInfo();
  UIGetProp::show(LabaProxy::getPrizes(drawn_));
}

// ---- what there is to win

void PullBarActivityPanel::onPayTable() {
  constexpr int defaultGroup = 101;
  int group = proxy<LabaProxy>().recordOf(activityId()).rewardgroup;
  module().show<PullBarInfo>(group ? group : defaultGroup);
}

void PullBarActivityPanel::onInfo() { UITip::showTexts(250008, 250010, Words::notice); }

PullBarInfo::PullBarInfo(const PanelPlace& place) : ActivityPanel(place) {
  setTitle(TextWords::get(Words::allRewards));
}

void PullBarInfo::setSubject(int group) {
  fillRows(find("list"), ConfigDataManager::filter(ConfigData::LaBaShowRewardConfig, {{"rewardgroup", group}}),
           &PullBarInfo::render);
}

void PullBarInfo::render(Line& line, const Row& row) {
  constexpr int places = 3;
  for (int i = 1; i <= places; ++i) {
    Node& picture = line.root.find("symbol" + std::to_string(i));
    picture.setVisible(i <= row.num("num"));
    UIOtherIcon::on(picture).updateData({.color = row.num("color"), .typeid_ = row.num("pictype")});
  }

  const auto& rewards = row.cells<RewardItem>("reward");
  if (rewards.empty()) return;
  const RewardItem& prize = rewards.back();  // the only one: each row of the table names one
  UIIcon::on(line.root.find("prize")).updateWithName(prize, line.root.find("nameTxt"));
}
