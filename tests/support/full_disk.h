// While one of these lives, no file of this process can grow beyond a few bytes, as on a full disk.
#pragma once
#include <sys/resource.h>

#include <csignal>

class FullDisk {
 public:
  explicit FullDisk(rlim_t bytesPerFile = 0) {
    std::signal(SIGXFSZ, SIG_IGN);  // a write then fails, instead of ending the process
    getrlimit(RLIMIT_FSIZE, &before_);
    const rlimit tight{bytesPerFile, before_.rlim_max};
    setrlimit(RLIMIT_FSIZE, &tight);
  }
  ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before_); }
  FullDisk(const FullDisk&) = delete;

 private:
  rlimit before_{};
};
