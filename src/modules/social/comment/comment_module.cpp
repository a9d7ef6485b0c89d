#include "modules/social/comment/comment_module.h"

#include "component/widget/component_utils.h"
#include "framework/string_utils.h"
#include "game/modules/social.h"
#include "game/say.h"
#include "game/text_words.h"

CommentModule::CommentModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<CommentPanel, CommentBoardPanel>();
}

void CommentModule::onOpenModule(const ExtraMsg& extraMsg) {
  const CommentOpen* open = extraMsg.get(Modules::CommentModule);
  subject_ = open ? *open : CommentOpen{CommentSubject::SCIENCE};  // scenarios open it by its name alone
}

// ---- the board

CommentPanel::CommentPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("comment");
  onTap(find("commentBtn"), &CommentPanel::onWrite);
  listen(AppEvent::PROXY_COMMENT_ON_SHOW, &CommentPanel::updateCommentPanel);
}

void CommentPanel::onShowHandler() {
  const CommentOpen& subject = module<CommentModule>().subject();
  setText("nameTxt", subject.name.empty() ? CommentProxy::getTypeName(subject.typeId) : subject.name);
  updateCommentPanel();
  proxy<CommentProxy>().askBoard(subject);
}

void CommentPanel::updateCommentPanel() {
  const auto* comments = proxy<CommentProxy>().getCommentData(module<CommentModule>().subject());
  fillRows(find("listView"), comments, &CommentPanel::drawComment);
}

void CommentPanel::drawComment(Line& row, const CommentInfo& comment, int index) {
  constexpr float besideMark = 62;
  bool isBest = index < CommentProxy::bestNum();
  row.content.setText(comment.content);
  row.writer.setText(comment.playerName);
  row.likes.setText(StringUtils::formatNumberByK4(double(comment.upNum)));

  row.best.setVisible(isBest);
  row.writer.setX(isBest ? besideMark : row.content.x());
  row.ground.setTint(isBest ? color(0xffffff) : color(0xdcd6cc));

  row.liked.setVisible(comment.isUp != 0);
  row.notYetLiked.setVisible(comment.isUp == 0);
  onGuardedTap(row.notYetLiked, &CommentPanel::onLike, comment.commentId);
}

void CommentPanel::onLike(int commentId) { proxy<CommentProxy>().like(module<CommentModule>().subject(), commentId); }
void CommentPanel::onWrite() { module().show<CommentBoardPanel>(); }

// ---- writing

CommentBoardPanel::CommentBoardPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(470001));  // 发表评论
  box_.setMaxLength(CommentProxy::wordLimited());
  box_.setPlaceholder(TextWords::get(470002, CommentProxy::wordLimited()));  // 写下您的见解，最多{}字
  ComponentUtils::editBoxFilterWorld(box_);
  onTap(find("cancleBtn"), &CommentBoardPanel::onClosePanelHandler);
  onGuardedTap(find("sendBtn"), &CommentBoardPanel::onSend);
  MsgCenter::addEventListener(AppEvent::PROXY_COMMENT_DID_COMMENT, handler(this, &CommentBoardPanel::onWritten));
}

// Keeps the text for the same board: a lost link closes the panel, and the player writes on when he is back.
void CommentBoardPanel::onShowHandler() {
  const CommentOpen& subject = module<CommentModule>().subject();
  if (textSubject_.board() != subject.board()) {
    box_.setText("");
    sentText_.reset();
  }
  textSubject_ = subject;
}

void CommentBoardPanel::onSend() {
  std::string text(StringUtils::trim(box_.text()));
  if (text.empty()) return say(470002, CommentProxy::wordLimited());  // 写下您的见解，最多{}字
  const bool isSent = proxy<CommentProxy>().write(module<CommentModule>().subject(), text);
  if (isSent) sentText_ = box_.text();
}

void CommentBoardPanel::onWritten() {
  const bool isUnchanged = sentText_ == box_.text();
  sentText_.reset();
  if (isUnchanged) onClosePanelHandler();
}

void CommentBoardPanel::onClosePanelHandler() {
  box_.setText("");
  hide();
}
