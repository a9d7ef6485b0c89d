// The boards on which players comment on heroes, advisers, soldiers and sciences.
#pragma once
#include "game/proxy/basic_proxy.h"

enum class CommentSubject { SOLDIER = 1, HERO, SCIENCE, SKILL, ADVISER, TALENT, BUILDING };

struct CommentOpen {  // Modules::CommentModule
  CommentSubject typeId{};
  int childId = 0;  // which hero, adviser or soldier; 0: there is a single board
  std::string name = {};
  std::pair<CommentSubject, int> board() const { return {typeId, childId}; }
};

struct CommentInfo {
  int commentId = 0;
  std::string content, playerName;
  int upNum = 0;  // how many players like it
  int isUp = 0;   // 1: the player likes it
  int64_t time = 0;
  FIELDS(commentId, content, playerName, upNum, isUp, time)
};

namespace AppEvent {
inline constexpr Event<> PROXY_COMMENT_ON_SHOW;      // a board has come, or has changed
inline constexpr Event<> PROXY_COMMENT_DID_COMMENT;  // the player's new comment is on its board
}  // namespace AppEvent

class CommentProxy final : public BasicProxy {
 public:
  // `childId` and `name` are for subjects that have a board for each soldier, hero or adviser.
  static void toCommentModule(CommentSubject subject, int childId = 0, const std::string& name = {});

  CommentProxy();
  void resetAttr() override;
  void askBoard(const CommentOpen& subject) const;
  bool write(const CommentOpen& subject, const std::string& content);
  bool like(const CommentOpen& subject, int commentId);

  static int bestNum();                                    // how many of the most liked comments come first
  static int wordLimited();                                // how many characters a comment may have
  static std::string getTypeName(CommentSubject subject);  // empty if the subject has more than one board
  // The most liked comments first, then the others, the newest first. Null until the server has sent the board.
  const std::vector<CommentInfo>* getCommentData(const CommentOpen& subject) const;

  // What the server is asked.
  enum Command { ASK_BOARD = 420000, WRITE_COMMENT = 420001, LIKE_COMMENT = 420002 };

 private:
  struct Board;
  struct Liked {
    CommentOpen subject;
    int commentId = 0;
  };
  void onBoard(const Board& answer);
  // The text of the comment that the player has sent, until the answer comes or the comment is seen on its board: the
  // answer may be lost with the link.
  std::string written_;
  std::map<std::pair<CommentSubject, int>, std::vector<CommentInfo>> boards_;
};
