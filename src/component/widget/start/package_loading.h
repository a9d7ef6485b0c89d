// Fetches a package of files behind the loading overlay. The player is told when that fails; what was there before stays.
#pragma once
#include <string>

#include "game/downloads.h"
#include "platform/core/package_download.h"

class PackageLoading : public Owner {
 public:
  // `isWhole` is asked about the folder of the new files, before they take their places.
  explicit PackageLoading(Downloads::Kind kind, const Handler<bool(std::string)>& isWhole = {});
  // `onThere` is called when the package is there, with whether it is new: it may have been there already.
  void load(const std::string& url, int version, const Handler<void(bool)>& onThere);

 private:
  void onProgress(int percent);
  void onSuccess();
  void onError(PackageError error);
  PackageDownload download_;
  Handler<void(bool)> onThere_;
};
