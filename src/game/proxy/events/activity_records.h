// What the player has done in the limited activities of one kind: a record for each that runs, by the activity's id.
//
//   class CookingProxy final : public ActivityRecords<&CookInfo::activityId> {
//    public:
//     // the field of the snapshot that holds them
//     CookingProxy() : ActivityRecords(ActivityDefine::LIMIT_COOKINGWINE_ID, &Cooks::cookInfos) { ... }
//    private:
//     void onNewDay(CookInfo& cook) const override { cook.free = 0; }
//     int badge(const CookInfo& cook) const override { ... }  // the number in its red dot
//     void sendUpdate() const override { MsgCenter::sendNotification(AppEvent::PROXY_UPDATE_COOKINFO); }
//   };
//
// The server sends them at login, and when an activity begins; an activity that runs without a record gets an empty
// one. Badges are counted anew after every change, at login and with each new day.
#pragma once
#include "framework/look_up.h"
#include "game/proxy/events/limited_activity_proxy.h"
#include "game/proxy/player/red_point_proxy.h"

template <auto id>
class ActivityRecords;
template <class R, int R::* id>
class ActivityRecords<id> : public BasicProxy {
 public:
  // The activity's record; an empty one when it has none.
  const R& of(int activityId) const { return lookUpOrEmpty(records_, activityId); }
  const std::map<int, R>& all() const { return records_; }
  static Row getRules(int activityId) { return proxy<LimitedActivityProxy>().getRules(activityId); }

  void initSyncData(const Message& snapshot) override {
    records_.clear();
    if (read_) add(read_(snapshot));
  }
  void resetCountSyncData() override {
    for (auto& [activityId, record] : records_) onNewDay(record);
    tell();
  }
  void resetAttr() override { records_.clear(); }

 protected:
  // For a model that gets its records in another way.
  explicit ActivityRecords(int uitype) : uitype_(uitype) {
    MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_LIMIT, handler(this, &ActivityRecords::onActivities));
  }
  template <class L>
  ActivityRecords(int uitype, std::vector<R> L::* list) : ActivityRecords(uitype) {
    read_ = [list](const Message& snapshot) { return fromSnapshot<L>(snapshot).*list; };
    onMessage<LimitedActivities::BEGUN>(std::function([this, list](const L& begun) {
      if ((begun.*list).empty()) return;
      add(begun.*list);
      tell();
    }));
  }

  // To be called after each answer that tells a new state: it calls tell(). Where several records change at once,
  // change() each of them and call tell() once.
  void set(const R& record) {
    records_[record.*id] = record;
    tell();
  }
  // How many free tries the player has left today; none when the activity doesn't run.
  static int freeLeft(int activityId, int free, int used) {
    return proxy<LimitedActivityProxy>().isLimitActivityOpen(activityId) ? std::max(0, free - used) : 0;
  }
  // The record, to be changed. To be followed by tell().
  R& change(int activityId) {
    R& record = records_[activityId];
    record.*id = activityId;
    return record;
  }
  // Counts the badges anew, and lets the screens know.
  void tell() {
    for (const LimitActivityInfo& activity : proxy<LimitedActivityProxy>().getLimitActivityInfo()) {
      if (activity.uitype != uitype_) continue;
      auto [held, isNew] = records_.try_emplace(activity.activityId);
      held->second.*id = activity.activityId;
      if (isNew) onNewRecord(held->second, activity);
      proxy<RedPointProxy>().setRedPoint(activity.activityId, badge(held->second));
    }
    sendUpdate();
  }

  virtual void onNewRecord(R&, const LimitActivityInfo&) const {}  // fills the empty record of a running activity
  virtual void onNewDay(R&) const {}
  virtual int badge(const R&) const { return 0; }
  virtual void sendUpdate() const {}

 private:
  // The record of an activity that was withdrawn is forgotten: the activity may run anew under the same id.
  void onActivities() {
    const auto& listed = proxy<LimitedActivityProxy>().getLimitActivityInfo();
    std::erase_if(records_, [&listed](const auto& record) {
      return !lookUp(listed, record.first, &LimitActivityInfo::activityId);
    });
    tell();
  }
  void add(const std::vector<R>& all) {
    for (const R& record : all) records_[record.*id] = record;
  }

  int uitype_;  // the kind of activity
  std::function<std::vector<R>(const Message&)> read_;
  std::map<int, R> records_;
};
