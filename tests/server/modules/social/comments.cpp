// Boards of comments. Each subject has the same ones in the beginning.
#include "game/proxy/social/comment_proxy.h"
#include "server/world.h"

namespace {

using enum CommentProxy::Command;
enum Refusal { TOO_LOW = -1, TOO_SOON = -2, DONE = -3 };
constexpr int kLevelNeeded = 25, kPauseSeconds = 1800;

// A request names the subject of a board by `typeId` and `childId`.
class Comments {
 public:
  explicit Comments(World& world) : world_(world) {}

  Json board(const Json& request) {
    return {{"rs", 0},
            {"typeId", request["typeId"]},
            {"childId", request["childId"]},
            {"commentInfo", commentsOn(request)}};
  }
  Json write(const Json& request) {
    if (world_.player.attr(PlayerPowerDefine::POWER_level) < kLevelNeeded) return {{"rs", TOO_LOW}};
    if (world_.now() < ready_) return {{"rs", TOO_SOON}};
    ready_ = world_.now() + kPauseSeconds;
    add(commentsOn(request), world_.player.name(), request["content"], 0, 0);
    return board(request);
  }
  Json like(const Json& request) {
    for (Json& comment : boards_[subjectOf(request)]) {
      if (comment["commentId"] == request["commentId"] && comment["isUp"] == 0) {
        comment["isUp"] = 1;
        comment["upNum"] = comment["upNum"].get<int>() + 1;
        return {{"rs", 0}, {"upNum", comment["upNum"]}};
      }
    }
    return {{"rs", DONE}};
  }

 private:
  static std::pair<int, int> subjectOf(const Json& request) { return {request["typeId"], request["childId"]}; }
  Json& commentsOn(const Json& request) {
    Json& all = boards_[subjectOf(request)];
    if (all.is_null()) {
      all = Json::array();
      constexpr int64_t pause = 7200;
      int64_t ago = pause;
      for (const Json& comment : world_.data.talk["comments"]) {
        add(all, comment[0], comment[1], comment[2], ago);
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
  std::map<std::pair<int, int>, Json> boards_;  // by subject
  int last_ = 0;
  int64_t ready_ = 0;  // when the player may write again
};

}  // namespace

void addCommentRules(World& world) {
  auto comments = std::make_shared<Comments>(world);
  world.on(ASK_BOARD, [comments](const Json& request) { return comments->board(request); });
  world.on(WRITE_COMMENT, [comments](const Json& request) { return comments->write(request); });
  world.on(LIKE_COMMENT, [comments](const Json& request) { return comments->like(request); });
}
