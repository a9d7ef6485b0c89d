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

std::vector<MailListPanel::Kind> MailListPanel::kindsOf(Of of) {
  using Mail = MailShortInfo;
  using Report = MailReportInfos;
  if (of == Of::REPORTS) {
    return {{"进攻", Mail::REPORT, Report::ATTACK},
            {"防守", Mail::REPORT, Report::DEFENCE},
            {"侦察", Mail::REPORT, Report::SPY}};
  }
  if (of == Of::LETTERS) return {{"收件", Mail::RECEIVED}, {"发件", Mail::SENT}, {"系统", Mail::SYSTEM}};
  return {};
}

// The picture of a report says what it tells of, that of a letter whether it is open.
static std::string pictureOf(const MailShortInfo& mail) {
  if (mail.type != MailShortInfo::REPORT) return mail.isRead() ? "images/mail/opened.png" : "images/mail/closed.png";
  if (mail.mailType == MailReportInfos::SPY) return "images/ui/thing_eye.png";
  if (mail.mailType == MailReportInfos::DEFENCE) return "images/ui/thing_shield.png";
  if (mail.typeState == MailShortInfo::GATHERED) return "images/ui/thing_grain.png";
  return mail.targetType == MailShortInfo::TOWN ? "images/ui/thing_banner.png" : "images/ui/thing_swords.png";
}

MailListPanel::MailListPanel(const PanelPlace& place, Of of) : BasicPanel(place, "MailListPanel"), kinds_(kindsOf(of)) {
  for (const Kind& kind : kinds_) {
    Node& tab = tabs_.add(std::string(kind.title));
    exposeToGuide("tabBtn_" + std::to_string(tabs_.count()), tab);
  }
  tabs_.onSelected = handler(this, &MailListPanel::onKind);
  listen(AppEvent::PROXY_MAIL_INFO, &MailListPanel::refresh);
  find("kinds")->setVisible(!kinds_.empty());
  find("collectedTxt")->setVisible(kinds_.empty());

  onTap(find("down/littleBtn"), &MailListPanel::onDelete);
  onHarmlessTap(find("down/writeBtn"), &MailListPanel::onWrite);
  onHarmlessTap(find("down/badBtn"), &MailListPanel::onBlocked);
  onTap(find("down/readAllBtn"), &MailListPanel::onReadAll);
  onHarmlessTap(find("down/getAllBtn"), &MailListPanel::onTakeAll);
}

void MailListPanel::onShowHandler() {
  if (startsAnew_ && !kinds_.empty()) {
    auto waits = [](const Kind& kind) { return proxy<MailProxy>().countWaiting(kind.type, kind.mailType) > 0; };
    auto first = std::ranges::find_if(kinds_, waits);
    int last = std::max(0, tabs_.selected());  // the kind that he read last
    tabs_.select(first == kinds_.end() ? last : int(first - kinds_.begin()));
  }
  startsAnew_ = false;
  refresh();
}

void MailListPanel::onKind() {
  module<MailModule>().forgetAsked();
  refresh();
}

std::vector<MailShortInfo> MailListPanel::mails() const {
  if (kinds_.empty()) return proxy<MailProxy>().getCollectData();
  const Kind& kind = kinds_[size_t(std::max(0, tabs_.selected()))];
  return proxy<MailProxy>().getMails(kind.type, kind.mailType);
}

std::vector<Id> MailListPanel::idsOf(bool (*which)(const MailShortInfo&)) const {
  std::vector<Id> ids;
  for (const MailShortInfo& mail : mails())
    if (which(mail)) ids.push_back(mail.id);
  return ids;
}

void MailListPanel::refresh() {
  for (size_t i = 0; i < kinds_.size(); ++i)
    tabs_.setItemCount(int(i), proxy<MailProxy>().countWaiting(kinds_[i].type, kinds_[i].mailType));

  auto all = mails();
  bool hasGifts = std::ranges::any_of(all, &MailShortInfo::hasGifts);
  setText("collectedTxt", fmt::format("已收藏 {}/{}", all.size(), MailProxy::mostCollected));
  setText("down/total", std::to_string(all.size()));
  const auto unread = all.size() - size_t(std::ranges::count_if(all, &MailShortInfo::isRead));
  setText("down/notRead", std::to_string(unread));
  NodeUtils::setEnable(find("down/readAllBtn"), unread > 0);
  find("down/getAllBtn")->setVisible(hasGifts && !kinds_.empty());

  fillRows(list_, std::move(all), &MailListPanel::draw);
  find<Effect>("awaited").load("");
}

void MailListPanel::draw(Line& line, const MailShortInfo& mail) {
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
  onHarmlessTap(line.root, &MailListPanel::onRead, mail.id);
}

void MailListPanel::onRead(Id id) {
  module<MailModule>().read(id);
  find<Effect>("awaited").load(module<MailModule>().isWaiting() ? "shared/awaited" : "");
}

// ---- what is done with the whole list

// Letters whose gifts still wait are not thrown away, nor what comes while the player is asked.
void MailListPanel::onDelete() {
  auto ids = idsOf([](const MailShortInfo& mail) { return !mail.hasGifts(); });
  if (ids.empty()) {
    say(1201);  // 没有可以删除的邮件
  } else {
    Question::ask(this, &MailListPanel::removalOffer, ids);
  }
}

std::optional<Offer> MailListPanel::removalOffer(const std::vector<Id>& ids) const {
  std::vector<Id> left = ids;
  std::erase_if(left, [](Id id) { return !proxy<MailProxy>().find(id); });
  if (left.empty()) return {};
  return Offer{.key = {ids[0]},                  // stays the same question while some of the letters go
               .content = TextWords::get(1205),  // 是否删除列表中的邮件？附件未领取的邮件会保留。
               .onYes = handler([left] { proxy<MailProxy>().remove(left); })};
}

void MailListPanel::onWrite() {
  if (MailProxy::mayWriteOrSay())
    GameUi::current().openModule(Modules::MailModule, {.writeTo = std::vector<std::string>()});
}

void MailListPanel::onBlocked() { module().show<ShieldChatPanel>(BlockedIn::MAIL); }

void MailListPanel::onReadAll() {
  proxy<MailProxy>().readAll(idsOf([](const MailShortInfo& mail) { return !mail.isRead(); }));
}

void MailListPanel::onTakeAll() {
  proxy<MailProxy>().takeAll(idsOf([](const MailShortInfo& mail) { return mail.hasGifts(); }));
}
