// Files that replace those of the installed package, or add to them. Each kind has a folder of its own for each main
// version; its files are found before those of the package and of the kinds listed above it.
#pragma once
#include <string>

class Downloads {
 public:
  enum Kind {
    PACKED,     // files that an iPhone's package brings in an archive
    PATCH,      // files that the hot update brings
    MODULES,    // screens that a small install lacks
    PRE_PATCH,  // PATCH and MODULES of a preview build
    PRE_MODULES,
  };

  // Makes `Files` find all that is installed. To be called once, at the start. Also finishes an installation that was
  // interrupted, and removes what is damaged or out of date.
  static void search();
  // To be called when the client runs well with what search() has found. If two starts in a row end before that, the
  // next one takes these files for the cause, drops them all and asks the server anew. One alone may be due to the
  // battery: an old one often dies under the load of a start.
  static void setProven();
  // Drops what was fetched of updates that are no longer offered.
  static void dropArchives();
  static std::string folder(Kind kind);

  // Each version of the package unpacks its archive once, at its first start. Until that is done, archiveToUnpack() is
  // the archive's path, afterwards it is empty.
  static std::string archiveToUnpack();
  static void setUnpacked();

  static void remove(Kind kind);  // removes its files and what is noted of them
  // Drops files that don't fit the server's version record, since somebody else may have sent them in the server's
  // place: a patch that is newer than the record, together with any preview build; a preview build that none of the
  // record's packages can update; and screens that it doesn't announce. A patch stays if the client couldn't get to the
  // record's version without it. True: files have changed.
  static bool dropForeign(Kind patch);
  // Whether dropForeign would drop the patch itself, whatever becomes of the screens.
  static bool isForeign(Kind patch);

  // The files of a preview build.
  static bool hasPreview();
  static void dropPreview();
  // For files that have turned out to be damaged: removes the preview build, or else all others, so that they are
  // fetched or unpacked anew. False: there are none, or that has been tried already.
  static bool dropDamaged();

  // The sub-version that the patch has led to. Without a patch: that of the installed package, or 0 for a preview
  // build.
  static int getVersion(Kind patch);
  static void setVersion(Kind patch, int version);

 private:
  static bool isInstalled(Kind kind);
};
