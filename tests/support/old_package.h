// The client as one of the packages before main version 11 would be: their phones can do less.
#pragma once
#include <regex>

#include "data_folder.h"

class OldPackage {
 public:
  OldPackage() {
    Files::writeFile(folder_ / "settings.txt",
                     std::regex_replace(Files::read("settings.txt"), std::regex("mainVersion = \\d+"), "mainVersion = 10"));
    Files::searchFirst(folder_ / "");
  }

 private:
  DataFolder folder_;
};
