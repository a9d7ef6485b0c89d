// What no button of the game leads to yet: previews, lists and rolls that are there for screens to come.
#include "component/screen/basic_module.h"
#include "component/widget/army/ui_show_fight_buff.h"
#include "component/widget/player/ui_fight_num_group.h"
#include "component/widget/player/ui_guide_reward.h"
#include "gallery/gallery_module.h"
#include "game/game_ui.h"
#include "game/modules/army.h"
#include "modules/heroes/hero_get/hero_preview_panel.h"
#include "modules/war/battle/battle_enter_panel.h"

namespace {

class GalleryPreviewPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GalleryPreviewPanel";
  explicit GalleryPreviewPanel(const PanelPlace& place) : BasicPanel(place) {
    setTitle("预览");
    onTap(find("giftBtn"), &GalleryPreviewPanel::onGift);
    onTap(find("flyBtn"), &GalleryPreviewPanel::onFly);
    onTap(find("rollBtn"), &GalleryPreviewPanel::onRoll);
    onTap(find("buffBtn"), &GalleryPreviewPanel::onBuffs);
    onTap(find("lineupBtn"), &GalleryPreviewPanel::onLineup);
    onTap(find("heroBtn"), &GalleryPreviewPanel::onHero);
    onTap(find("squireBtn"), &GalleryPreviewPanel::onSquire);
    listen(AppEvent::PROXY_HERO_SHOW_RESOLVE, &GalleryPreviewPanel::onHeroPreview);
  }

 private:
  void onGift() { UIGuideReward::open(); }
  void onFly() { GameUi::current().playAnimation({.type = GainAnimation::GuideRewardEffect}); }
  void onRoll() {
    constexpr std::pair<int, int> numbers[] = {{1234, 1240}, {99, 100}, {100, 99}, {98765, 123456}};
    Node& rolls = find("rolls");
    rolls.removeChildren();
    float y = rolls.height();
    for (auto [from, to] : numbers) rolls.add<UIFightNumGroup>(from, to).setPosition(0, y -= 40);
  }
  void onBuffs() {
    module().show<UIShowFightBuff>(
        FightBuffs{{{"步兵攻击 +10%", 1}, {"骑兵防御 +5%", 2}, {"全军先手 +120", 3}, {"弓兵伤害 +8%", 4}}, {1, 3}});
  }
  void onLineup() {
    BattleRecord battle;
    for (auto [index, hero] : {std::pair{11, 5}, {12, 13}, {14, 10}, {19, 0}, {21, 24}, {22, 0}, {25, 7}, {26, 8}})
      battle.puppets.push_back({{.index = index, .num = 100, .modelList = 1001, .heroId = hero}});
    auto say = handler(this, [] { GameUi::current().showSysMessage("开战"); });
    module().show<BattleEnterPanel>(BattleLineup{battle, say});
  }
  void onHero() {
    constexpr int64_t first = 101;
    proxy<HeroProxy>().previewResolve(first);
  }
  void onHeroPreview(const HeroResolvePreview& preview) { module().show<HeroPreviewPanel>(preview); }
  void onSquire() { GameUi::current().openModule(Modules::TeamModule, {}, "TeamSquirePanel"); }
};

class GalleryPreviewModule : public BasicModule {
 public:
  GalleryPreviewModule() { panels<GalleryPreviewPanel>(); }
};

}  // namespace

void addPreviewGallery(ModuleRegistry& modules) { modules.add<GalleryPreviewModule>(Modules::GalleryPreviewModule); }
