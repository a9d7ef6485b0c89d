// Fetches a package of files behind the loading overlay. The player is told when that fails; what was there before stays.
#pragma once
#include <string>

#include "game/downloads.h"
#include "platform/core/package_download.h"

class PackageLoading : public Owner {
 public:
  // `isWhole` is asked about the folder of the new files, before they take their places.
  explicit PackageLoading(Downloads::Kind kind, const Handler<bool(std::string)>& isWhole = {});
  // Calls `onReady` when the package is installed, with whether it is new: it may have been installed already.
  void load(const std::string& url, int version, const Handler<void(bool)>& onReady);

 private:
  void onProgress(int percent);
  void onSuccess();
  void onError(PackageError error);
  PackageDownload download_;
  Handler<void(bool)> onReady_;
};
