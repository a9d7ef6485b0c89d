// Boards of comments. Each subject has the same ones in the beginning.
#include "server/world.h"

namespace {

constexpr int kTooLow = -1, kTooSoon = -2, kDone = -3, kLevelNeeded = 25, kPauseSeconds = 1800;

class Comments {
 public:
  explicit Comments(World& world) : world_(world) {}

  Json board(const Json& of) {
    return {{"rs", 0}, {"typeId", of["typeId"]}, {"childId", of.value("childId", 0)}, {"commentInfo", commentsOn(of)}};
  }
  Json write(const Json& request) {
    if (world_.player.attr(PlayerPowerDefine::POWER_level) < kLevelNeeded) return {{"rs", kTooLow}};
    if (world_.now() < ready_) return {{"rs", kTooSoon}};
    ready_ = world_.now() + kPauseSeconds;
    add(commentsOn(request), world_.player.name(), request["content"], 0, 0);
    return board(request);
  }
  Json like(const Json& request) {
    for (Json& one : boards_[key(request)]) {
      if (one["commentId"] == request["commentId"] && one["isUp"] == 0) {
        one["isUp"] = 1;
        one["upNum"] = one["upNum"].get<int>() + 1;
        return {{"rs", 0}, {"upNum", one["upNum"]}};
      }
    }
    return {{"rs", kDone}};
  }

 private:
  static std::pair<int, int> key(const Json& of) { return {of["typeId"], of.value("childId", 0)}; }
  Json& commentsOn(const Json& of) {
    Json& all = boards_[key(of)];
    if (all.is_null()) {
      all = Json::array();
      constexpr int64_t pause = 7200;
      int64_t ago = pause;
      for (const Json& one : world_.data.talk["comments"]) {
        add(all, one[0], one[1], one[2], ago);
        ago += pause;
      }
    }
    return all;
  }
  void add(Json& all, const std::string& name, const std::string& content, int likes, int64_t ago) {
    all.push_back({{"commentId", ++last_},
                   {"playerName", name},
                   {"content", content},
                   {"upNum", likes},
                   {"isUp", 0},
                   {"time", world_.now() - ago}});
  }

  World& world_;
  std::map<std::pair<int, int>, Json> boards_;
  int last_ = 0;
  int64_t ready_ = 0;
};

}  // namespace

void addCommentRules(World& world) {
  auto comments = std::make_shared<Comments>(world);
  world.on(420000, [comments](const Json& request) { return comments->board(request); });
  world.on(420001, [comments](const Json& request) { return comments->write(request); });
  world.on(420002, [comments](const Json& request) { return comments->like(request); });
}
