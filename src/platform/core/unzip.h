// Unpacks an archive into a folder, a part of it each frame. Archives whose names lead out of the folder, that hold links
// or that would fill the disk are refused. What was unpacked before an error stays. A dead battery can't empty files
// that were unpacked to the end.
#pragma once
#include <cstdint>
#include <memory>
#include <string>

#include "platform/core/handler.h"

struct UnzipError {
  std::string what;
  // True when a file can't be created, though the archive is good; false when the archive is damaged.
  bool cannotWrite = false;
};

class Unzip {
 public:
  static constexpr int64_t largest = int64_t(2) << 30;  // bytes, packed and unpacked

  struct Events {
    Handler<void(int)> onProgress;  // whole percent
    Handler<void()> onSuccess;
    Handler<void(const UnzipError&)> onError;
  };

  Unzip(const std::string& archive, const std::string& folder, const Events& events);
  ~Unzip();  // stops

 private:
  struct Work;
  std::unique_ptr<Work> work_;
};
