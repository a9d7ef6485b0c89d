// A board of comments: the most liked in front, then the newest.
#pragma once
#include "component/screen/basic_module.h"
#include "game/proxy/social/comment_proxy.h"
#include "platform/scene/edit_box.h"

class CommentModule : public BasicModule {
 public:
  CommentModule();
  const CommentOpen& subject() const { return subject_; }

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;

  CommentOpen subject_;
};

// The board: all comments on one subject.
class CommentPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "CommentPanel";
  explicit CommentPanel(const PanelPlace& place);

 private:
  struct Line {
    Node& root;
    Text& content = root.find("contentTxt");
    Text& writer = root.find("writerTxt");
    Text& likes = root.find("likeNumTxt");
    Node& best = root.find("bestMarkIcon");
    Node& ground = root.find("midImg");
    Node& notYetLiked = root.find("unlikeImg");
    Node& liked = root.find("likeImg");
  };
  void updateCommentPanel();
  void onShowHandler() override;
  void drawComment(Line& row, const CommentInfo& comment, int index);
  void onLike(int commentId);
  void onWrite();
};

// Where the player writes a comment. The board itself is CommentPanel.
class CommentBoardPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "CommentBoardPanel";
  explicit CommentBoardPanel(const PanelPlace& place);

 private:
  void onShowHandler() override;
  void onSend();
  void onWritten();
  void onClosePanelHandler() override;

  CommentOpen textSubject_;  // what the text in the box is about
  // The text that was sent. When the server takes it, the panel closes, unless the player has written on.
  std::optional<std::string> sentText_;
  EditBox& box_ = find("inputBox");
};
