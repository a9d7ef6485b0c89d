#include "modules/heroes/hero_hall/hero_hall_module.h"

#include "component/widget/heroes/hero_facts.h"
#include "component/widget/heroes/ui_hero_info_panel.h"
#include "framework/config_data_manager.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "game/words.h"
#include "modules/heroes/hero_hall/formation_popups.h"
#include "modules/heroes/hero_hall/hero_hall_panel.h"
#include "modules/heroes/hero_hall/hero_hall_popups.h"
#include "modules/heroes/hero_hall/hero_resolve.h"

HeroHallModule::HeroHallModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<HeroHallPanel, HeroFormationLvUpPanel, HeroFormationCheckPanel, HeroResolve, HeroCompoundPanel,
            HeroHallSalePanel>();
  listen(AppEvent::PROXY_HERO_SHOW_RESOLVE, &HeroHallModule::onShowResolve);
}

// UIHeroInfoPanel, which the list of heroes opens, has asked for this. The player may have gone on to another hero
// before the answer.
void HeroHallModule::onShowResolve(const HeroResolvePreview& preview) {
  if (callIfShown(&UIHeroInfoPanel::heroDbId) == preview.heroDbId) show<HeroResolve>(preview);
}

bool HeroHallModule::hasEnoughPieces(int pieceId) {
  Row piece = ConfigDataManager::find(ConfigData::HeroPieceConfig, pieceId);
  return pieceId != HeroProxy::INSTEAD_HERO_PEICE_ID && piece &&
         proxy<HeroProxy>().getHeroPieceNumByID(pieceId) >= piece.num("num");
}

Offer HeroHallModule::recruitOffer(int pieceId) {
  Row piece = ConfigDataManager::find(ConfigData::HeroPieceConfig, pieceId);
  const int heroId = piece.num("compound");

  int whyNot = 0;
  if (proxy<HeroProxy>().getHeroNumById(heroId) > 0) whyNot = 290077;  // 已拥有该武将，不能重复招募
  if (!hasEnoughPieces(pieceId)) whyNot = Words::changedMeanwhile;

  return {.key = {pieceId},
          .costs = {{GamePowerConfig::HeroFragment, pieceId, piece.num("num")}},
          .onYes = handler([pieceId] { proxy<HeroProxy>().compoundHero(pieceId); }),
          .whyNot = whyNot};
}

void HeroHallModule::obtain(int pieceId) {
  constexpr int firstAdventure = 1;  // the campaign opens there, wherever these pieces are won
  if (!proxy<RoleProxy>().isOpenOrSay(FunctionId::EXPEDITION)) return;
  const bool hasOpened = proxy<DungeonProxy>().onExterInstanceSender(firstAdventure);
  if (!hasOpened) return;

  hideSelf();
  const std::string sources = HeroFacts::piecesFrom(pieceId);
  if (!sources.empty()) GameUi::current().showSysMessage(sources);
}
