#include "modules/gear/equip/equip_hero_change_panel.h"

#include <fmt/format.h>

#include "component/screen/texture_manager.h"
#include "component/widget/gear/equip_piece.h"
#include "game/modules/gear.h"
#include "game/proxy/player/role_proxy.h"
#include "game/words.h"
#include "modules/gear/equip/equip_add_panel.h"
#include "modules/gear/equip/equip_main_panel.h"

EquipHeroChangePanel::EquipHeroChangePanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("zhihuiwujiang");
  drag_.isOpen = handler(this, [](int position) { return EquipProxy::isOpen(position); });
  drag_.onTap = handler(this, &EquipHeroChangePanel::onCard);
  drag_.onSwap = handler(this, &EquipHeroChangePanel::onSwap);
  drag_.onHeld = handler(this, &EquipHeroChangePanel::onHeld);
  drag_.onTarget = handler(this, &EquipHeroChangePanel::onTarget);

  onTap(houseBtn_, &EquipHeroChangePanel::onHouse);
  onTap(galleryBtn_, &EquipHeroChangePanel::onGallery);

  listen(AppEvent::PROXY_UPDATE_All_EQUIPS, &EquipHeroChangePanel::refresh);
  listen(AppEvent::PROXY_UPDATE_ALL_HERO, &EquipHeroChangePanel::refresh);
  listen(AppEvent::PROXY_UPDATE_EQUIP_VIEW, &EquipHeroChangePanel::refresh);  // souls were reset
  listen(AppEvent::PROXY_UPDATE_IMG_VIEW, &EquipHeroChangePanel::refresh);    // a soul has risen
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &EquipHeroChangePanel::refresh);   // a new level may open posts
  // Generals whom the player has dragged onto each other go back to their posts.
  listen(AppEvent::PROXY_EQUIP_REFUSED, &EquipHeroChangePanel::refresh);
}

void EquipHeroChangePanel::refresh() {
  houseBadge_.show(int(proxy<EquipProxy>().getSoldiersByPos(EquipProxy::HOUSE).size()));
  for (int position = 1; position <= EquipProxy::POSITIONS; ++position)
    drawCard(drag_.slot(position).getOrAttach<Card>(), position);
}

void EquipHeroChangePanel::drawCard(Card& card, int position) {
  const auto& equips = proxy<EquipProxy>();
  bool isOpen = EquipProxy::isOpen(position);
  drawNumber(card, position);

  card.lock.setVisible(!isOpen);
  card.lockTxt.setText(TextWords::get(Words::opensAtLordLevel, EquipProxy::getOpenLevel(position)));
  card.general.setVisible(isOpen);

  const GeneralInfo* general = equips.getGeneralinfoByPos(position);
  TextureManager::updateImageView(card.figure, general ? "images/equip/wjsmall" : "images/equip/wjnone");
  showGeneral(general, card.name, card.level);

  const EquipProxy::Bonuses bonuses = equips.onGetSixAttrByPos(position);
  std::vector<std::pair<int, double>> strongest(bonuses.begin(), bonuses.end());
  std::ranges::stable_sort(strongest, std::greater(), &std::pair<int, double>::second);
  Text* lines[] = {&card.bonus1, &card.bonus2};
  for (size_t i = 0; i < std::size(lines); ++i) {
    const auto& [attribute, bonus] = strongest[i];
    lines[i]->setText(EquipPiece::attributeOf(attribute) + EquipPiece::plus(bonus));
  }
}

void EquipHeroChangePanel::onCard(int position) { module().showInstead<EquipMainPanelNewPanel>(*this, position); }

// Yields false if the server can't be asked now: then the cards go back. Otherwise they are drawn anew with what it
// delivers. Only their numbers change at once, because it delivers nothing if nobody commands either post.
bool EquipHeroChangePanel::onSwap(const DragSwap& swap) {
  const bool isSent = proxy<EquipProxy>().exchange(swap.to, swap.from);
  if (!isSent) return false;
  for (int position : {swap.from, swap.to}) drawNumber(drag_.slot(position).getOrAttach<Card>(), position);
  return true;
}

void EquipHeroChangePanel::onHeld(int position) {
  draggedPosition_ = position;
  onTarget(0);
}

// The card that is dragged and the one below it are marked. The first grows, the second shrinks.
void EquipHeroChangePanel::onTarget(int targetPosition) {
  constexpr float draggedScale = 1.06f, targetScale = 0.94f;
  for (int position = 1; position <= EquipProxy::POSITIONS; ++position) {
    const bool isDragged = position == draggedPosition_;
    const bool isTarget = position == targetPosition;
    Card& card = drag_.slot(position).getOrAttach<Card>();
    TextureManager::updateImageView(card.ground,
                                    isDragged || isTarget ? "images/equip/kapaiChooseBg" : "images/equip/kapaiBg");
    float scale = 1;
    if (isTarget) scale = targetScale;
    if (isDragged) scale = draggedScale;
    card.root.setScale(scale);
  }
}

void EquipHeroChangePanel::drawNumber(Card& card, int position) {
  TextureManager::updateImageView(card.number, fmt::format("images/equip/num{}", position));
}

void EquipHeroChangePanel::onHouse() { module().showInstead<EquipAddPanel>(*this); }
void EquipHeroChangePanel::onGallery() { GameUi::current().openModule(Modules::EquipImgModule); }
