#include "modules/gear/consigliere/consigliere_module.h"

#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/gear/consigliere/advance_panel.h"
#include "modules/gear/consigliere/advanced_panel.h"
#include "modules/gear/consigliere/choose_panel.h"
#include "modules/gear/consigliere/consigliere_foreign_panel.h"
#include "modules/gear/consigliere/consigliere_list_panel.h"
#include "modules/gear/consigliere/consigliere_recruits_panel.h"
#include "modules/gear/consigliere/consigliere_resolve_panel.h"
#include "modules/gear/consigliere/consigliere_reward_panel.h"

namespace {
void sayIfGranted(int rs, int text) {
  if (rs == 0) say(text);
}
}  // namespace

ConsigliereModule::ConsigliereModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<ConsiglierePanel, AdvancedPanel, ConsigliereResolvePanel, ConsigliereTipsPanel, AdvancePanel, ChoosePanel,
            ConsigliereRewardPanel>();
  listen(AppEvent::PROXY_CONSIGRECRUIT, &ConsigliereModule::onRecruited);
  listen(AppEvent::PROXY_ONEKEY, &ConsigliereModule::onAllMerged);
  listen(AppEvent::PROXY_UPGRADE, &ConsigliereModule::onUpgraded);
  listen(AppEvent::PROXY_RESOLVE, &ConsigliereModule::onResolved);
  listen(AppEvent::PROXY_CONSIGRE_FOREIGN, &ConsigliereModule::onAppointed);
  listen(AppEvent::PROXY_CONSIGRE_FOREIGN_RELIEV, &ConsigliereModule::onRelieved);
}

// A panel that is no tab opens over the usual one, not over the tab that the player left last.
void ConsigliereModule::onOpenModule(const ExtraMsg& extraMsg) {
  constexpr std::string_view usualTab = "";
  auto& main = getPanel<ConsiglierePanel>();
  main.chooseUsualTab();
  const bool opensOverTabs = !extraMsg.panelName.empty() && !main.isTab(extraMsg.panelName);
  if (opensOverTabs) main.selectTab(usualTab);
}

void ConsigliereModule::onHideModule() {
  // The recruits' panel can't do this as it is hidden: the effect that calls new advisers goes on when the player looks
  // at another tab.
  for (BasicPanel* panel : builtPanels())
    if (auto* recruits = dynamic_cast<ConsigliereRecruitsPanel*>(panel)) recruits->breakOffReveal();
}

// ---- recruiting

std::optional<Offer> ConsigliereModule::recruitAdvisersOffer(const Draw& draw) const {
  const auto& advisers = proxy<ConsigliereProxy>();
  const int64_t price = advisers.getPrice(draw.kind, draw.num).charged;
  const int64_t gold = draw.kind == Recruit::GOLD ? price : 0;
  const int64_t silver = price - gold;

  return Offer{.key = {int(draw.kind), draw.num},
               // Both rise with each draw. The silver may also rise by itself, as when an activity ends: then a press
               // that was meant for the old price doesn't pay the new one.
               .level = advisers.getRecruited() + silver,
               .gold = gold,
               .isOnlyAboutGold = true,
               .costs = {{GamePowerConfig::Resource, PlayerPowerDefine::POWER_tael, silver}},
               .content = TextWords::get(270077, gold),  // 是否花费{}元宝招募军师？
               .onYes = handler([draw] { proxy<ConsigliereProxy>().recruit(draw.kind, draw.num); })};
}

WinningsShown ConsigliereModule::onRecruited(const RecruitAnswer& answer) {
  if (answer.rs != 0) return WinningsShown::NO;
  const bool isShown = callIfShown(&ConsigliereRewardPanel::setSubject, answer) ||
                       callIfShown(&ConsigliereRecruitsPanel::onRecruitingResp, answer);
  if (!isShown) show<ConsigliereRewardPanel>(answer);
  return WinningsShown::YES;
}

// ---- the other answers; the player has been told of refusals already

WinningsShown ConsigliereModule::onAllMerged(const OneKeyAnswer& answer) {
  // While the panel is open, the player may be choosing advisers in it.
  if (answer.rs != 0 || isShown<ChoosePanel>()) return WinningsShown::NO;
  std::vector<AdviserInfo> gained;
  for (int typeId : answer.newids) gained.push_back({.typeId = typeId});
  // 获得军师
  show<ChoosePanel>(AdviserChoice{.title = TextWords::get(270073), .candidates = gained, .isResult = true});
  return WinningsShown::YES;
}

void ConsigliereModule::onUpgraded(const ResultAnswer& answer) { sayIfGranted(answer.rs, 270041); }   // 升星成功
void ConsigliereModule::onResolved(const ResolveAnswer& answer) { sayIfGranted(answer.rs, 270026); }  // 遣散成功
void ConsigliereModule::onAppointed(const ResultAnswer& answer) { sayIfGranted(answer.rs, 270062); }  // 任命成功
void ConsigliereModule::onRelieved(const ResultAnswer& answer) { sayIfGranted(answer.rs, 270063); }   // 卸任成功

// ---- the frame with the tabs

ConsiglierePanel::ConsiglierePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("consigliere");
  frame().setBgType(ModulePanelBgType::ROOM);
  frame().setHtmlStr("html/help_general.html");
  tabs_.add<ConsigliereForeignPanel>(TextWords::get(270055));  // 内政
  tabs_.add<ConsigliereListPanel>(TextWords::get(270056));     // 军师
  tabs_.add<ConsigliereRecruitsPanel>(TextWords::get(Words::recruit));
  tabs_.strip().onSelected = handler(this, &ConsiglierePanel::onTab);
  listen(AppEvent::PROXY_UPDATE_BUY_VIEW, &ConsiglierePanel::updateRecruitsPoint);  // a recruit may be free now
  listen(AppEvent::PROXY_CONSIGRECRUIT, &ConsiglierePanel::updateRecruitsPoint);
}

void ConsiglierePanel::chooseUsualTab() {
  if (proxy<ConsigliereProxy>().getAdvisers().empty()) {
    tabs_.setDefault<ConsigliereRecruitsPanel>();
  } else {
    tabs_.setDefault<ConsigliereForeignPanel>();
  }
}

void ConsiglierePanel::updateRecruitsPoint() {
  tabs_.setBadge<ConsigliereRecruitsPanel>(proxy<ConsigliereProxy>().getFreeRecruits());
}

// Only the tab with the posts lets the room behind it be seen.
void ConsiglierePanel::onTab() { find("veil")->setVisible(tabs_.getCurPanelName() != ConsigliereForeignPanel::NAME); }
