#include "game/proxy/social/comment_proxy.h"

#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/game_ui.h"
#include "game/modules/social.h"
#include "game/proxy/player/role_proxy.h"

struct CommentProxy::Board {
  int rs = 0;
  CommentSubject typeId{};
  int childId = 0;
  std::vector<CommentInfo> commentInfo;
  FIELDS(rs, typeId, childId, commentInfo)
};

namespace {

struct BoardRequest {
  CommentSubject typeId{};
  int childId = 0;
  FIELDS(typeId, childId)
};
struct WriteRequest {
  CommentSubject typeId{};
  int childId = 0;
  std::string content;
  FIELDS(typeId, childId, content)
};
struct LikeRequest {
  CommentSubject typeId{};
  int childId = 0, commentId = 0;
  FIELDS(typeId, childId, commentId)
};
struct LikeAnswer {
  int rs = 0, upNum = 0;
  FIELDS(rs, upNum)
};

int setting(std::string_view column) { return ConfigDataManager::find(ConfigData::CommentSetConfig, 1).num(column); }

// The most liked comments come first, then all others, the newest first.
void putInOrder(std::vector<CommentInfo>& comments) {
  std::ranges::stable_sort(comments, [](const CommentInfo& a, const CommentInfo& b) {
    return a.upNum != b.upNum ? a.upNum > b.upNum : a.time < b.time;
  });
  size_t best = std::min(comments.size(), size_t(CommentProxy::bestNum()));
  std::ranges::stable_sort(comments.begin() + std::ptrdiff_t(best), comments.end(), std::greater(), &CommentInfo::time);
}

}  // namespace

void CommentProxy::toCommentModule(CommentSubject subject, int childId, const std::string& name) {
  GameUi::current().openModule(Modules::CommentModule, {subject, childId, name});
}

CommentProxy::CommentProxy() {
  onGranted<ASK_BOARD>(&CommentProxy::onBoard);
  onMessage<WRITE_COMMENT>([this](const Board& answer) {
    written_.clear();
    if (answer.rs != 0) return;
    onBoard(answer);
    MsgCenter::sendNotification(AppEvent::PROXY_COMMENT_DID_COMMENT);
  });
  onGranted<LIKE_COMMENT>([this](const LikeAnswer& answer, const Liked& liked) {
    auto& comments = boards_[liked.subject.board()];
    CommentInfo* comment = lookUp(comments, liked.commentId, &CommentInfo::commentId);
    if (!comment) return;
    comment->upNum = answer.upNum;
    comment->isUp = 1;
    putInOrder(comments);
    MsgCenter::sendNotification(AppEvent::PROXY_COMMENT_ON_SHOW);
  });
}

void CommentProxy::resetAttr() {
  boards_.clear();
  written_.clear();
}

void CommentProxy::onBoard(const Board& answer) {
  auto& comments = boards_[{answer.typeId, answer.childId}];
  comments = answer.commentInfo;
  putInOrder(comments);
  MsgCenter::sendNotification(AppEvent::PROXY_COMMENT_ON_SHOW);

  auto isWritten = [this](const CommentInfo& comment) {
    return comment.content == written_ && comment.playerName == proxy<RoleProxy>().getRoleName();
  };
  if (written_.empty() || std::ranges::none_of(answer.commentInfo, isWritten)) return;
  written_.clear();
  MsgCenter::sendNotification(AppEvent::PROXY_COMMENT_DID_COMMENT);
}

void CommentProxy::askBoard(const CommentOpen& subject) const {
  query<ASK_BOARD>(BoardRequest{subject.typeId, subject.childId});
}

bool CommentProxy::write(const CommentOpen& subject, const std::string& content) {
  if (!request<WRITE_COMMENT>(WriteRequest{subject.typeId, subject.childId, content})) return false;
  written_ = content;
  return true;
}

bool CommentProxy::like(const CommentOpen& subject, int commentId) {
  return requestWithContext<LIKE_COMMENT>(Liked{subject, commentId},
                                          LikeRequest{subject.typeId, subject.childId, commentId});
}

int CommentProxy::bestNum() { return setting("bestNum"); }
int CommentProxy::wordLimited() { return setting("wordLimited"); }

std::string CommentProxy::getTypeName(CommentSubject subject) {
  Row kind = ConfigDataManager::find(ConfigData::CommentMoldConfig, int(subject));
  bool hasSingleBoard = kind && kind.num("commentType2") == 0;  // no board for each hero, for example
  return hasSingleBoard ? std::string(kind.text("commentName")) : "";
}

const std::vector<CommentInfo>* CommentProxy::getCommentData(const CommentOpen& subject) const {
  return lookUp(boards_, subject.board());
}
