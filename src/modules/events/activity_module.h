// The screen of a limited activity. It is opened for one of them, or else shows the first of its kind that runs. It
// says when that is over, and closes when it is withdrawn. While it is open it keeps the activity's ranking fresh.
//
//   PartsGodModule::PartsGodModule() : ActivityModule(ActivityDefine::LIMIT_ACTION_ORDNANCEFORGING_ID) {
//     panels<...>();
//   }
//
// Its panels are ActivityPanels and send activityId() along: several such screens can lie open above each other.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/offer_button.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/won.h"

class ActivityModule : public BasicModule {
 public:
  static constexpr int ANY_RANKED = 0;  // for the screen that shows the ranking of any activity
  int activityId() const { return activityId_; }
  const LimitActivityInfo* activity() const {
    return proxy<LimitedActivityProxy>().getLimitActivityInfoById(activityId_);
  }
  bool hasRanking() const { return activity() && activity()->rankId != 0; }
  void askRanking();
  bool mayOpenOrSay(const ExtraMsg& extraMsg) override;
  virtual std::optional<int64_t> points() const { return {}; }  // of the player; none: as the ranking says

  // What a try brings is told on its screen, so nobody leaves that from the request until it has been told. If it
  // closes all the same, as when the activity is withdrawn, what was won flies into the bag.
  void staysFor(const BasicProxy& model, int text, int textForLeaving) {
    awaited_ = &model, busyText_ = text, leavingText_ = textForLeaving;
  }
  ComingWon coming;
  int whyBusy() const;  // a text; 0: it isn't
  int whyStay() const { return whyBusy() ? leavingText_ : 0; }

 protected:
  explicit ActivityModule(int uitype);
  virtual void onActivity() {}  // called at each opening, before the panels are shown

 private:
  void onOpenModule(const ExtraMsg& extraMsg) final;
  void onAskedAgain(const ExtraMsg& extraMsg) final;
  void onHideModule() final;
  const LimitActivityInfo* firstOfKind() const;
  int wanted(const ExtraMsg& extraMsg) const;  // the id of the activity that is to be shown
  void choose(const ExtraMsg& extraMsg);
  void onActivities();

  int uitype_;
  int activityId_ = 0;
  bool isOpen_ = false;
  int64_t endTime_ = 0;  // that the panels tell
  const BasicProxy* awaited_ = nullptr;
  int busyText_ = 0, leavingText_ = 0;
};

// An activity's screen that is no more than its panels:
//
//   using ConsortModule = ActivityScreenOf<ActivityDefine::LIMIT_CONSORT_ID, ConsortPanel, ConsortInfoPanel>;
template <int uitype, class... P>
class ActivityScreenOf final : public ActivityModule {
 public:
  ActivityScreenOf() : ActivityModule(uitype) { panels<P...>(); }
};

class ActivityPanel : public BasicPanel {
 public:
  void onClosePanelHandler() override;

 protected:
  using BasicPanel::BasicPanel;
  void onHideHandler() override { shown_ = 0; }
  // For onShowHandler(): true when the screen begins afresh, so whatever was going on before is over. A new login shows
  // everything anew, but leaves the player's choice, what is being told, and prizes that still wait for his tap.
  bool takeOpening() { return std::exchange(shown_, activityId()) != activityId(); }
  int activityId() const { return module<ActivityModule>().activityId(); }
  // none once it is withdrawn
  const LimitActivityInfo* activity() const { return module<ActivityModule>().activity(); }
  // When the activity runs, with a caption. Some tell the last second before its end, so midnight ends the old day.
  void showPeriod(std::string_view path, int endsEarlier = 0) const;
  void showDates(std::string_view path) const;  // without a caption
  void after(float seconds, const Handler<void()>& call);
  void onRecharge();
  // These speak for the whole screen (see ActivityModule). While it is busy it can't be closed; tabs and further tries
  // ask isFreeOrSay(). The panel that shows what a try has brought says when that begins and ends.
  void staysFor(const BasicProxy& model, int text = 520001, int textForLeaving = 0) {
    module<ActivityModule>().staysFor(model, text, textForLeaving ? textForLeaving : text);
  }
  void tell(const std::vector<RewardItem>& won) { module<ActivityModule>().coming.begin(won); }
  void endTelling() { module<ActivityModule>().coming.end(); }
  void flyUntold() { module<ActivityModule>().coming.fly(); }
  bool isTelling() const { return module<ActivityModule>().coming.isOpen(); }
  bool isFreeOrSay() const;
  // For some time after its end an activity is still seen, but nothing more can be won or bought.
  bool isOpenOrSay() const;
  // A button with an offer of this activity (offer_button.h). It says so while the screen is busy, and when the activity is
  // over, which also ends a question.
  template <class X, class F, class B = None>
  void offerOn(Node& button, F X::* offer, B about = {}, const TapOptions& options = {}) {
    offerOn(button, {activityId(), handler(static_cast<X*>(this), offer, std::move(about))}, options);
  }
  // The same for what uses up what he has won here: that goes on as long as the screen is seen, and he has enough of it.
  template <class X, class F, class B = None>
  void offerWonOn(Node& button, F X::* offer, B about = {}, const TapOptions& options = {}) {
    offerOn(button, {activityId(), handler(static_cast<X*>(this), offer, std::move(about)), true}, options);
  }

  // A question about this activity, which ends with it.
  template <class X, class F>
  void ask(F X::* offer) {
    Question::ask(offeringOf({activityId(), handler(static_cast<X*>(this), offer)}), Question::seen(this));
  }

 private:
  struct Own {
    int activityId = 0;
    Question::Offering offering = {};
    bool isAfterEnd = false;
    bool operator==(const Own& o) const { return activityId == o.activityId && offering.meansSame(o.offering); }
  };
  void offerOn(Node& button, const Own& own, const TapOptions& options);
  Question::Offering offeringOf(const Own& own) { return handler(this, &ActivityPanel::offered, own); }
  std::optional<Offer> offered(const Own& own) const;
  int shown_ = 0;  // the activity that was shown last
};
