#include "modules/social/mail/mail_reading_panel.h"

#include "component/screen/effects.h"
#include "component/screen/node_utils.h"
#include "component/widget/claim_button.h"
#include "component/widget/component_utils.h"
#include "component/widget/heroes/hero_hall_room.h"
#include "component/widget/rich_label.h"
#include "component/widget/social/ui_watch_player_info.h"
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "framework/time_utils.h"
#include "game/chat_text.h"
#include "game/modules/social.h"
#include "modules/social/mail/mail_module.h"
#include "platform/scene/button.h"
#include "platform/scene/pictures.h"
#include "platform/scene/touch_area.h"

static constexpr float kGap = 10;  // between the parts of a letter

MailReadingPanel::MailReadingPanel(const PanelPlace& place) : BasicPanel(place) {
  onGuardedTap(find("down/deleteBtn"), &MailReadingPanel::onDelete);
  onGuardedTap(collectBtn_, &MailReadingPanel::onCollect);
  listen(AppEvent::PROXY_MAIL_INFO, &MailReadingPanel::onMailInfo);
}

void MailReadingPanel::setMail(const MailDetailInfo& mail, bool isShared) {
  mail_ = mail;
  isListed_ = !isShared && proxy<MailProxy>().find(mail.id) != nullptr;
  onMailInfo();
}

void MailReadingPanel::placeButtons() {
  Panel& down = find("down");
  down.arrange();
  std::vector<Node*> shown;
  for (const auto& button : down.children())
    if (button->isVisible()) shown.push_back(button.get());
  NodeUtils::centerNodes(shown, down.width());
}

void MailReadingPanel::onMailInfo() {
  const auto& mails = proxy<MailProxy>();
  if (isListed_ && !mails.find(mail_.id)) return onClosePanelHandler();  // the mail was deleted
  collectBtn_.setVisible(isListed_);
  const bool isCollected = mails.isCollected(mail_.id);
  collectBtn_.setPictures(Pictures::find(isCollected ? "images/mail/kept.png" : "images/mail/keep.png"));
  collectBtn_.dropPressIfChanged({.key = {isCollected}});
}

// Collecting keeps a copy of a mail. If the mail itself is gone, dropping the copy deletes the last one. So the player is
// asked first if gifts would be lost with it.
void MailReadingPanel::onCollect() {
  auto& mails = proxy<MailProxy>();
  const MailShortInfo* copy = lookUp(mails.getCollectData(), mail_.id, &MailShortInfo::id);
  const bool isLastCopy = copy && !mails.find(copy->collectId);  // a copy's collectId is the id of the mail itself
  if (isLastCopy) return onDelete();
  mails.changeCollected(mail_.id);
}

void MailReadingPanel::onDelete() {
  const MailShortInfo* mail = proxy<MailProxy>().find(mail_.id);
  if (mail && mail->hasGifts()) {
    Question::ask(this, &MailReadingPanel::deleteMailOffer, mail_.id);
  } else {
    proxy<MailProxy>().remove({mail_.id});
  }
}

std::optional<Offer> MailReadingPanel::deleteMailOffer(Id id) const {
  const MailShortInfo* mail = proxy<MailProxy>().find(id);
  if (!mail || id != mail_.id) return {};
  return Offer{.key = {id, mail->extracted},
               .content = TextWords::get(1223),  // 附件还未领取，是否删除邮件？
               .onYes = handler([id] { proxy<MailProxy>().remove({id}); })};
}

void MailReadingPanel::onClosePanelHandler() { module<MailModule>().leave(*this); }

// ---- a letter

MailDetailPanel::MailDetailPanel(const PanelPlace& place) : MailReadingPanel(place) {
  setTitleImg("youjian");
  onTap(find("down/wBackBtn"), &MailDetailPanel::onReply);
  onTap(find("down/contactBtn"), &MailDetailPanel::onContact);
  onTap(takeBtn_, &MailDetailPanel::onTake);
}

void MailDetailPanel::setSubject(const MailDetailInfo& letter, bool isSealed) {
  bool isOwn = letter.type == MailShortInfo::SENT;
  setMail(letter);
  setText("paper/titleTxt", letter.title);
  const std::string caption = TextWords::get(isOwn ? 200018 : 200017);  // 收件人： / 发件人：
  setText("paper/nameTxt", letter.name.empty() ? "" : caption + letter.name);
  setText("paper/timeTxt", TimeUtils::setTimestampToString(letter.createTime));

  find("down/wBackBtn")->setVisible(letter.senderType == MailDetailInfo::BY_PLAYER);
  setText("down/wBackBtn", TextWords::get(isOwn ? 1274 : 1275));  // 写信 / 回信
  find("down/contactBtn")->setVisible(!letter.partner().isZero());
  placeButtons();

  fillCells(gifts_, letter.reward, &MailDetailPanel::drawGift);
  showText();
  if (isSealed) Effects::play("mail-seal", find("paper/seal"), {.once = true});
}

// The gifts take up to half of the sheet.
float MailDetailPanel::placeGifts() {
  constexpr float captionHeight = 38, edge = 20;
  Panel& paper = find("paper");
  Panel& giftPlace = find("paper/gifts");
  giftPlace.setVisible(!mail().reward.empty());

  size_t rowsOfTwo = (mail().reward.size() + 1) / 2;
  float heightOfGifts = float(rowsOfTwo) * (gifts_.model()->height() + gifts_.margin());
  giftPlace.setSize(giftPlace.width(), std::min(heightOfGifts + captionHeight, paper.height() / 2));
  gifts_.setSize(gifts_.width(), giftPlace.height() - captionHeight);
  find("paper/gifts/giftsTxt")->setY(giftPlace.height() - captionHeight / 2);
  return giftPlace.isVisible() ? giftPlace.y() + giftPlace.height() + kGap : edge;
}

// The text gets the room that the gifts and the warning leave.
void MailDetailPanel::showText() {
  constexpr float headHeight = 124;
  Panel& paper = find("paper");
  const std::string warningText = warning();
  setText("paper/careTipTxt", warningText);
  float textBottom = placeGifts();
  Node& tip = find("paper/careTipTxt");
  tip.setY(textBottom + tip.height() / 2);
  if (!warningText.empty()) textBottom += tip.height() + kGap;

  ScrollView& view = find("paper/textView");
  view.setSize(view.width(), paper.height() - headHeight - textBottom);
  view.setPosition(view.x(), textBottom);

  Text& text = find("paper/textView/contextTxt");
  // Players' letters are shown word for word, as only the system's letters contain the marks of notices.
  RichLine pieces = mail().type == MailShortInfo::SYSTEM ? ChatText::getNoticeParams(mail().context) : RichLine{};
  RichLabel::on(text).setString({pieces.empty() ? RichLine{{mail().context}} : pieces});

  view.setInnerSize({view.width(), text.height()});
  text.setPosition(text.x(), view.inner().height());
  view.jumpToTop();
}

std::string MailDetailPanel::warning() const {
  const MailDetailInfo& letter = mail();
  auto mentions = [&letter](std::string_view word) {
    return !word.empty() && (letter.context + "\n" + letter.title).find(word) != std::string::npos;
  };

  if (letter.type == MailShortInfo::SYSTEM) {
    const bool isAboutRecharge = mentions(TextWords::get(1500));  // 充值
    return isAboutRecharge ? TextWords::get(1276) : "";           // 如对充值有疑问，请联系客服
  }
  if (letter.type == MailShortInfo::SENT) return "";

  const auto& words = ConfigDataManager::table(ConfigData::EmailSensitiveConfig);
  bool isSuspect = std::ranges::any_of(words, [&mentions](Row row) { return mentions(row.text("sensitive")); });
  return isSuspect ? TextWords::get(1262) : "";  // 邮件涉及交易或站外联系，请谨防受骗
}

void MailDetailPanel::drawGift(Gift& cell, const RewardItem& gift) { ComponentUtils::renderGood(cell.root, gift); }

void MailDetailPanel::onMailInfo() {
  MailReadingPanel::onMailInfo();
  const MailShortInfo* summary = proxy<MailProxy>().find(mail().id);
  bool hasGifts = summary && summary->hasGifts();
  takeBtn_.setVisible(!mail().reward.empty());
  showClaim(takeBtn_, hasGifts ? Claim::READY : Claim::TAKEN);
}

void MailDetailPanel::onReply() {
  if (MailProxy::mayWriteOrSay()) GameUi::current().openModule(Modules::MailModule, {.writeTo = {{mail().name}}});
}

void MailDetailPanel::onContact() {
  module().getPanel<UIWatchPlayerInfo>().ask(mail().partner(), UIWatchPlayerInfo::From::MAIL);
}

void MailDetailPanel::onTake() {
  if (hasRoomOrSay(mail().reward)) proxy<MailProxy>().take(mail().id);
}
