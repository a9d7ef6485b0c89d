#include "modules/social/mail/mail_list_panel.h"

#include "component/screen/node_utils.h"
#include "component/screen/texture_manager.h"
#include "component/widget/rich_label.h"
#include "component/widget/social/shield_chat_panel.h"
#include "framework/color_utils.h"
#include "framework/time_utils.h"
#include "game/modules/social.h"
#include "game/say.h"
#include "modules/social/mail/mail_module.h"
#include "modules/social/mail/mail_text.h"
#include "platform/scene/effect.h"

std::vector<MailListPanel::Kind> MailListPanel::kindsOn(Page page) {
  using Mail = MailShortInfo;
  using Report = MailReportInfos;
  if (page == Page::REPORTS) {
    return {{1267, Mail::REPORT, Report::ATTACK},   // 进攻
            {1268, Mail::REPORT, Report::DEFENCE},  // 防守
            {1269, Mail::REPORT, Report::SPY}};     // 侦察
  }
  // 收件, 发件, 系统
  if (page == Page::LETTERS) return {{1270, Mail::RECEIVED}, {1271, Mail::SENT}, {1272, Mail::SYSTEM}};
  return {};
}

// The picture of a report stands for what has happened, that of a letter shows whether it was read.
static std::string pictureOf(const MailShortInfo& mail) {
  if (mail.type != MailShortInfo::REPORT) return mail.isRead() ? "images/mail/opened.png" : "images/mail/closed.png";
  if (mail.mailType == MailReportInfos::SPY) return "images/ui/thing_eye.png";
  if (mail.mailType == MailReportInfos::DEFENCE) return "images/ui/thing_shield.png";
  if (mail.typeState == MailShortInfo::GATHERED) return "images/ui/thing_grain.png";
  return mail.targetType == MailShortInfo::TOWN ? "images/ui/thing_banner.png" : "images/ui/thing_swords.png";
}

MailListPanel::MailListPanel(const PanelPlace& place, Page page)
    : BasicPanel(place, "MailListPanel"), kinds_(kindsOn(page)) {
  for (const Kind& kind : kinds_) {
    Node& tab = tabs_.add(TextWords::get(kind.title));
    exposeToGuide("tabBtn_" + std::to_string(tabs_.count()), tab);
  }
  tabs_.onSelected = handler(this, &MailListPanel::onKind);
  listen(AppEvent::PROXY_MAIL_INFO, &MailListPanel::refresh);
  find("kinds")->setVisible(!kinds_.empty());
  find("collectedTxt")->setVisible(kinds_.empty());

  onGuardedTap(find("down/littleBtn"), &MailListPanel::onDelete);
  onTap(find("down/writeBtn"), &MailListPanel::onWrite);
  onTap(find("down/badBtn"), &MailListPanel::openBlockedPlayers);
  onGuardedTap(find("down/readAllBtn"), &MailListPanel::onReadAll);
  onTap(find("down/getAllBtn"), &MailListPanel::onTakeAll);
}

void MailListPanel::onShowHandler() {
  if (startsAnew_ && !kinds_.empty()) {
    auto waits = [](const Kind& kind) { return proxy<MailProxy>().countWaiting(kind.type, kind.mailType) > 0; };
    auto waiting = std::ranges::find_if(kinds_, waits);
    int latestTab = std::max(0, tabs_.selected());  // the tab that the player has seen last
    tabs_.select(waiting == kinds_.end() ? latestTab : int(waiting - kinds_.begin()));
  }
  startsAnew_ = false;
  refresh();
}

void MailListPanel::onKind() {
  module<MailModule>().forgetAwaited();
  refresh();
}

std::vector<MailShortInfo> MailListPanel::listedMails() const {
  if (kinds_.empty()) return proxy<MailProxy>().getCollectData();
  const Kind& kind = kinds_[size_t(std::max(0, tabs_.selected()))];
  return proxy<MailProxy>().getMails(kind.type, kind.mailType);
}

std::vector<Id> MailListPanel::idsWhere(bool (*condition)(const MailShortInfo&)) const {
  std::vector<Id> ids;
  for (const MailShortInfo& mail : listedMails())
    if (condition(mail)) ids.push_back(mail.id);
  return ids;
}

void MailListPanel::refresh() {
  for (size_t i = 0; i < kinds_.size(); ++i)
    tabs_.setItemCount(int(i), proxy<MailProxy>().countWaiting(kinds_[i].type, kinds_[i].mailType));

  auto mails = listedMails();
  bool hasGifts = std::ranges::any_of(mails, &MailShortInfo::hasGifts);
  setText("collectedTxt", TextWords::get(1273, mails.size(), MailProxy::mostCollected));  // 已收藏 {}/{}
  setText("down/total", std::to_string(mails.size()));
  const auto readCount = size_t(std::ranges::count_if(mails, &MailShortInfo::isRead));
  const auto unreadCount = mails.size() - readCount;
  setText("down/notRead", std::to_string(unreadCount));
  NodeUtils::setEnable(find("down/readAllBtn"), unreadCount > 0);
  find("down/getAllBtn")->setVisible(hasGifts && !kinds_.empty());

  fillRows(list_, std::move(mails), &MailListPanel::drawMail);
  find<Effect>("awaited").load("");
}

void MailListPanel::drawMail(Line& line, const MailShortInfo& mail) {
  TextureManager::updateImageView(line.picture, pictureOf(mail));
  line.news.setVisible(!mail.isRead());
  line.time.setText(TimeUtils::setTimestampToString(mail.createTime));

  std::string mark;
  if (mail.type == MailShortInfo::REPORT) {
    auto [text, isGood, hasStamp] = MailText::outcome(mail);
    RichLabel::on(line.title).setString({MailText::title(mail)});
    line.info.setText(text ? TextWords::get(text) : "");
    line.info.setColor(isGood ? ColorUtils::wordGreenColor : ColorUtils::wordBadColor);
    if (hasStamp) mark = isGood ? "won" : "lost";
  } else {
    RichLabel::on(line.title).setString({{{mail.name.empty() ? mail.title : mail.name}}});
    line.info.setText(mail.name.empty() ? "" : mail.title);
    line.info.setColor(line.info.ownColor());
    if (mail.hasGifts()) mark = "IconUnreceived";
    if (mail.type == MailShortInfo::SYSTEM && mail.extracted == MailShortInfo::TAKEN) mark = "IconAlreadyReceived";
  }

  line.mark.setVisible(!mark.empty());
  if (!mark.empty()) TextureManager::updateImageView(line.mark, "images/mail/" + mark + ".png");
  onTap(line.root, &MailListPanel::openMail, mail.id);
}

void MailListPanel::openMail(Id id) {
  module<MailModule>().read(id);
  find<Effect>("awaited").load(module<MailModule>().isWaiting() ? "shared/awaited" : "");
}

// ---- what is done with the whole list

// Keeps letters whose gifts still wait, and letters that come while the player is asked.
void MailListPanel::onDelete() {
  auto hasNoGifts = [](const MailShortInfo& mail) { return !mail.hasGifts(); };
  auto ids = idsWhere(hasNoGifts);
  if (ids.empty()) {
    say(1201);  // 没有可以删除的邮件
  } else {
    Question::ask(this, &MailListPanel::deleteMailsOffer, ids);
  }
}

std::optional<Offer> MailListPanel::deleteMailsOffer(const std::vector<Id>& ids) const {
  std::vector<Id> existing = ids;
  std::erase_if(existing, [](Id id) { return !proxy<MailProxy>().find(id); });
  if (existing.empty()) return {};
  return Offer{.key = {ids[0]},                  // the question stays the same if some of the letters go
               .content = TextWords::get(1205),  // 是否删除列表中的邮件？附件未领取的邮件会保留。
               .onYes = handler([existing] { proxy<MailProxy>().remove(existing); })};
}

void MailListPanel::onWrite() {
  if (MailProxy::mayWriteOrSay())
    GameUi::current().openModule(Modules::MailModule, {.writeTo = std::vector<std::string>()});
}

void MailListPanel::openBlockedPlayers() { module().show<ShieldChatPanel>(BlockedIn::MAIL); }

void MailListPanel::onReadAll() {
  auto isUnread = [](const MailShortInfo& mail) { return !mail.isRead(); };
  proxy<MailProxy>().readAll(idsWhere(isUnread));
}

void MailListPanel::onTakeAll() {
  auto hasGifts = [](const MailShortInfo& mail) { return mail.hasGifts(); };
  proxy<MailProxy>().takeAll(idsWhere(hasGifts));
}
