#include "modules/social/mail/mail_report_info_panel.h"

#include "component/widget/army/map_attack.h"
#include "component/widget/social/ui_share_panel.h"
#include "game/module_jump_manager.h"
#include "game/modules/social.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/say.h"
#include "game/words.h"
#include "modules/social/mail/mail_module.h"
#include "modules/social/mail/report_pages.h"
#include "platform/scene/layout.h"

MailReportInfoPanel::MailReportInfoPanel(const PanelPlace& place) : MailReadingPanel(place) {
  setTitleImg("baogao");
  onTap(find("down/againBtn"), &MailReportInfoPanel::watchAgain);
  onGuardedTap(find("down/findBtn"), &MailReportInfoPanel::showPlace);
  onTap(find("down/writeBtn"), &MailReportInfoPanel::onWrite);
  onTap(find("down/attackBtn"), &MailReportInfoPanel::onAttack);
  onTap(find("shareBtn"), &MailReportInfoPanel::onShare);
  listen(AppEvent::PROXY_WORLD_TILES, &MailReportInfoPanel::onTiles);
}

template <class Page>
Page& MailReportInfoPanel::showPage(const std::string& style) {
  for (const auto& other : body_.children()) other->setVisible(false);
  Node* found = body_.child(style);
  if (!found) {
    found = &body_.addChild(Layout::make(style));
    found->setName(style);
    found->setAnchor(0, 0);
    found->setSize(body_.size());
  }
  found->setVisible(true);
  return found->getOrAttach<Page>();
}

void MailReportInfoPanel::setSubject(const MailDetailInfo& report, const std::optional<ChatChannel>& sharedIn) {
  sharedIn_ = sharedIn;
  attackTile_.reset();
  setMail(report, sharedIn.has_value());

  ReportView view{mail(), sharedIn};
  bool hasFought = infos().mailType != MailReportInfos::SPY && infos().InfoPanel.result != ReportHead::NO_FIGHT;
  if (hasFought && infos().townBattleReport) {
    showPage<TownReportPage>("townReport").show(view);
  } else if (hasFought) {
    showPage<FightReportPage>("mailFight").show(view);
  } else {
    showPage<ScoutReportPage>("mailScout").show(view);
  }

  showButtons();
}

// A report that was shown in a chat doesn't say whether its fight can be replayed. It always can, since only reports on
// fights can be shared.
void MailReportInfoPanel::showButtons() {
  const ReportHead& head = infos().InfoPanel;
  bool isSpy = infos().mailType == MailReportInfos::SPY;
  bool isTown = infos().isPerson == MailReportInfos::TOWN;
  bool isPlaceKnown = ReportView{mail(), sharedIn_}.place().has_value();
  bool isOwn = !sharedIn_;
  bool isOfPlayer = infos().isPerson == MailReportInfos::PLAYER && !head.aim.empty();

  find("down/deleteBtn")->setVisible(isOwn);
  find("down/findBtn")->setVisible(isPlaceKnown);
  find("down/writeBtn")->setVisible(isOwn && !isSpy && isOfPlayer);
  find("down/againBtn")->setVisible(!isSpy && !isTown && (!isOwn || infos().haveBattle != 0));
  find("down/attackBtn")->setVisible(isSpy && isPlaceKnown);
  find("shareBtn")->setVisible(isOwn && !isSpy && !isTown && head.result != ReportHead::NO_FIGHT);

  placeButtons();
}

void MailReportInfoPanel::watchAgain() { proxy<BattleProxy>().watchStored(infos().battleId); }

void MailReportInfoPanel::showPlace() {
  if (auto place = ReportView{mail(), sharedIn_}.place()) ModuleJumpManager::showTile(*place);
}

void MailReportInfoPanel::onWrite() {
  if (MailProxy::mayWriteOrSay())
    GameUi::current().openModule(Modules::MailModule, {.writeTo = {{infos().InfoPanel.aim}}});
}

void MailReportInfoPanel::onShare() {
  UISharePanel::show(find("shareBtn"), {.type = ChatShareType::REPORT_TYPE, .id = mail().id});
}

// A spy may have been there long ago, so the map is asked first who is there now.
void MailReportInfoPanel::onAttack() {
  if (!MapAttack::mayLeaveCityOrSay()) return;
  attackTile_ = {infos().InfoPanel.posX, infos().InfoPanel.posY};
  proxy<WorldProxy>().requestTiles(*attackTile_);
}

void MailReportInfoPanel::onTiles(WorldTile tile) {
  if (attackTile_ != tile || GameUi::current().hasPlayerMovedOn()) return;
  attackTile_.reset();
  attack(proxy<WorldProxy>().tile(tile));
}

void MailReportInfoPanel::attack(const WorldTileInfo& place) {
  const ReportHead& head = infos().InfoPanel;
  const bool isCity = infos().isPerson == MailReportInfos::PLAYER && !infos().isOfPlayersPoint();
  if (isCity && (!place.buildingInfo || place.buildingInfo->name != head.aim)) return say(Words::cityMoved);
  // The player is told at once what the server would answer to the march.
  constexpr int isProtected = -5;
  if (isCity && place.buildingInfo->protect > 0)
    return NetChannel::errorCodeHandler(MarchProxy::ATTACK_OR_GATHER, isProtected);
  if (!MapAttack::isUnprotectedOrSay(place)) return;

  TeamOpen target = MapAttack::targetAt(place);
  target.owner = {};  // the map forgets who lives far from what it shows, so the city is known by its name
  if (isCity) return MapAttack::attackCity(target, handler(&module(), &BasicModule::hideSelf));

  // The map tells which legion gathers at a resource point, but not which player. While the legion is the one of the
  // report, its player is named.
  if (infos().isOfPlayersPoint() && place.isPlayerRes && place.legionName == head.legionName)
    target.otherCityStr = head.aim;
  if (MapAttack::isInReachOrSay(place.resInfo.level) && MapAttack::hasEnergyOrSay())
    MapAttack::chooseTeam(target, handler(&module(), &BasicModule::hideSelf));
}
