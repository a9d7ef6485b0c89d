#include "modules/gear/parts/parts_main_panel.h"

#include <fmt/core.h>

#include "component/screen/basic_module.h"
#include "component/screen/effects.h"
#include "component/screen/texture_manager.h"
#include "component/widget/badge.h"
#include "component/widget/gear/parts_lines.h"
#include "component/widget/gear/ui_watch_ordnance.h"
#include "component/widget/ui_icon.h"
#include "framework/nth.h"
#include "game/modules/gear.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "platform/scene/action.h"

PartsMainPanel::PartsMainPanel(const PanelPlace& place) : BasicPanel(place) {
  constexpr const char* figures[] = {"dao", "qi", "qiang", "gong"};
  constexpr const char* weapons[] = {"sabre", "spear", "spear", "bow"};
  setTitleImg("parts");
  frame().setHtmlStr("html/help_fit.html");
  pages_.setEndless(true);
  pages_.onTurned(handler(this, &PartsMainPanel::onTurned));

  auto arms = PartsProxy::getSoldierBaseInfo();
  for (int i = 0; i < pages_.count() && i < int(arms.size()); ++i) {
    const Row& arm = arms[size_t(i)];
    Page page{*pages_.page(i), tags_[size_t(i)].root, arm.num("tankType")};
    const std::string figure = fmt::format("bg/barrack/Parts_{}.png", nth(figures, arm.num("tankModel")));
    const std::string weapon = fmt::format("images/ui/thing_{}.png", nth(weapons, arm.num("tankModel")));
    TextureManager::updateImageView(page.root.find("figure"), figure);
    TextureManager::updateImageView(page.root.find("Button_part2/kind"), weapon);  // the place for the weapon

    for (int part = 1; part <= PartsProxy::PLACES; ++part) {
      Node& slot = page.root.find("Button_part" + std::to_string(part));
      page.slots.push_back(Slot{slot});
      onTap(slot, &PartsMainPanel::onPartClicked, Place{page.type, part});
    }

    Text& name = page.tag.find("txt");
    name.setText(arm.text("tankName"));
    pageList_.push_back(std::move(page));
  }

  onTap(find("leftBtn"), &PartsMainPanel::onPageMove, -1);
  onTap(find("rightBtn"), &PartsMainPanel::onPageMove, 1);
  onTap(warehouseBtn_, &PartsMainPanel::onPartsWarehouse);
  onTap(find("bottom/Button_explore"), &PartsMainPanel::onPartsExplore);
  exposeToGuide("warehouseBtn", warehouseBtn_);

  listen(AppEvent::PARTS_UPDATE_INFO, &PartsMainPanel::onInitAllPage);
  listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &PartsMainPanel::onInitAllPage);  // a new level may open places
  listen(AppEvent::PARTS_REFUSED, &PartsMainPanel::endFlight);
}

void PartsMainPanel::onInitAllPage() {
  for (Page& page : pageList_) drawPage(page);
  drawArmInView(pages_.current());

  Badge{warehouseBtn_.find("dot")}.show(int(proxy<PartsProxy>().getOrdnanceUnEquipInfos().size()));
}

void PartsMainPanel::drawPage(Page& page) {
  for (int part = 1; part <= PartsProxy::PLACES; ++part) updateSlot(page.slots[size_t(part - 1)], {page.type, part});
  Text& strength = page.root.find("plate/Label_intensifyNum");
  strength.setText(std::to_string(proxy<PartsProxy>().getStrength(page.type)));

  int fillableCount = 0;  // places for which a part lies in the warehouse
  for (int part = 1; part <= PartsProxy::PLACES; ++part)
    fillableCount += proxy<PartsProxy>().isFillable(page.type, part);
  Badge{page.tag.find("dot")}.show(fillableCount);
}

void PartsMainPanel::updateSlot(Slot& slot, const Place& place) {
  const auto& parts = proxy<PartsProxy>();
  bool isOpen = PartsProxy::isOpen(place.part);
  slot.lock.setVisible(!isOpen);
  slot.level.setVisible(!isOpen);
  slot.level.setText(fmt::format("Lv.{}", PartsProxy::getOpenLevel(place.part)));
  slot.canWear.setVisible(parts.isFillable(place.type, place.part));

  const OrdnanceInfo* worn = parts.getWorn(place.type, place.part);
  bool isFlying = worn && worn->id == flyingId_;
  if (isFlying && place.type != pageList_[size_t(pages_.current())].type) {  // the player wouldn't see the flight
    flyingId_ = 0;
    isFlying = false;
  }

  slot.icon.setVisible(worn && !isFlying);
  if (!worn) return;
  UIIcon::on(slot.icon).updateData({GamePowerConfig::Ordnance, worn->typeid_, 1}, lookOf(*worn));

  if (!isFlying || hasFlightBegun_) return;
  hasFlightBegun_ = true;
  fly(slot, *worn);
}

void PartsMainPanel::drawArmInView(int page) {
  constexpr float otherScale = 0.8f;
  for (int i = 0; i < int(tags_.size()); ++i) {
    tags_[size_t(i)].root.setScale(i == page ? 1 : otherScale);
    TextureManager::updateImageView(tags_[size_t(i)].root.as<Sprite>(),
                                    i == page ? "images/ui/tabSelected" : "images/ui/tab");
  }

  if (size_t(page) >= pageList_.size()) return;  // a damaged table has fewer kinds of soldiers
  for (const PartsBonus& sum : proxy<PartsProxy>().getSums(pageList_[size_t(page)].type)) {
    Text& value = sums_[size_t(sum.kind)].root.find("valueTxt");
    value.setText("+" + sum.text());
  }
}

void PartsMainPanel::onPartClicked(const Place& place) {
  const auto& parts = proxy<PartsProxy>();
  if (const OrdnanceInfo* worn = parts.getWorn(place.type, place.part))
    return module().show<UIWatchOrdnance>(OrdnanceOpen{*worn, OrdnanceOpen::WORN});

  const OrdnanceInfo* best = parts.getRecommendedParts(place.type, place.part);
  if (best) {
    module().show<UIWatchOrdnance>(
        OrdnanceOpen{*best, OrdnanceOpen::RECOMMENDED, handler(this, &PartsMainPanel::onEquip, *best)});
  }
}

// ---- wearing

bool PartsMainPanel::onEquip(const OrdnanceInfo& part) {
  const bool isSent = proxy<PartsProxy>().ordnanceEquipedReq(part.id);
  if (!isSent) return false;
  Node& icon = module().getPanel<UIWatchOrdnance>().getIcon();
  watchOrdnancePos_ = icon.worldPosition();
  flyingId_ = part.id;
  hasFlightBegun_ = false;
  return true;
}

void PartsMainPanel::endFlight() {
  cover_.setVisible(false);
  cover_.removeChildren();
  const bool wasFlying = flyingId_ != 0;
  flyingId_ = 0;
  if (wasFlying) onInitAllPage();
}

// A part is lifted, drops onto its place, and settles there. Nothing can be pressed meanwhile.
void PartsMainPanel::fly(Slot& slot, const OrdnanceInfo& part) {
  constexpr float lift = 0.15f, settle = 0.1f, rest = 0.25f;  // seconds
  constexpr float speed = 841.5f;                             // points per second
  constexpr float liftedScale = 1.15f, landedScale = 0.8f;
  constexpr Vec2 lifted{30, 80};

  cover_.setVisible(true);
  Node& flyingIcon = cover_.add<Node>();
  flyingIcon.setAnchor(0.5f, 0.5f);
  flyingIcon.setSize(slot.icon.size());
  UIIcon::on(flyingIcon).updateData({GamePowerConfig::Ordnance, part.typeid_, 1}, lookOf(part));
  flyingIcon.setWorldPosition(watchOrdnancePos_);
  Effects::playInMiddle("rgb-jszb-shiqi", flyingIcon);

  Vec2 from = flyingIcon.position() + lifted;
  Vec2 to = cover_.toLocal(slot.icon.worldPosition());
  Vec2 path = to - from;
  float dropTime = path.length() / speed;
  flyingIcon.run(act::sequence(act::together(act::moveBy(lift, lifted), act::scaleTo(lift, liftedScale)),
                               act::together(act::moveTo(dropTime, to), act::scaleTo(dropTime, 1)),
                               act::call(handler(this, &PartsMainPanel::onLanded)), act::scaleTo(settle, landedScale),
                               act::scaleTo(settle, 1), act::delay(rest),
                               act::call(handler(this, &PartsMainPanel::endFlight))));
}

void PartsMainPanel::onLanded() {
  Node& flyingIcon = *cover_.children().front();
  Effects::playInMiddle("rgb-jszb-luoxia", flyingIcon, {.once = true});
}

void PartsMainPanel::onPartsWarehouse() { GameUi::current().openModule(Modules::PartsWarehouseModule); }

void PartsMainPanel::onPartsExplore() {
  proxy<DungeonProxy>().onExterInstanceSender(PartsProxy::SOURCE);  // the campaign's adventure that drops ordnance
}
