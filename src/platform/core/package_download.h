// Fetches a package of files, unpacks it beside a folder, and installs it there over the older files, all between frames.
// Until the last file is whole, the folder stays as it was. A file that then can't be moved into the folder, such as on a
// full disk, stays beside it and is found all the same: old and new files are never mixed.
#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "platform/core/handler.h"

enum class PackageError {
  CREATE_FILE,     // no room, or no right to write
  INCOMPLETE,      // says Events::isWhole
  NETWORK,         // also when the server has no such package
  NO_NEW_VERSION,  // this package was installed last, and versionUrl still gives the same answer
  UNCOMPRESS,
};

class PackageDownload {
 public:
  struct Events {
    Handler<void(int)> onProgress;  // whole percent
    Handler<void()> onSuccess;
    Handler<void(PackageError)> onError;
    // Asked about the folder of the unpacked files, before they take their places.
    Handler<bool(std::string)> isWhole = {};
    Handler<void(int)> onUnpacking = {};  // whole percent, after all was fetched
  };
  // The answer of versionUrl is only compared: if it is still what it was when this package was installed, nothing is
  // fetched.
  PackageDownload(const std::string& versionUrl, const std::string& folder, const Events& events);
  ~PackageDownload();  // breaks off

  // What update() fetches. The version tells it from an older package at the same address.
  void setPackage(const std::string& url, int version);
  void update();         // replaces an update that is under way
  void deleteVersion();  // forgets what was installed: the next update fetches it again

  // The next two are for when the last client was ended in the middle of an update.
  // The version of a package that was whole by then, though not all of its files lie in the folder yet; 0: there is none.
  static int wholeVersion(const std::string& folder);
  // Moves these files to their places, and removes those that were only half unpacked.
  static void finishInstall(const std::string& folder);
  // Removes what was fetched of an archive. A failed update leaves that for the next one to go on with, so this is for
  // when there won't be one.
  static void dropArchive(const std::string& folder);

  static void search(const std::string& folder);  // from now on Files finds what is installed there
  // How many files are installed there.
  static int64_t countFiles(const std::string& folder);
  // Takes away all that is installed, in one step: a client that is ended meanwhile doesn't leave half of it.
  static void remove(const std::string& folder);

 private:
  struct Work;
  std::string installed() const;  // the path of the file that names what was installed last

  std::string packageUrl_, versionUrl_, folder_;
  int packageVersion_ = 0;
  Events events_;
  std::unique_ptr<Work> work_;
};
