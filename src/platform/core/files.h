// The files that the client loads by name. Folders are searched in order and the first hit wins, so a file dropped into
// an earlier one replaces what the client came with. The last folder is the client's own, res/.
#pragma once
#include <string>
#include <string_view>

class Files {
 public:
  static void searchFirst(std::string folder);
  static std::string find(
      std::string_view name);  // its full path, empty when it is nowhere; full paths are kept
  static std::string read(std::string_view name);
};
