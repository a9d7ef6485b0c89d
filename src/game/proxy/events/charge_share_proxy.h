// What the recharges of other members of the legion bring the player: packages that wait for a time.
#pragma once
#include "game/proxy/basic_proxy.h"

struct LegionShareInfo {
  int id = 0;  // a row of LegionShareConfig
  std::string player;
  int timeLeft = 0;  // how many seconds were left when the server told of it
  int pos = 0;       // the client's own number, by which it tells packages apart
  FIELDS(id, player, timeLeft)
};

namespace AppEvent {
inline constexpr Event<> PROXY_PKG_INFO;
}

class LegionShareProxy final : public BasicProxy {
 public:
  LegionShareProxy();
  void resetAttr() override;

  // None until the server has told of them.
  const std::optional<std::vector<LegionShareInfo>>& returnInfo() const { return packages_; }
  int count() const { return packages_ ? int(packages_->size()) : 0; }
  int64_t getTimeLeft(int pos) const { return getRemainTime(keyOf(pos)); }
  bool take(int pos);

  // What the server is asked.
  enum Command { GET_PACKAGES = 230005, TAKE_PACKAGE = 230006 };

 private:
  static std::string keyOf(int pos) { return "legionShare" + std::to_string(pos); }
  void reloadPackages();
  void forgetPackages();
  bool removePackage(int pos);  // returns whether there was such a package
  void onPackageEnded(int pos);
  void notifyScreens() const;

  std::optional<std::vector<LegionShareInfo>> packages_;
  int lastPos_ = 0;  // the highest `pos` so far
};
