// While one of these lives, the client runs in an old package, of main version 10. On Android, such a package can
// neither show web pages nor take pictures.
#pragma once
#include <regex>

#include "data_folder.h"

class OldPackage {
 public:
  OldPackage() {
    const std::regex version("mainVersion = \\d+");
    const std::string settings = std::regex_replace(Files::read("settings.txt"), version, "mainVersion = 10");
    Files::writeFile(folder_ / "settings.txt", settings);
    Files::searchFirst(folder_ / "");
  }

 private:
  DataFolder folder_;
};
