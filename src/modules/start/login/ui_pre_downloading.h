// Preview servers run a newer build than the others. Before a login to one of them, the player may fetch its files.
// These then count before all others until he logs in to another server.
#pragma once
#include "component/widget/question.h"
#include "component/widget/start/package_loading.h"

struct HttpAnswer;

class UIPreDownloading : public Owner {
 public:
  // Calls `done` with true when files have changed, so that the client has to start again, and with false when the
  // login can go on. It isn't called at all when the login can't go on.
  explicit UIPreDownloading(const Handler<void(bool)>& done) : done_(done) {}
  void onServerVersion(const HttpAnswer& answer);  // the record at pre_version_url

 private:
  void checkPreVersion();
  std::optional<Offer> newVersionOffer();
  void update();
  bool dropOldFiles(const std::string& folder);
  void onLoaded(bool isNew);

  PackageLoading loading_{Downloads::PRE_PATCH, handler(this, &UIPreDownloading::dropOldFiles)};
  Handler<void(bool)> done_;
};
