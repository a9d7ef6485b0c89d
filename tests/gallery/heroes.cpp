// Heroes: their cards, the list of them, and the popups that tell about one thing.
#include "component/screen/screen_of.h"
#include "component/widget/heroes/ui_hero_card.h"
#include "component/widget/heroes/ui_hero_panel.h"
#include "gallery/gallery_module.h"

namespace {

class GalleryHeroPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "GalleryHeroPanel";
  explicit GalleryHeroPanel(const PanelPlace& place) : BasicPanel(place) {
    setTitle("武将");
    const HeroCardData cards[] = {{.heroId = 5, .starNum = 1},
                                  {.heroId = 13, .starNum = 3, .fightting = 128765.4},
                                  {.heroId = 10, .isDisableCCB = true}};
    for (int i = 0; i < 3; ++i) {
      UIHeroCard& card = UIHeroCard::on(find("card" + std::to_string(i + 1)));
      card.updateData(cards[i]);
      card.setBtnCommentVisible(i == 1);
    }
    onGuardedTap(find("modeBtn"), &GalleryHeroPanel::showForBattle);
  }

 private:
  void onShowHandler() override { heroes_.updateView(); }
  void showForBattle() { heroes_.updateView(UIHeroPanel::Mode::Battle, 4); }

  UIHeroPanel heroes_{*this, find("heroes"), true};
};

using GalleryHeroModule = ScreenOf<ModuleShowType::NONE, GalleryHeroPanel>;

}  // namespace

void addHeroGallery(ModuleRegistry& modules) { modules.add<GalleryHeroModule>(Modules::GalleryHeroModule); }
