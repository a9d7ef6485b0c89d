// The client in an old package, of main version 10: on Android, these could neither show web pages nor take pictures.
#pragma once
#include <regex>

#include "data_folder.h"

class OldPackage {
 public:
  OldPackage() {
    Files::writeFile(
        folder_ / "settings.txt",
        std::regex_replace(Files::read("settings.txt"), std::regex("mainVersion = \\d+"), "mainVersion = 10"));
    Files::searchFirst(folder_ / "");
  }

 private:
  DataFolder folder_;
};
