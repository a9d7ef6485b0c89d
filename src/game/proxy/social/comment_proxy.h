// The boards on which players comment on heroes, advisers, soldiers and sciences.
#pragma once
#include "game/proxy/basic_proxy.h"

enum class CommentSubject { SOLDIER = 1, HERO, SCIENCE, SKILL, ADVISER, TALENT, BUILDING };

struct CommentOpen {  // Modules::CommentModule
  CommentSubject typeId{};
  int childId = 0;  // which hero, adviser or soldier; 0: the subject has a single board
  std::string name = {};
  std::pair<CommentSubject, int> board() const { return {typeId, childId}; }
};

struct CommentInfo {
  int commentId = 0;
  std::string content, playerName;
  int upNum = 0, isUp = 0;  // likes, and whether one is the player's
  int64_t time = 0;
  FIELDS(commentId, content, playerName, upNum, isUp, time)
};

namespace AppEvent {
inline constexpr Event<> PROXY_COMMENT_ON_SHOW;      // the board, or what is new on it
inline constexpr Event<> PROXY_COMMENT_DID_COMMENT;  // the player's own is there
}  // namespace AppEvent

class CommentProxy final : public BasicProxy {
 public:
  // `childId`: of a subject with a board for each soldier, hero or adviser.
  static void toCommentModule(CommentSubject subject, int childId = 0, const std::string& name = {});

  CommentProxy();
  void resetAttr() override;
  void askBoard(const CommentOpen& subject) const;
  bool write(const CommentOpen& subject, const std::string& content);
  bool like(const CommentOpen& subject, int commentId);

  static int bestNum();                                    // how many of the most liked come first
  static int wordLimited();                                // characters of a comment
  static std::string getTypeName(CommentSubject subject);  // empty if it has more than one board
  // The best first, then the newest. None before the server has told.
  const std::vector<CommentInfo>* getCommentData(const CommentOpen& subject) const;

 private:
  struct Board;
  struct Liked {
    CommentOpen subject;
    int commentId = 0;
  };
  void setBoard(const Board& answer);
  std::string written_;  // a comment that isn't known to be on its board yet: the answer may be lost with the link
  std::map<std::pair<CommentSubject, int>, std::vector<CommentInfo>> boards_;
};
