// What lies over the installed package. Each kind has a folder of its own for each main version, and its files count
// before those of the package and of the kinds above it.
#pragma once
#include <string>

class Downloads {
 public:
  enum Kind {
    PACKED,     // what an iPhone's package brings in an archive
    PATCH,      // by the hot update
    MODULES,    // screens that a small install lacks
    PRE_PATCH,  // PATCH and MODULES of a preview build
    PRE_MODULES,
  };

  static void search();  // once, at the start: also finishes what the last client was ended in
  // The client runs well with what search() has found. If it ends before it has said so, the next start takes these files
  // for the cause, drops them all and asks the server anew.
  static void setProven();
  static std::string folder(Kind kind);

  // Each version of the package unpacks its archive once, at its first start.
  static std::string packedFiles();  // the archive, while that is to be done
  static void setUnpacked();

  static void remove(Kind kind);  // its files, and of a patch the version, too
  // Drops what the server's record doesn't lead to, for somebody else may have answered in its place: a patch that is ahead
  // of it, a preview build that none of its packages leads on from, and screens that it doesn't announce. A patch stays if
  // the client couldn't get to the record's version without it. True: files have changed.
  static bool dropForeign(Kind patch);
  static bool isForeign(Kind patch);  // the patch itself, whatever its screens

  // Of a preview build.
  static bool hasPreview();
  static void dropPreview();
  // Files have turned out to be damaged: a preview build is removed, or else the patch, to be fetched anew. False: there is
  // none, or it is the one that was fetched anew.
  static bool dropDamagedPatch();

  // The sub-version that a patch has led to. Without one: that of the package itself, and 0 of a preview build.
  static int getVersion(Kind patch);
  static void setVersion(Kind patch, int version);
};
