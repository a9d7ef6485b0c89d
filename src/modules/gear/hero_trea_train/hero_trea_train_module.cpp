#include "modules/gear/hero_trea_train/hero_trea_train_module.h"

#include "component/widget/ui_tab_control.h"
#include "game/modules/gear.h"
#include "game/say.h"
#include "game/text_words.h"
#include "game/words.h"
#include "modules/gear/hero_trea_train/hero_trea_advance_panel.h"
#include "modules/gear/hero_trea_train/hero_trea_purify_panel.h"
#include "modules/gear/hero_trea_train/ui_treasure_select.h"

class HeroTreaTrainPanel final : public BasicPanel {
 public:
  static constexpr auto NAME = "HeroTreaTrainPanel";
  explicit HeroTreaTrainPanel(const PanelPlace& place) : BasicPanel(place) {
    setTitleImg("baojupeiyang");
    tabs_.add<HeroTreaAdvancePanel>(TextWords::get(3800));  // 进阶
    tabs_.add<HeroTreaPurifyPanel>(TextWords::get(3801));   // 洗练
    tabs_.condition = handler(this, &HeroTreaTrainPanel::mayOpenTabOrSay);
  }

 private:
  bool mayOpenTabOrSay(std::string_view panelName) {
    constexpr int lowestQuality = 3;  // that can be purified
    const TreasureInfo* treasure = module<HeroTreaTrainModule>().getTreasure();
    if (panelName != HeroTreaPurifyPanel::NAME || !treasure) return true;
    const int quality = HeroTreasureProxy::getDataFromTreasureBaseConfig(treasure->typeid_).num("color");
    if (quality >= lowestQuality) return true;

    say(3815);  // 蓝色及以上品质的宝具才能洗练
    return false;
  }
  UITabControl tabs_{*this};
};

HeroTreaTrainModule::HeroTreaTrainModule() {
  showActionType = ModuleShowType::Animation;
  addPanels<HeroTreaTrainPanel, UITreasureSelect>();
  listen(AppEvent::PROXY_TREASURE_UPDATE_INFO, &HeroTreaTrainModule::treasureInfoChange);
  listen(AppEvent::PROXY_TREASURE_POSTINFOS_UPDATE, &HeroTreaTrainModule::updateTabs);
}

const TreasureInfo* HeroTreaTrainModule::getTreasure() const {
  const TreasureInfo* treasure = proxy<HeroTreasureProxy>().getTreasureInfoByDbId(treasureId_);
  return treasure && treasure->postId != 0 ? treasure : nullptr;
}

bool HeroTreaTrainModule::mayOpenOrSay(const ExtraMsg& extraMsg) {
  const HeroTreaTrainOpen* open = extraMsg.get(Modules::HeroTreaTrainModule);
  if (open && open->id != 0) {
    treasureId_ = open->id;
    if (!getTreasure()) say(Words::changedMeanwhile);  // taken off or resolved meanwhile
    return getTreasure();
  }

  // A jump names no treasure. If the one shown last isn't worn any more, the first of all takes its place: worn ones
  // stand first.
  const auto all = proxy<HeroTreasureProxy>().getAllTreasureInfosList();
  if (!getTreasure() && !all.empty()) treasureId_ = all[0].id;
  if (!getTreasure()) say(3826);  // 还没有佩戴宝具
  return getTreasure();
}

void HeroTreaTrainModule::treasureInfoChange() {
  if (!getTreasure()) return hideSelf();  // resolved or taken off elsewhere
  updateTabs();
}

void HeroTreaTrainModule::updateTabs() {
  callIfShown(&HeroTreaAdvancePanel::updateView);
  callIfShown(&HeroTreaPurifyPanel::updateView);
}
