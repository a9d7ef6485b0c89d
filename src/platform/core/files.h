// The files that the client loads by name, and those that it writes.
//
// Folders are searched in order and the first hit wins, so a file dropped into an earlier one replaces what the client
// came with. The last folder is the client's own, res/. Names never lead out of the folder that holds them.
#pragma once
#include <string>
#include <string_view>
#include <vector>

class Files {
 public:
  static void searchFirst(std::string folder);
  static std::string find(std::string_view name);  // its full path, empty when it is nowhere; full paths are kept
  static std::string read(std::string_view name);

  // Where the client writes: settings, logs, downloads. Ends with a separator. CLIENT_DATA names another place.
  static std::string writablePath();
  static void setWritablePath(std::string folder);
  // The old content stays until the new one is whole on disk.
  static bool writeFile(const std::string& path, std::string_view content);
  static std::string readFile(const std::string& path);
  static bool createFolder(const std::string& path);
  static void remove(const std::string& path);  // a file or a folder with all that it holds; only what the client wrote
};
