// The files that the client loads by name, and those that it writes.
//
// Folders are searched in order and the first hit wins, so a file dropped into an earlier one replaces what the client
// came with; the client's own, res/, is the last of them. The lists of files are read once, and again after the client
// has changed a file there, so a patch takes effect at once. A name with ".." finds nothing.
#pragma once
#include <string>
#include <string_view>

class Files {
 public:
  static void searchFirst(const std::string& folder);
  // The file's full path, empty when there is no such file. The name may be a full path itself.
  static std::string find(std::string_view name);
  static std::string read(std::string_view name);
  static void searchAnew();  // to be called after writing there by other means than these functions

  // Where the client writes. Ends with a separator. CLIENT_DATA names another place.
  static std::string writablePath();
  static void setWritablePath(const std::string& folder);
  // For logs and players' portraits. On an Android the phone's owner can find them there, but other apps can change
  // them, too: so find() doesn't look there, and nothing there decides anything. Elsewhere it is the writable path.
  static std::string publicPath();
  static void setPublicPath(const std::string& folder);

  // These take full paths. A file that is missing, unreadable or absurdly large reads as empty.
  static bool exists(const std::string& path);  // file or folder
  static std::string readFile(const std::string& path);
  // The old content stays until the new one is whole on disk.
  static bool writeFile(const std::string& path, std::string_view content);
  static bool createFolder(const std::string& path);
  // Removes a file, or a folder with its content, but only where the client writes.
  static void remove(const std::string& path);

  static void dropByteOrderMark(std::string& text);  // some editors put it before a text
};
