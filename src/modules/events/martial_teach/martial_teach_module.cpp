#include "modules/events/martial_teach/martial_teach_module.h"

#include <fmt/format.h>

#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/component_utils.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "framework/nth.h"
#include "game/proxy/events/activity_rank_proxy.h"
#include "game/text_words.h"
#include "game/words.h"
#include "platform/scene/action.h"

namespace {
constexpr int kLessonTimes[] = {1, 10, 50};
struct LessonPrice {
  int times = 0, power = 0, typeId = 0, gold = 0;
  FIELDS(times, power, typeId, gold)
};
}  // namespace

MartialTeachModule::MartialTeachModule() : ActivityModule(ActivityDefine::LIMIT_MARTIALTEACH_ID) {
  addPanels<MartialTeachPanel>();
}

MartialTeachPanel::MartialTeachPanel(const PanelPlace& place)
    : RankedActivityPanel(place, ModulePanelBgType::MARTIALTEACH) {
  setTitleImg("wuxuejiangtang");
  setBusyWhileAsking(proxy<MartialTeachProxy>(), {.onTap = 392012});  // 正在听讲，请稍候
  tabs_.add<MartialMainPanel>(TextWords::get(392000));                // 讲坛
  addRanking<MartialRankPanel>(TextWords::get(Words::ranking));
}

// ---- the lessons

MartialMainPanel::MartialMainPanel(const PanelPlace& place) : ActivityPanel(place) {
  // 每日可免费听讲一次，连听多次更省元宝…择一位师傅听讲，所学皆有所得；听讲次数决定排行名次
  setText("infoTxt", TextWords::get(260002) + "\n" + TextWords::get(392005));
  for (int i = 0; i < TEACHERS; ++i) onTap(teachers_[size_t(i)].btn, &MartialMainPanel::chooseTypeHandler, i);
  listen(AppEvent::PROXY_AFTER_MARTIALLEARN, &MartialMainPanel::afterMartiallearn);
  listen(AppEvent::PROXY_UPDATE_MARTIALINFO, &MartialMainPanel::updateMartialView);
  listen(AppEvent::PROXY_UPDATE_ACTIVITY_RANK, &MartialMainPanel::updateRankData);
}

void MartialMainPanel::startAnew() {
  getPanelRoot().stopActions();
  rewards_.setVisible(true);
}

Row MartialMainPanel::teacher(int index) const {
  constexpr int defaultId = 1;
  const auto& group = proxy<LimitedActivityProxy>().getRules(activityId()).cells<int>("martialGroup");
  const int id = size_t(index) < group.size() ? group[size_t(index)] : defaultId;
  return ConfigDataManager::find(ConfigData::MartialTeachConfig, id);
}

int MartialMainPanel::priceOf(int lesson) const {
  const auto& prices = teacher(teacherIndex_).cells<LessonPrice>("expend");
  return size_t(lesson) < prices.size() ? prices[size_t(lesson)].gold : 0;
}

void MartialMainPanel::updateMartialView() {
  if (isRevealing() || !activity()) return;
  showPeriod("timeTxt");
  updateTypeReward();
  updateRankData(activityId());
}

void MartialMainPanel::updateRankData(int rankedId) {
  if (rankedId != activityId()) return;
  const ActivityRanking* ranking = proxy<ActivityRankProxy>().getRankInfoById(rankedId);
  setText("facts/timesTxt", std::to_string(proxy<MartialTeachProxy>().recordOf(rankedId).learnTimes));
  setText("facts/rankTxt", ranking ? ComponentUtils::placeText(ranking->myRankInfo.rank) : "");
}

void MartialMainPanel::updateTypeReward() {
  for (int i = 0; i < TEACHERS; ++i) {
    bool isChosen = i == teacherIndex_;
    Teacher& tab = teachers_[size_t(i)];
    const char* ground = isChosen ? "images/martialTeach/on" : "images/martialTeach/off";
    TextureManager::updateButtonNormal(tab.btn, ground);
    TextureManager::updateImageView(
        tab.word, fmt::format("images/martialTeach/{}{}", teacher(i).num("type"), isChosen ? "_selected" : ""));
  }

  Row chosen = teacher(teacherIndex_);
  // The portraits are called 111, 222, 333 and 444.
  TextureManager::updateImageView(portrait_, fmt::format("images/martialTeach/{0}{0}{0}", chosen.num("type")));
  constexpr Color tipColors[] = {{104, 253, 2}, {4, 157, 242}, {195, 5, 220}, {221, 76, 7}};  // by the teacher's type
  learnTip_.setColor(nth(tipColors, chosen.num("type")));

  const auto& prizes = chosen.cells<RewardItem>("rewardID");
  for (int i = 0; i < REWARDS; ++i) {
    Node& icon = rewards_.find("icon" + std::to_string(i + 1));
    icon.setVisible(size_t(i) < prizes.size());
    if (size_t(i) < prizes.size()) UIIcon::on(icon).updateData(prizes[size_t(i)], {.showName = true});
    icon.stopActions();
    icon.setOpacity(255);
  }

  bool isFree = proxy<MartialTeachProxy>().getMartialFreeTime(activityId()) > 0;
  for (int i = 0; i < LESSONS; ++i) {
    Lesson& lesson = lessons_[size_t(i)];
    bool costsNothing = i == 0 && isFree;
    lesson.btn.setText(costsNothing ? TextWords::get(392003)
                                    : TextWords::get(392008, kLessonTimes[i]));  // 免费听讲 / 听讲{}次
    offerOn(lesson.btn, lesson.price, &MartialMainPanel::takeLessonsOffer, i);
  }
}

// The two inner rewards come first.
void MartialMainPanel::fadeInRewards() {
  constexpr float innerDelay = 0.1f, outerDelay = 0.2f, fadeTime = 0.5f;
  for (int i = 0; i < REWARDS; ++i) {
    Node& icon = rewards_.find("icon" + std::to_string(i + 1));
    const bool isInner = i == 1 || i == 2;
    icon.setOpacity(0);
    icon.run(act::sequence(act::delay(isInner ? innerDelay : outerDelay), act::fadeIn(fadeTime)));
  }
}

void MartialMainPanel::chooseTypeHandler(int index) {
  constexpr const char* lights[] = {"rgb-wxt-lv", "rgb-wxt-lan", "rgb-wxt-zi", "rgb-wxt-huang"};
  if (!isIdleOrSay()) return;
  teacherIndex_ = index;
  updateTypeReward();
  fadeInRewards();
  Effects::play(nth(lights, teacher(index).num("type")), teachers_[size_t(index)].root, {.once = true});
}

std::optional<Offer> MartialMainPanel::takeLessonsOffer(int lesson) const {
  bool isFree = lesson == 0 && proxy<MartialTeachProxy>().getMartialFreeTime(activityId()) > 0;
  int teacherId = teacher(teacherIndex_).num("ID");
  int price = isFree ? 0 : priceOf(lesson);
  int times = kLessonTimes[lesson];
  int paidTimes = isFree ? 0 : times;

  return Offer{.key = {teacherId, lesson},
               .gold = price,
               .isOnlyAboutGold = true,
               .content = TextWords::get(392007, price, times),  // 是否花费{}元宝听讲{}次？
               .onYes = handler([id = activityId(), teacherId, paidTimes] {
                 proxy<MartialTeachProxy>().learn(id, teacherId, paidTimes);
               }),
               .checksGoldFirst = true};
}

WinningsShown MartialMainPanel::afterMartiallearn(const MartialLesson& lesson) {
  if (lesson.activityId != activityId()) return WinningsShown::NO;
  beginReveal(lesson.rewards);
  rewards_.setVisible(false);
  Effects::play("rgb-wxt-xuexi02", light_,
                {.once = true, .onCue = handler(this, &MartialMainPanel::flyRewardsToBag, lesson)});
  Effects::play("rgb-wxt-xuexi01", light_, {.once = true});
  return WinningsShown::YES;
}

void MartialMainPanel::flyRewardsToBag(const MartialLesson& lesson) {
  if (!isRevealing()) return;  // the screen was left meanwhile
  constexpr float firstTime = 1, timePerReward = 0.2f;
  GameUi::current().playAnimation({.type = GainAnimation::GetGoodsEffect, .rewards = lesson.rewards});
  // The rewards can be seen now, but the screen stays busy until they are in the bag.
  endReveal();
  beginReveal({});
  after(firstTime + timePerReward * float(lesson.rewards.size()), handler(this, &MartialMainPanel::onLearned));
}

void MartialMainPanel::onLearned() {
  endReveal();
  module<ActivityModule>().askRanking();
  rewards_.setVisible(true);
  updateMartialView();
}
