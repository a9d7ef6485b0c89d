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
#include "game/proxy/player/role_proxy.h"

template <auto id>
class ActivityRecords;
template <class R, int R::* id>  // R: the record; its field `id` holds the activity's id
class ActivityRecords<id> : public BasicProxy {
 public:
  // The activity's record; an empty one when it has none.
  const R& recordOf(int activityId) const { return lookUpOrEmpty(records_, activityId); }
  static Row getRules(int activityId) { return proxy<LimitedActivityProxy>().getRules(activityId); }

  void initSyncData(const Message& snapshot) override {
    records_.clear();
    if (readSnapshot_) add(readSnapshot_(snapshot));
  }
  void resetCountSyncData() override {
    for (auto& [activityId, record] : records_) onNewDay(record);
    notifyScreens();
  }
  void resetAttr() override { records_.clear(); }

 protected:
  // For a model that gets its records in another way.
  explicit ActivityRecords(int uitype) : uitype_(uitype) {
    MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_LIMIT, handler(this, &ActivityRecords::onActivitiesChanged));
  }
  // `list` is the field of the snapshot S that holds the records. The message about new activities has it, too.
  template <class S>
  ActivityRecords(int uitype, std::vector<R> S::* list) : ActivityRecords(uitype) {
    readSnapshot_ = [list](const Message& message) {
      S snapshot = fromSnapshot<S>(message);
      return std::move(snapshot.*list);
    };
    onMessage<LimitedActivities::BEGUN>([this, list](const S& begun) {
      const std::vector<R>& newRecords = begun.*list;
      if (newRecords.empty()) return;
      updateRecords(newRecords);
    });
  }

  // To be called in the constructor if badges depend on these attributes of the role: calls notifyScreens() when one of
  // them has changed.
  void followRole(std::initializer_list<int> attributes) {
    auto onChange = [this, ids = std::vector(attributes)](const RoleInfoChange& change) {
      if (std::ranges::any_of(ids, [&change](int attribute) { return change.has(attribute); })) notifyScreens();
    };
    MsgCenter::addEventListener(AppEvent::PROXY_UPDATE_ROLE_INFO, handler(this, onChange));
  }
  // Stores a record that the server has told anew, and calls notifyScreens().
  void updateRecord(const R& record) {
    records_[record.*id] = record;
    notifyScreens();
  }
  void updateRecords(const std::vector<R>& records) {
    add(records);
    notifyScreens();
  }
  // How many free tries the player has left today; none when the activity doesn't run.
  static int freeLeft(int activityId, int free, int used) {
    return proxy<LimitedActivityProxy>().isLimitActivityOpen(activityId) ? std::max(0, free - used) : 0;
  }
  // The activity's record, to be changed; a new one when it has none. The caller then calls notifyScreens().
  R& editRecord(int activityId) {
    R& record = records_[activityId];
    record.*id = activityId;
    return record;
  }
  // To be called after every change: counts the badges anew, and tells the screens by sendUpdate(). Running activities
  // without a record get an empty one.
  void notifyScreens() {
    for (const LimitActivityInfo& activity : proxy<LimitedActivityProxy>().getLimitActivityInfo()) {
      if (activity.uitype != uitype_) continue;
      auto [entry, isNew] = records_.try_emplace(activity.activityId);
      R& record = entry->second;
      record.*id = activity.activityId;
      if (isNew) onNewRecord(record, activity);
      proxy<RedPointProxy>().setRedPoint(activity.activityId, badge(record));
    }
    sendUpdate();
  }

  virtual void onNewRecord(R&, const LimitActivityInfo&) const {}  // fills the empty record of a running activity
  virtual void onNewDay(R&) const {}
  virtual int badge(const R&) const { return 0; }
  virtual void sendUpdate() const {}

  std::map<int, R> records_;  // by the activity's id

 private:
  // The record of an activity that was withdrawn is forgotten: the activity may run anew under the same id.
  void onActivitiesChanged() {
    const auto& listed = proxy<LimitedActivityProxy>().getLimitActivityInfo();
    std::erase_if(records_, [&listed](const auto& entry) {
      return !lookUp(listed, entry.first, &LimitActivityInfo::activityId);
    });
    notifyScreens();
  }
  void add(const std::vector<R>& records) {
    for (const R& record : records) records_[record.*id] = record;
  }

  int uitype_;  // the kind of activity
  std::function<std::vector<R>(const Message&)> readSnapshot_;
};
