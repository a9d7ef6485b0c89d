// A folder of its own for what a test writes. The client's services write once more when they end, so the destructor
// ends them before it removes the folder.
#pragma once
#include <filesystem>
#include <string>

#include "platform/core/files.h"
#include "platform/core/until_restart.h"

class DataFolder {
 public:
  DataFolder() {
    std::string pattern = (std::filesystem::temp_directory_path() / "client_test_XXXXXX").string();
    path_ = std::string(mkdtemp(pattern.data())) + "/";
    Files::setWritablePath(path_);
  }
  ~DataFolder() {
    resetServices();
    std::filesystem::remove_all(path_);
  }
  DataFolder(const DataFolder&) = delete;
  std::string operator/(std::string_view name) const { return path_ + std::string(name); }
  void restartClient() const {  // which finds here what it has written
    resetServices();
    Files::setWritablePath(path_);
  }

 private:
  std::string path_;
};
