// The server's version record: which build and patches it wants, where they lie, and what the client may show.
// Until one is loaded, there are no packages, and everything may be shown.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "platform/core/fields.h"

// An archive that leads from one sub-version to a later one.
struct PackageInfo {
  std::string url;
  double filesize = 0;  // bytes
  int fileNum = 0;
  FIELDS(url, filesize, fileNum)
};

// An archive that holds a module's screens.
struct ModuleVersionInfo {
  int version = 0;
  std::string url;
  FIELDS(version, url)
};

class VersionManager {
 public:
  static bool isLoaded();  // false where no server tells of versions, as on a desktop

  // Replaces an earlier record. False, and the earlier one stays, when the text is no record. `url` is where it came
  // from: if that begins with https, so must the addresses of the packages that the record names.
  static bool loadServerVersion(std::string_view text, std::string_view url = {});
  // Whether a record tells of other files than the one that was loaded.
  static bool hasOtherFiles(std::string_view text);
  // Loads a preview build's record, which counts until the player turns to another server.
  static bool loadPreviewVersion(std::string_view text, std::string_view url = {});
  static void endPreview();

  static int getMainVersion();
  static int getSubVersion();
  static std::string getVersionName();
  static std::string getIncName();           // who has published the game
  static std::string getISBNName();          // its licence, on one line
  static std::string getVersionStr();        // the publisher and the version's name
  static std::string getServerSrcVersion();  // "3.15"

  // The package that leads from an installed sub-version to the newest. From a much older or a newer one, it is the
  // whole patch.
  static std::string packageName(int installed);
  // A package by its name, "package-12-15".
  static std::optional<PackageInfo> getPackageInfo(std::string_view name);
  // Whether a folder holds the package to its last file: a text file of the package says how many there are.
  static bool checkDownloadFile(std::string_view name, const std::string& folder);
  static std::optional<ModuleVersionInfo> getModuleVersionInfo(std::string_view moduleName);

  static bool isShowFloatIcon();
  static bool isShowRank();
  static bool isShowCDKey();
  // Hides these three from a store's reviewers until the next record is loaded.
  static void setToReviewed();
};
