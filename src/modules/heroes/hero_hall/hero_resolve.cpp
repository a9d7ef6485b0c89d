#include "modules/heroes/hero_hall/hero_resolve.h"

#include "component/widget/ui_icon.h"
#include "framework/table_utils.h"
#include "game/text_words.h"

HeroResolve::HeroResolve(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(290025));
  setText("infoTxt", TextWords::get(290071));
  setText("sureBtn", TextWords::get(290070));
  onTap(find("sureBtn"), &HeroResolve::onSure);
  onTap(find("cancelBtn"), &HeroResolve::onCancel);
}

void HeroResolve::onShow(const HeroResolvePreview& preview) {
  heroDbId_ = preview.heroDbId;
  rows(find("list"), TableUtils::splitData(preview.gives, 2), &HeroResolve::drawLine);
}
void HeroResolve::drawLine(Line& line, const std::vector<RewardItem>& gives, int) {
  for (size_t i = 0; i < std::size(line.cells); ++i) {
    Cell& cell = line.cells[i];
    cell.root.setVisible(i < gives.size());
    if (i >= gives.size()) continue;
    UIIcon& icon = UIIcon::on(cell.icon);
    icon.updateData(gives[i], {.showNum = false});
    icon.writeName(cell.name);
    cell.num.setText("×" + std::to_string(gives[i].num));
  }
}
void HeroResolve::onSure() { proxy<HeroProxy>().resolveHero(heroDbId_); }
