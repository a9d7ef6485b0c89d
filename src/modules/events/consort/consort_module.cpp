#include "modules/events/consort/consort_module.h"

#include "component/screen/effects.h"
#include "component/widget/gear/adviser_card.h"
#include "component/widget/rich_label.h"
#include "framework/color_utils.h"
#include "game/audio_manager.h"
#include "game/proxy/gear/consigliere_proxy.h"
#include "game/text_words.h"
#include "game/winnings.h"
#include "game/words.h"
#include "platform/scene/action.h"

namespace {
constexpr int kVisitsAtOnce = 5;
}

ConsortModule::ConsortModule() : ActivityModule(ActivityDefine::LIMIT_CONSORT_ID) { addPanels<ConsortPanel>(); }

ConsortPanel::ConsortPanel(const PanelPlace& place) : RankedActivityPanel(place) {
  setTitleImg("consort");
  setBusyWhileAsking(proxy<ConsortProxy>());
  tabs_.add<ConsortInfoPanel>(TextWords::get(430000));  // 拜访
  addRanking<ConsortRankPanel>(TextWords::get(Words::ranking));
}

// ---- the featured adviser

ConsortInfoPanel::ConsortInfoPanel(const PanelPlace& place) : ActivityPanel(place) {
  cards_.push_back(&find<Node>("cards/single"));
  for (int i = 1; i <= kVisitsAtOnce; ++i) cards_.push_back(&find<Node>("cards/card" + std::to_string(i)));
  for (Pendant& pendant : pendants_) Effects::play("rgb-lxxs-yupei", pendant.light);
  onTap(cardView_, &ConsortInfoPanel::closeCards, {}, {.mute = true});
  Effects::play("rgb-lxxs-renwuh", find("behind"));
  Effects::play("rgb-lxxs-renwu", find("before"));
  listen(AppEvent::PROXY_UPDATE_CONSORT_INFO, &ConsortInfoPanel::updateUI);
  listen(AppEvent::PROXY_PLAY_CONSORT_ANIMA, &ConsortInfoPanel::playerAnima);
}

void ConsortInfoPanel::onShowHandler() {
  drawFeatured();
  updateUI();
}

void ConsortInfoPanel::drawFeatured() {
  int adviserId = proxy<ConsortProxy>().getFeatured(activityId());
  Row row = ConsigliereProxy::getDataById(adviserId);
  if (!activity() || !row) return;

  AdviserCard::on(find("featured")).show({.typeId = adviserId, .showSkills = false});
  AdviserFacts::on(find("facts")).show(row);

  RichLabelLines skills;
  for (const AdviserSkill& skill : AdviserSkill::of(row)) {
    skills.push_back({{skill.name + "  ", ColorUtils::tipSize20, ColorUtils::commonColor::BiaoTi},
                      {skill.effect, ColorUtils::tipSize18, ColorUtils::commonColor::White}});
  }
  RichLabel::on(find("foot/skillTxt")).setString(skills);

  // 诚心拜访，有机会得到军师{}相助，{} / 所得积分决定排行名次
  setText("head/infoTxt", TextWords::get(430003, row.text("name"), TextWords::get(260004)));
  showPeriod("head/timeTxt");
}

// The bar has five pendants, which fill one after another.
void ConsortInfoPanel::updateUI() {
  const auto& consort = proxy<ConsortProxy>();
  Row rules = consort.getConsortCfgData(activityId());
  oneBtn_.setText(TextWords::get(consort.getFreeTimes(activityId()) > 0 ? 430006 : 430007));  // 免费拜访 / 拜访一次
  offerOn(oneBtn_, find("onePrice"), &ConsortInfoPanel::visitOffer, 1);
  offerOn(fiveBtn_, find("fivePrice"), &ConsortInfoPanel::visitOffer, kVisitsAtOnce);

  int intimacy = std::max(0, consort.recordOf(activityId()).intimacy);
  int limit = std::max(PENDANTS, rules.num("intimateLimit"));
  setText("love/numTxt", fmt::format("{} / {}", intimacy, limit));
  float fullPendants = float(intimacy) * PENDANTS / float(limit);
  for (int i = 0; i < PENDANTS; ++i) {
    float fullPart = std::clamp(fullPendants - float(i), 0.f, 1.f);
    Pendant& pendant = pendants_[size_t(i)];
    pendant.full.setSize(pendant.full.width(), pendant.root.height() * fullPart);
    pendant.light.setVisible(fullPart > 0);
  }
}

std::optional<Offer> ConsortInfoPanel::visitOffer(int times) const {
  const auto& consort = proxy<ConsortProxy>();
  bool isFree = times == 1 && consort.getFreeTimes(activityId()) > 0;
  int price = isFree ? 0 : consort.getConsortCfgData(activityId()).num(times == 1 ? "onePrice" : "fivePrice");

  return Offer{.key = {times},
               .gold = price,
               .isOnlyAboutGold = true,
               .content = TextWords::get(430005, price, times),  // 是否花费{}元宝，拜访{}次？
               .onYes = handler([id = activityId(), times] { proxy<ConsortProxy>().court(id, times); }),
               .checksGoldFirst = true};
}

// ---- the advisers who came

WinningsShown ConsortInfoPanel::playerAnima(const Courted& courted) {
  constexpr float interval = 0.12f;
  if (courted.activityId != activityId() || courted.getids.empty()) return WinningsShown::NO;

  size_t firstCard = courted.getids.size() == 1 ? 0 : 1;
  size_t count = std::min(courted.getids.size(), cards_.size() - firstCard);
  beginReveal(advisersWon(courted.getids));
  keepAnnouncementsBack();

  cardView_.setVisible(true);
  cardView_.setTouchEnabled(false);
  for (Node* card : cards_) card->setVisible(false);
  for (size_t i = 0; i < count; ++i) showCard(*cards_[firstCard + i], courted.getids[i], interval * float(i));
  return WinningsShown::YES;
}

void ConsortInfoPanel::showCard(Node& card, int adviserId, float delay) {
  constexpr float growTime = 0.25f, settleTime = 0.3f;
  AdviserCard::on(card).show({.typeId = adviserId, .showGround = true});
  card.setVisible(true);
  card.stopActions();
  card.setScale(0);
  card.run(act::sequence(act::delay(delay),
                         act::call(handler(this, [this, &card, adviserId] { onCardGrows(card, adviserId); })),
                         act::ease(act::Curve::BackOut, act::scaleTo(growTime, 1)), act::delay(settleTime),
                         act::call(handler(this, &ConsortInfoPanel::onCardSeen))));
}

void ConsortInfoPanel::onCardGrows(Node& card, int adviserId) {
  const bool isFeatured = adviserId == proxy<ConsortProxy>().getFeatured(activityId());
  AudioManager::playEffect("yx_item");
  Effects::play(isFeatured ? "rgb-lxxs-gchuxian" : "rgb-jsf-zhaomuchuxian", cardView_, {.once = true})
      .setPosition(card.position());
}

// As soon as the first card has been seen, the player may close them all.
void ConsortInfoPanel::onCardSeen() {
  endReveal();
  cardView_.setTouchEnabled(true);
}

void ConsortInfoPanel::closeCards() {
  for (Node* card : cards_) card->stopActions();
  cardView_.setVisible(false);
  letAnnouncementsCome();
}
