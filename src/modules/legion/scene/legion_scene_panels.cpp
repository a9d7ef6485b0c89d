#include "modules/legion/scene/legion_scene_panels.h"

#include "component/screen/effects.h"
#include "component/screen/game_layer.h"
#include "component/screen/node_utils.h"
#include "component/widget/badge.h"
#include "component/widget/social/chat_preview.h"
#include "component/widget/ui_tip.h"
#include "framework/string_utils.h"
#include "game/effect_queue_manager.h"
#include "game/modules/legion.h"
#include "game/modules/social.h"
#include "game/proxy/legion/legion_donation_proxy.h"
#include "game/proxy/legion/legion_help_proxy.h"
#include "game/proxy/legion/legion_task_proxy.h"
#include "game/proxy/legion/legion_welfare_proxy.h"
#include "game/proxy/war/dungeon_x_proxy.h"
#include "game/say.h"
#include "game/words.h"

namespace {

// A building of the camp, and the screen to which it leads.
struct House {
  const char* name;
  std::string_view module;
};
constexpr House kHouses[] = {{"scieneBtn", Modules::LegionScienceTechModule.name},
                             {"welfareBtn", Modules::LegionWelfareModule.name},
                             {"infoBtn", Modules::LegionAdviceModule.name},
                             {"shopBtn", Modules::LegionShopModule.name},
                             {"battleBtn", Modules::LegionCombatCenterModule.name},
                             {"helpBtn", Modules::LegionHelpModule.name},
                             {"setBtn", Modules::LegionModule.name},
                             {"taskBtn", Modules::LegionTaskModule.name}};

std::string pathOf(const char* house) { return std::string("camp/") + house; }

void playWelcome(const EffectTurn& turn) {
  constexpr float belowMessages = 60;
  Node& layer = GameLayer::current().getScaledLayer(ModuleLayer::UI_POP_LAYER);
  auto endTurn = handler([turn] { turn.end(); });
  Effects::play("legion-welcome", layer, {.once = true, .onComplete = endTurn})
      .setPosition(layer.width() / 2, layer.height() / 2 - belowMessages);
}

}  // namespace

LegionSceneHallPanel::LegionSceneHallPanel(const PanelPlace& place) : BasicPanel(place) {
  for (int i = 0; i < int(std::size(kHouses)); ++i) {
    Node& house = find(pathOf(kHouses[i].name));
    onTap(house, &LegionSceneHallPanel::onHouse, i, {.tint = true});
    exposeToGuide(kHouses[i].name, house);
  }

  ChatPreview::on(find("chat/chatTxt"));
  onTap(find("chat"), &LegionSceneHallPanel::onChat);
  onTap(find("notice"), &LegionSceneHallPanel::onNotice);

  listen(AppEvent::PROXY_LEGION_INFO_INIT, &LegionSceneHallPanel::showLegion);  // all legions, with this one's power
  listen(AppEvent::PROXY_LEGION_INFO_UPDATE, &LegionSceneHallPanel::showLegion);
  listen(AppEvent::PROXY_LEGION_MEMBER_UPDATE, &LegionSceneHallPanel::showLegion);
  listen(AppEvent::PROXY_LEGION_HALL_UPDATE, &LegionSceneHallPanel::showHall);
  listen(AppEvent::PROXY_LEGION_MATE_GAVE, &LegionSceneHallPanel::askServer);
  listen(AppEvent::PROXY_LEGION_HELP_POINT_UPDATE, &LegionSceneHallPanel::showBadges);
  listen(AppEvent::PROXY_LEGION_UPDATE_WELFARE_TIP, &LegionSceneHallPanel::showBadges);
  listen(AppEvent::PROXY_DUNGEONX_TIP_UPDATE, &LegionSceneHallPanel::showBadges);
}

void LegionSceneHallPanel::onShowHandler() {
  showLegion();
  showHall();
  askServer();
  const bool isNewMember = proxy<LegionProxy>().takeWelcome();
  if (isNewMember) EffectQueueManager::addEffect(EffectQueueType::WELCOME, handler(playWelcome));
}

void LegionSceneHallPanel::showLegion() {
  const auto& legions = proxy<LegionProxy>();
  bool isKnown = legions.getMineInfo().has_value();
  const LegionMineInfo mine = legions.getMineInfo().value_or(LegionMineInfo());

  int deputies = 0, deputiesOnline = 0;
  for (const LegionMemberInfo& member : legions.getMemberInfoList()) {
    if (member.job == LegionProxy::DEPUTY) {
      ++deputies;
      if (member.isHere()) ++deputiesOnline;
    }
  }

  setText("legion/nameTxt", isKnown ? mine.name : proxy<RoleProxy>().getLegionName());
  setText("legion/levelTxt", isKnown ? TextWords::get(Words::level, mine.level) : "");
  setText("legion/rankTxt", mine.rank > 0 ? TextWords::get(Words::rank, mine.rank) : "");
  setText("legion/leaderTxt", mine.leaderName);
  setText("legion/memberTxt", isKnown ? fmt::format("{}/{}", mine.curNum, mine.maxNum) : "");
  setText("legion/deputyTxt", isKnown ? fmt::format("{}/{}", deputiesOnline, deputies) : "");
  const LegionShortInfo* own = legions.getOwnLegion();
  setText("legion/powerTxt", own ? StringUtils::formatNumberByK(double(own->capacity)) : "");

  constexpr double noticeLength = 26;  // a tap shows the whole notice
  std::string notice = mine.affiche.empty() ? TextWords::get(Words::noLegionNotice) : mine.affiche;
  std::string shortNotice = StringUtils::formatShortContent(notice, noticeLength);
  if (shortNotice != notice) shortNotice += "…";
  setText("notice/noticeTxt", isKnown ? shortNotice : "");

  find("camp/setBtn")->setVisible(legions.isAllowed("settingShow"));
  showBadges();
}

void LegionSceneHallPanel::onNotice() {
  const auto& mine = proxy<LegionProxy>().getMineInfo();
  if (mine && !mine->affiche.empty()) UITip::show({{{mine->affiche}}}, TextWords::get(Words::legionNotice));
}

void LegionSceneHallPanel::showHall() {
  const auto& knownHall = proxy<LegionDonationProxy>().getArmyInfo();
  const LegionArmyInfo hall = knownHall.value_or(LegionArmyInfo());
  showLegionActivity(find("legion/activity"), hall.oomph);

  ProgressBar& bar = find("legion/build/bar");
  find("legion/build")->setVisible(knownHall.has_value());
  bar.setProgress(hall.allBuild, hall.buildNeed);
  const bool isTop = hall.buildNeed <= 0;
  setText("legion/build/num",
          isTop ? std::to_string(hall.allBuild) : fmt::format("{}/{}", hall.allBuild, hall.buildNeed));
}

void LegionSceneHallPanel::showBadges() {
  auto showBadge = [this](const char* house, int count) { Badge{find(pathOf(house) + "/dot")}.show(count); };
  const int helpCalls = proxy<LegionHelpProxy>().isCanHelp();
  showBadge("helpBtn", helpCalls);
  showBadge("welfareBtn", proxy<LegionWelfareProxy>().countGifts());
  showBadge("battleBtn", proxy<DungeonXProxy>().canGetAllCurBoxCount());
}

void LegionSceneHallPanel::onHouse(int index) {
  if (kHouses[index].module == Modules::LegionTaskModule.name) {
    const auto& mine = proxy<LegionProxy>().getMineInfo();
    int openLevel = LegionTaskProxy::getOpenLevel();
    if (!mine) return say(Words::underWay);                      // the legion's level isn't known yet
    if (mine->level < openLevel) return say(560202, openLevel);  // 同盟达到{}级后开放同盟任务
  }
  GameUi::current().openModule({.moduleName = std::string(kHouses[index].module)});
}

void LegionSceneHallPanel::onChat() { GameUi::current().openModule(Modules::ChatModule); }

// ---- all legions

LegionSceneAllListPanel::LegionSceneAllListPanel(const PanelPlace& place) : BasicPanel(place) {
  constexpr int longestSearch = 18;  // characters, more than a legion's name can have
  nameBox_.setMaxLength(longestSearch);
  nameBox_.setPlaceholder(TextWords::get(Words::enterLegionName));
  nameBox_.onFilledOrEmptied(handler(this, &LegionSceneAllListPanel::updateResetButton));
  onTap(find("search/searchBtn"), &LegionSceneAllListPanel::onSearch);
  onTap(find("search/resetBtn"), &LegionSceneAllListPanel::clearSearch);

  listen(AppEvent::PROXY_LEGION_INFO_INIT, &LegionSceneAllListPanel::showAllLegions);
  listen(AppEvent::PROXY_LEGION_FOUND, &LegionSceneAllListPanel::onFound);
}

void LegionSceneAllListPanel::onShowHandler() {
  showAllLegions();
  proxy<LegionProxy>().askLegions();
}

// Doesn't replace what a search has found.
void LegionSceneAllListPanel::showAllLegions() {
  if (!showsSearch_) showLegions(proxy<LegionProxy>().getLegionApplyList());
}

void LegionSceneAllListPanel::onFound(const std::vector<LegionShortInfo>& legions) {
  if (nameBox_.text().empty()) return;  // the player has cleared the search meanwhile
  showsSearch_ = true;
  showLegions(legions);
}

void LegionSceneAllListPanel::clearSearch() {
  showsSearch_ = false;
  nameBox_.setText("");
  showAllLegions();
  list_.jumpToTop();
}

void LegionSceneAllListPanel::onSearch() { proxy<LegionProxy>().search(nameBox_.text()); }

// The player's own legion comes first.
void LegionSceneAllListPanel::showLegions(std::optional<std::vector<LegionShortInfo>> legions) {
  const Id ownId = proxy<RoleProxy>().getLegionId();
  auto place = [ownId](const LegionShortInfo& legion) {
    const bool isOther = legion.id != ownId;
    return std::pair(isOther, legion.rank);
  };
  if (legions) std::ranges::stable_sort(*legions, {}, place);
  fillRows(list_, legions, &LegionSceneAllListPanel::drawLegion);
  updateResetButton();
}

void LegionSceneAllListPanel::updateResetButton() {
  NodeUtils::setEnable(find("search/resetBtn"), nameBox_.isFilled() || showsSearch_);
}

void LegionSceneAllListPanel::drawLegion(Line& line, const LegionShortInfo& legion) {
  line.root.getOrAttach<LegionRow>().show(legion);
  line.own.setVisible(legion.id == proxy<RoleProxy>().getLegionId());
  showLegionActivity(line.activity, legion.oomph);
  onTap(line.root, &LegionSceneAllListPanel::onLegion, legion);
}

void LegionSceneAllListPanel::onLegion(const LegionShortInfo& legion) { module().show<UILegionInfo>(legion); }
