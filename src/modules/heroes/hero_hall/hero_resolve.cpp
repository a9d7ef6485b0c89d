#include "modules/heroes/hero_hall/hero_resolve.h"

#include "component/widget/component_utils.h"
#include "framework/table_utils.h"
#include "game/text_words.h"

static constexpr size_t perLine = 2;

HeroResolve::HeroResolve(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(290025));
  setText("infoTxt", TextWords::get(290071));
  setText("sureBtn", TextWords::get(290070));
  onTap(find("sureBtn"), &HeroResolve::onSure);
  onTap(find("cancelBtn"), &HeroResolve::onCancel);
}

void HeroResolve::onShow(const HeroResolvePreview& preview) {
  heroDbId_ = preview.heroDbId;
  rows(find("list"), TableUtils::splitData(preview.gives, perLine), &HeroResolve::drawLine);
}
void HeroResolve::drawLine(Line& line, const std::vector<RewardItem>& gives, int) {
  for (size_t i = 0; i < perLine; ++i) {
    Node& cell = line.root.find("cell" + std::to_string(i + 1));
    cell.setVisible(i < gives.size());
    if (i < gives.size()) ComponentUtils::renderGood(cell, gives[i]);
  }
}
void HeroResolve::onSure() { proxy<HeroProxy>().resolveHero(heroDbId_); }
