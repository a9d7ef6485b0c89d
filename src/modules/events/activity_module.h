// The screen of a limited activity: the one that it is opened for, or else the first of its kind that runs. It tells
// the player when the activity is over, and closes when the server withdraws it or gives it rules that the tables lack.
// While open it keeps the ranking fresh.
//
//   PartsGodModule::PartsGodModule() : ActivityModule(ActivityDefine::LIMIT_ACTION_ORDNANCEFORGING_ID) {
//     addPanels<...>();
//   }
//
// Its panels are ActivityPanels and name activityId() in their requests: several such screens can lie open at once.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/offer_button.h"
#include "game/effect_turn.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/winnings.h"

// What a player reads who taps something while the screen is busy.
struct BusyTexts {
  int onTap = 520001;     // 正在抽奖中，请稍候
  int onClosing = onTap;  // for a tap that would close the screen
};

class ActivityModule : public BasicModule {
 public:
  static constexpr int ANY_RANKED = 0;  // the `uitype` of the screen that shows the ranking of any activity
  int activityId() const { return activityId_; }
  const LimitActivityInfo* activity() const {
    return proxy<LimitedActivityProxy>().getLimitActivityInfoById(activityId_);
  }
  bool hasRanking() const { return activity() && activity()->rankId != 0; }
  void askRanking();
  bool mayOpenOrSay(const ExtraMsg& extraMsg) override;
  // The player's points, if the screen knows newer ones than the ranking. Without them, the ranking's are shown.
  virtual std::optional<int64_t> points() const { return {}; }

  // For a screen that is busy from the player's request for a try, such as a draw, until he has seen what it brought: he
  // can't leave it meanwhile. If it closes all the same, as when the activity is withdrawn, what was won flies into the
  // bag.
  void setBusyWhileAsking(const BasicProxy& model, const BusyTexts& texts) {
    askingModel_ = &model;
    busyTexts_ = texts;
  }
  bool isBusy() const { return askingModel_ && (askingModel_->isRequesting() || reveal.isRunning()); }
  const BusyTexts& busyTexts() const { return busyTexts_; }
  Reveal reveal;  // holds what the try brought until the player has seen it

 protected:
  explicit ActivityModule(int uitype);

 private:
  void onOpenModule(const ExtraMsg& extraMsg) final;
  void onOpenedAgain(const ExtraMsg& extraMsg) final;
  void onHideModule() final;
  const LimitActivityInfo* firstOfKind() const;
  int wantedActivityId(const ExtraMsg& extraMsg) const;
  void chooseActivity(const ExtraMsg& extraMsg);
  void onActivitiesChanged();
  void leaveOldRules();

  int uitype_;
  int activityId_ = 0;
  bool isActivityRunning_ = false;
  // What the panels were last drawn for. They are drawn anew when the server changes either.
  int64_t endTime_ = 0;
  int effectId_ = 0;
  const BasicProxy* askingModel_ = nullptr;  // while this model asks the server, the screen is busy
  BusyTexts busyTexts_;
};

// An activity's screen that is no more than its panels:
//
//   using ConsortModule = ActivityScreenOf<ActivityDefine::LIMIT_CONSORT_ID, ConsortPanel>;
template <int uitype, class... P>
class ActivityScreenOf final : public ActivityModule {
 public:
  ActivityScreenOf() : ActivityModule(uitype) { addPanels<P...>(); }
};

class ActivityPanel : public BasicPanel {
 public:
  void onClosePanelHandler() override;

 protected:
  using BasicPanel::BasicPanel;
  // Called before onShowHandler() when the screen was opened anew, or the activity has new rules: ends whatever went on
  // in it before. If only its end has moved, or a link leads to the open screen once more, that is just redrawn: the
  // player's choice, a running show and prizes that wait for a tap stay.
  virtual void startAnew() {}

  int activityId() const { return module<ActivityModule>().activityId(); }
  // Null once the server has withdrawn the activity.
  const LimitActivityInfo* activity() const { return module<ActivityModule>().activity(); }

  // These write the activity's period into a text.
  void showPeriod(std::string_view path) const;
  void showPeriodToLastMinute(std::string_view path) const;  // an end at midnight is written as 23:59
  void showPeriodWithoutCaption(std::string_view path) const;

  // Makes the call after this many seconds, unless the panel's actions are stopped before.
  void after(float seconds, const Handler<void()>& call);
  void onRecharge();  // opens the recharge screen, unless this one is busy or the activity over

  // The screen is busy while this model asks the server for a try, and while the panel reveals bit by bit what the try
  // brought. Tabs and further tries ask isIdleOrSay() first.
  void setBusyWhileAsking(const BasicProxy& model, const BusyTexts& texts = {}) {
    module<ActivityModule>().setBusyWhileAsking(model, texts);
  }
  // `won` may be empty: then the player only has to wait for the end of the show.
  void beginReveal(const std::vector<RewardItem>& won) { module<ActivityModule>().reveal.begin(won); }
  void endReveal() { module<ActivityModule>().reveal.end(); }
  // What the player hasn't seen yet flies into the bag.
  void breakOffReveal() { module<ActivityModule>().reveal.breakOff(); }
  bool isRevealing() const { return module<ActivityModule>().reveal.isRunning(); }
  bool isIdleOrSay() const;

  // For prizes that lie on the panel itself: what else announces a new hero or function waits until the player has seen
  // them, or has left.
  void keepAnnouncementsBack();
  void letAnnouncementsCome() { effectTurn_.end(); }

  // For some time after its end an activity is still seen, but nothing more can be won or bought.
  bool isOpenOrSay() const;

  // A button with an offer of this activity (offer_button.h). While the screen is busy, or once the activity is over, a
  // press only says so, and a question that stands open closes.
  template <class X, class F, class B = None>
  void offerOn(Node& button, F X::* offer, B about = {}, const TapOptions& options = {}) {
    offerOn(button, {rules(), handler(static_cast<X*>(this), offer, std::move(about))}, options);
  }
  // The same with the price beside the button: a widget of the style "goldCost" or "goldPrice", hidden if it is free.
  template <class X, class F, class B = None>
  void offerOn(Node& button, Node& price, F X::* offer, B about = {}) {
    const Question::Offering offering = handler(static_cast<X*>(this), offer, std::move(about));
    showPrice(price, offering());
    offerOn(button, {rules(), offering}, {});
  }
  // The same for offers that cost what the player has won here: they outlast the activity's end, as long as he has
  // enough of it and the screen can be seen.
  template <class X, class F, class B = None>
  void offerAlsoAfterEndOn(Node& button, F X::* offer, B about = {}, const TapOptions& options = {}) {
    offerOn(button,
            {.rules = rules(),
             .offering = handler(static_cast<X*>(this), offer, std::move(about)),
             .outlastsActivity = true},
            options);
  }

  // Asks a question about this activity. It closes when the activity ends.
  template <class X, class F>
  void ask(F X::* offer) {
    Question::ask(offeringOf({rules(), handler(static_cast<X*>(this), offer)}), Question::whileOpen(this));
  }

 private:
  void beforeShow() final;
  void beforeHide() final;

  // The activity's id and effectId. When either changes, other prizes are offered.
  using Rules = std::pair<int, int>;
  Rules rules() const { return {activityId(), activity() ? activity()->effectId : 0}; }
  struct Terms {
    Rules rules;
    Question::Offering offering = {};
    bool outlastsActivity = false;
    bool operator==(const Terms& o) const { return rules == o.rules && offering.meansSame(o.offering); }
  };
  void offerOn(Node& button, const Terms& terms, const TapOptions& options);
  static void showPrice(Node& price, const std::optional<Offer>& offer);
  Question::Offering offeringOf(const Terms& terms) { return handler(this, &ActivityPanel::currentOffer, terms); }
  std::optional<Offer> currentOffer(const Terms& terms) const;

  Rules shownRules_;
  EffectTurn effectTurn_;  // announcements wait until this turn ends
};
