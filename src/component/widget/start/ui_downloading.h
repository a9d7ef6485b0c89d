// Small installs come without the files of some screens. Those are fetched at the first use of such a screen, and again
// when the server announces a newer version of them.
#pragma once
#include <string>

#include "component/widget/start/package_loading.h"

class UIDownloading : public Owner {
 public:
  UIDownloading();
  // `onReady` is called when the module can be opened, and never if its files can't be had.
  void checkModule(const std::string& moduleName, const Handler<void()>& onReady);

 private:
  void onLoaded();
  PackageLoading loading_;
  std::string moduleName_;
  // The module's own name, or that of the package with which it is announced.
  std::string announcedName_;
  int version_ = 0;
  Handler<void()> onReady_;
};
