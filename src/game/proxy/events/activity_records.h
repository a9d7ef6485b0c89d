// What the player has done in the limited activities of one kind: a record for each that runs, by the activity's id.
//
//   class CookingProxy final : public ActivityRecords<&CookInfo::activityId> {
//    public:
//     CookingProxy() : ActivityRecords(&CookLists::cookInfos) { ... }    // the field of the snapshot that holds them
//    private:
//     void renew(CookInfo& cook) const override { cook.used = 0; }       // a new day
//     int count(const CookInfo& cook) const override { ... }             // its badge
//     void changed() const override { MsgCenter::sendNotification(AppEvent::PROXY_COOKING_UPDATE); }
//   };
//
// The server sends them at login, and when an activity begins. Badges follow every change.
#pragma once
#include "game/proxy/events/activity_proxy.h"
#include "game/proxy/player/red_point_proxy.h"

template <auto id>
class ActivityRecords;
template <class R, int R::*id>
class ActivityRecords<id> : public BasicProxy {
 public:
  // An empty one for an activity that has none.
  const R& of(int activityId) const {
    static const R none{};
    auto found = records_.find(activityId);
    return found == records_.end() ? none : found->second;
  }
  const std::map<int, R>& all() const { return records_; }

  void initSyncData(const Message& snapshot) override {
    BasicProxy::initSyncData(snapshot);
    records_.clear();
    if (read_) add(read_(snapshot));
  }
  void afterInitSyncData(const Message&) override { tell(); }
  void resetCountSyncData() override {
    for (auto& [activityId, record] : records_) renew(record);
    tell();
  }
  void resetAttr() override {
    BasicProxy::resetAttr();
    records_.clear();
  }

 protected:
  ActivityRecords() = default;  // for a model that gets its records in another way
  template <class L>
  explicit ActivityRecords(std::vector<R> L::*list) : read_([list](const Message& all) { return all.as<L>().*list; }) {
    (void)SchemaUse<20000, Way::S2C, L>::on;
    onNet<230011>(std::function([this, list](const L& begun) {
      if ((begun.*list).empty()) return;
      add(begun.*list);
      tell();
    }));
  }

  // After each answer that tells a new state.
  void set(const R& record) {
    records_[record.*id] = record;
    tell();
  }
  R& change(int activityId) {  // tell() when it is done
    R& record = records_[activityId];
    record.*id = activityId;
    return record;
  }
  void tell() {
    for (const auto& [activityId, record] : records_) proxy<RedPointProxy>().setRedPoint(activityId, count(record));
    changed();
  }

  virtual void renew(R&) const {}
  virtual int count(const R&) const { return 0; }
  virtual void changed() const {}

 private:
  void add(const std::vector<R>& all) {
    for (const R& record : all) records_[record.*id] = record;
  }

  std::function<std::vector<R>(const Message&)> read_;
  std::map<int, R> records_;
};
