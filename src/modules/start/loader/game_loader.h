// The hot update. Unpacks what the package brought in an archive, and asks the server for its version record. Then it
// lets the player in, sends him to the store for a newer package, or fetches the patch from the installed sub-version
// to the newest. A patch brings everything that the client loads by name, and takes its place only when it is whole. It
// can't bring compiled code.
#pragma once
#include <memory>
#include <string>

#include "game/version_manager.h"
#include "platform/core/handler.h"
#include "platform/core/package_download.h"
#include "platform/core/unzip.h"

struct HttpAnswer;

class GameLoader : public Owner {
 public:
  struct Events {
    Handler<void(PackageInfo)> onPackage;  // called when the loader begins to fetch this package
    Handler<void(int)> onProgress;         // how many percent have been fetched or unpacked
    Handler<void(std::string)> onState;    // a text that tells the player what the loader is doing
    Handler<void(bool)> onReady;           // true: files have changed, so the client has to start again
  };
  explicit GameLoader(const Events& events) : events_(events) {}
  void start();

 private:
  void unpack();
  void onUnpacking(int percent);
  void onUnpacked();
  void onDamaged(const UnzipError& error);

  void startCheckVersion();
  void countDown();  // asks for the version record again
  void getServerVersion();
  void onServerVersion(const HttpAnswer& answer);
  void handlerVersionPackage();  // fetches the next patch, or lets the player in if there is none
  void enter(bool isChanged);
  void onPreviewVersion(bool isChanged, const HttpAnswer& answer);
  void askForNewPackage();
  void downNewVersion();  // opens the store, or ends the client where there is none

  void update(const std::string& packageName, const PackageInfo& package);
  bool checkVersionFile(const std::string& folder) const;
  void onSuccess();
  void onError(PackageError error);
  void checkVersionLater();

  Events events_;
  bool hasServerVersion_ = false;
  int openRequests_ = 0;      // for the version record, without an answer yet
  std::string downloadName_;  // of the patch
  std::unique_ptr<PackageDownload> download_;
  std::unique_ptr<Unzip> unzip_;
};
