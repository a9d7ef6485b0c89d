// What no button of the game leads to yet: previews, lists and rolls that are there for screens to come.
#include "component/screen/screen_of.h"
#include "component/widget/army/ui_show_fight_buff.h"
#include "component/widget/gear/ui_skill_icon.h"
#include "component/widget/player/ui_fight_num_group.h"
#include "component/widget/player/ui_guide_reward.h"
#include "component/widget/ui_action_queue.h"
#include "component/widget/ui_linear_layout.h"
#include "gallery/gallery_module.h"
#include "game/game_ui.h"
#include "game/modules/army.h"
#include "game/proxy/army/march_proxy.h"
#include "modules/heroes/hero_get/hero_preview_panel.h"
#include "modules/war/battle/battle_enter_panel.h"
#include "platform/scene/action.h"

namespace {

class GalleryPreviewPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GalleryPreviewPanel";
  explicit GalleryPreviewPanel(const PanelPlace& place) : BasicPanel(place) {
    setTitle("预览");
    onGuardedTap(find("giftBtn"), &GalleryPreviewPanel::openGift);
    onGuardedTap(find("flyBtn"), &GalleryPreviewPanel::flyReward);
    onGuardedTap(find("rollBtn"), &GalleryPreviewPanel::rollNumbers);
    onGuardedTap(find("buffBtn"), &GalleryPreviewPanel::showBuffs);
    onGuardedTap(find("lineupBtn"), &GalleryPreviewPanel::showLineup);
    onGuardedTap(find("heroBtn"), &GalleryPreviewPanel::askForHeroPreview);
    onGuardedTap(find("squireBtn"), &GalleryPreviewPanel::openSquirePage);
    onGuardedTap(find("turnBtn"), &GalleryPreviewPanel::jumpInTurn);

    UISkillIcon::on(find("skill")).updateData(1101);
    for (Thing& thing : things_) {
      row_.insertWidget(thing.root);
      onGuardedTap(thing.root, &GalleryPreviewPanel::hideThing, &thing.root);
    }
    row_.reset();

    listen(AppEvent::PROXY_HERO_SHOW_RESOLVE, &GalleryPreviewPanel::showHeroPreview);
  }

 private:
  struct Thing {
    Node& root;
  };

  void openGift() { UIGuideReward::open(); }
  void flyReward() { GameUi::current().playAnimation({.type = GainAnimation::GuideRewardEffect}); }
  void rollNumbers() {
    constexpr std::pair<int, int> numbers[] = {{1234, 1240}, {99, 100}, {100, 99}, {98765, 123456}};
    Node& rolls = find("rolls");
    rolls.removeChildren();
    float y = rolls.height();
    for (auto [from, to] : numbers) {
      y -= 40;
      rolls.add<UIFightNumGroup>(from, to).setPosition(0, y);
    }
  }
  void showBuffs() {
    module().show<UIShowFightBuff>(
        FightBuffs{{{"步兵攻击 +10%", 1}, {"骑兵防御 +5%", 2}, {"全军先手 +120", 3}, {"弓兵伤害 +8%", 4}}, {1, 3}});
  }
  void showLineup() {
    const struct {
      int slot;    // of the left side 11 to 16, and 19 for its adviser; of the right side 21 to 26
      int heroId;  // 0: no hero stands there
    } fighters[] = {{11, 5}, {12, 13}, {14, 10}, {19, 0}, {21, 24}, {22, 0}, {25, 7}, {26, 8}};
    BattleRecord battle;
    for (const auto& [slot, heroId] : fighters) {
      BattlePuppet::Attr& fighter = battle.puppets.emplace_back().attr;
      fighter.index = slot;
      fighter.modelList = 1001;
      fighter.heroId = heroId;
    }
    auto onSeen = handler(this, [] { GameUi::current().showSysMessage("开战"); });
    module().show<BattleEnterPanel>(BattleLineup{battle, onSeen});
  }
  void askForHeroPreview() {
    constexpr int64_t firstHero = 101;
    proxy<HeroProxy>().previewResolve(firstHero);
  }
  void showHeroPreview(const HeroResolvePreview& preview) { module().show<HeroPreviewPanel>(preview); }
  void openSquirePage() { GameUi::current().openModule(Modules::TeamModule, {}, "TeamSquirePanel"); }
  void hideThing(Node* thing) { row_.setWidgetVisible(*thing, false); }
  void jumpInTurn() {
    for (Thing& thing : things_) queue_.push(handler(this, &GalleryPreviewPanel::jump, &thing.root));
  }
  void jump(Node* thing) {
    thing->run(act::sequence(act::moveBy(0.1f, {0, 30}), act::moveBy(0.1f, {0, -30}),
                             act::call(handler(&queue_, &UIActionQueue::actionComplete))));
  }

  std::vector<Thing> things_ = findNumbered<Thing>("thing", 4);
  UILinearLayout row_;
  UIActionQueue queue_;
};

using GalleryPreviewModule = ScreenOf<ModuleShowType::NONE, GalleryPreviewPanel>;

}  // namespace

void addPreviewGallery(ModuleRegistry& modules) { modules.add<GalleryPreviewModule>(Modules::GalleryPreviewModule); }
