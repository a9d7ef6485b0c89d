#include "modules/gear/parts_strengthen/parts_strengthen_module.h"

#include "component/widget/ui_tab_control.h"
#include "game/effect_queue_manager.h"
#include "game/modules/gear.h"
#include "game/proxy/player/role_proxy.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/gear/parts_strengthen/parts_evolve_panel.h"
#include "modules/gear/parts_strengthen/parts_intensify_panel.h"
#include "modules/gear/parts_strengthen/parts_remould_panel.h"

class PartsStrengthenPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "PartsStrengthenPanel";
  explicit PartsStrengthenPanel(const PanelPlace& place) : BasicPanel(place) {
    setTitleImg("parts");
    tabs_.add<PartsIntensifyPanel>(TextWords::get(8301));  // 强化
    tabs_.add<PartsRemouldPanel>(TextWords::get(8302));    // 改造
    tabs_.add<PartsEvolvePanel>(TextWords::get(8303));     // 进化
    tabs_.condition = handler(this, &PartsStrengthenPanel::onTabItemClicked);
  }
  PartsPanel* currentTab() const { return static_cast<PartsPanel*>(module().getPanel(tabs_.getCurPanelName())); }

 private:
  bool onTabItemClicked(std::string_view panelName) {
    const OrdnanceInfo* part = module<PartsStrengthenModule>().part();
    if (panelName != PartsEvolvePanel::NAME || !part || PartsProxy::canEvolve(*part)) return true;
    say(Words::evolvesFrom4);
    return false;
  }
  // The player has seen here what he has gained, so the effects that still wait to show it are dropped.
  void onClosePanelHandler() override {
    EffectQueueManager::removeWaiting(EffectQueueType::GET_REWARD);
    BasicPanel::onClosePanelHandler();
  }
  UITabControl tabs_{*this};
};

PartsStrengthenModule::PartsStrengthenModule() {
  addPanels<PartsStrengthenPanel>();
  listen(AppEvent::PARTS_EVOLVED, &PartsStrengthenModule::onEvolved);
  listen(AppEvent::PARTS_UPDATE_INFO, &PartsStrengthenModule::onPartsUpdate);
  listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &PartsStrengthenModule::draw);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &PartsStrengthenModule::draw);
}

bool PartsStrengthenModule::mayOpenOrSay(const ExtraMsg& extraMsg) {
  const PartsStrengthenOpen* open = extraMsg.get(Modules::PartsStrengthenModule);
  if (open && open->id != 0) {
    partId_ = open->id;
    if (!part()) say(Words::changedMeanwhile);  // resolved meanwhile
    return part();
  }
  // A jump names no part. The one shown last is kept; if there is none, the best in the warehouse is shown.
  const auto inWarehouse = proxy<PartsProxy>().getOrdnanceUnEquipInfos();
  if (!part() && !inWarehouse.empty()) partId_ = inWarehouse.front().id;
  if (!part()) say(8307);  // 还没有可以强化的军械
  return part();
}

void PartsStrengthenModule::onPartsUpdate() {
  if (part()) {
    draw();
  } else {
    hideSelf();  // the part was resolved elsewhere
  }
}

void PartsStrengthenModule::draw() {
  PartsPanel* tab = getPanel<PartsStrengthenPanel>().currentTab();
  if (tab && part()) tab->draw();
}
