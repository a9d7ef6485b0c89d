#include "modules/war/battle/battle_module.h"

#include "component/screen/game_layer.h"
#include "framework/app_event.h"
#include "game/audio_manager.h"
#include "game/battle_type.h"
#include "game/modules/city.h"
#include "game/modules/war.h"
#include "game/modules/world.h"
#include "game/proxy/missed_gains.h"
#include "game/proxy/war/battle_proxy.h"
#include "modules/war/battle/battle.h"
#include "modules/war/battle/battle_boss_result_panel.h"
#include "modules/war/battle/battle_enter_panel.h"
#include "modules/war/battle/battle_result_panel.h"

BattleModule::BattleModule() {
  uiLayerName = ModuleLayer::UI_TOP_LAYER;
  showActionType = ModuleShowType::Animation;
  addPanels<BattlePanel, BattleResultPanel, BattleEnterPanel, BattleBossResultPanel>();
  needsPayload(Modules::BattleModule);
  MsgCenter::addEventListener(AppEvent::NET_FAIL_CONNECT, handler(this, &BattleModule::rememberHeldDuringFight));
  MsgCenter::addEventListener(AppEvent::PLAYER_LEAVES, handler(this, &BattleModule::rememberHeldDuringFight));
}

BattleModule::~BattleModule() = default;

void BattleModule::readGround(const ExtraMsg& extraMsg) {
  BattlePanel::loadGround(*extraMsg.get(Modules::BattleModule)->battleData);
}

void BattleModule::onOpenModule(const ExtraMsg& extraMsg) {
  setLocalZOrder(UI_Z_ORDER_TOP);
  report_ = extraMsg.get(Modules::BattleModule)->battleData;
  battle_.reset();  // an earlier battle has to clear the field first
  battle_ = std::make_unique<Battle>(getPanel<BattlePanel>(), report_, handler(this, &BattleModule::onBattleOver));
  battle_->start();
  GameLayer::current().hideAllLayerExcept(uiLayerName, ModuleLayer::TOP_LAYER);
}

void BattleModule::onBattleOver() {
  if (!report_->hasResult()) {
    hideSelf();
  } else if (report_->battle.type == BattleType::world_boss) {
    show<BattleBossResultPanel>(*report_);
  } else {
    show<BattleResultPanel>(*report_);
  }
}

// What a fight has won is given to the player when he has seen its end. If the link breaks before, or the phone ends
// the client, he gets it with the next login. What he owns now is remembered, so that he is shown then what came in
// addition.
void BattleModule::rememberHeldDuringFight() {
  if (battle_ && !isShown<BattleResultPanel>() && !isShown<BattleBossResultPanel>()) rememberHoldings();
}

void BattleModule::onHideModule() {
  if (!battle_) return;
  GameLayer::current().resetLayers();
  battle_.reset();

  const GameUi& ui = GameUi::current();
  if (ui.isModuleShow(Modules::DungeonModule)) {
    AudioManager::playDungeonMusic();
  } else if (ui.isModuleShow(Modules::MapModule) && !ui.isModuleShow(Modules::MainSceneModule)) {
    AudioManager::playWorldMusic();
  } else {
    AudioManager::playSceneMusic();
  }

  proxy<BattleProxy>().onBattleClosed(*report_);
}
