#include "modules/gear/equip_soul/equip_soul_module.h"

#include <fmt/format.h>

#include "component/screen/texture_manager.h"
#include "component/widget/gear/equip_piece.h"
#include "component/widget/offer_button.h"
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "game/modules/gear.h"
#include "game/words.h"
#include "platform/scene/action.h"

EquipSoulModule::EquipSoulModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<EquipSoulPanel>();
}

void EquipSoulModule::onOpenModule(const ExtraMsg& extraMsg) {
  if (const EquipSoulOpen* open = extraMsg.get(Modules::EquipSoulModule)) generalId_ = open->general;
  // A jump names no general. The one shown last is kept; if there is none, the first one who commands a post is shown.
  for (int post = 1; generalId_ == 0 && post <= EquipProxy::POSITIONS; ++post)
    if (const GeneralInfo* first = proxy<EquipProxy>().getGeneralinfoByPos(post)) generalId_ = first->generalId;
}

EquipSoulPanel::EquipSoulPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("jianghun");
  listen(AppEvent::PROXY_UPDATE_IMG_VIEW, &EquipSoulPanel::onSoulRaised);
  listen(AppEvent::PROXY_UPDATE_EQUIP_VIEW, &EquipSoulPanel::refresh);  // souls were reset
  listen(AppEvent::PROXY_UPDATE_ALL_HERO, &EquipSoulPanel::refresh);
}

void EquipSoulPanel::onShowHandler() {
  getPanelRoot().stopActions();
  draw();
}

void EquipSoulPanel::refresh() {
  if (!isLinkFilling_) draw();
}

void EquipSoulPanel::draw() {
  isLinkFilling_ = false;
  const GeneralInfo* general = shownGeneral();
  showGeneral(general, name_, level_);
  pointsLeft_.setText(std::to_string(general ? EquipProxy::getPointsLeft(*general) : 0));
  shownSouls_ = general ? general->generalSoul : std::vector<GeneralSoul>{};
  bonuses_ = general ? EquipProxy::getSoulBonuses(*general) : EquipProxy::Bonuses();
  fillRows(list_, shownSouls_, &EquipSoulPanel::drawSoul);
  offerOn(resetBtn_, this, &EquipSoulPanel::resetOffer);
}

void EquipSoulPanel::drawSoul(Line& line, const GeneralSoul& soul) {
  Row row = ConfigDataManager::find(ConfigData::GeneralsSoulConfig, soul.id);
  TextureManager::updateImageView(line.title, fmt::format("images/equipSoul/{}.png", soul.id));
  const int level = soul.generallevel;  // the soul's own, not the general's
  line.level.setText(fmt::format("Lv.{}", level));
  line.info.setText(
      fmt::format("增加武将{}上限{}", row.text("name"), EquipPiece::percent(bonuses_[row.num("propertype")])));

  int litCount = level % POINTS;
  for (int i = 0; i < POINTS; ++i) {
    Sprite& point = line.points[i].root;
    const char* picture = "images/equipSoul/lock.png";
    if (i < litCount) picture = "images/equipSoul/greenPoint.png";
    if (i == litCount) picture = "images/equipSoul/nullPoint.png";
    TextureManager::updateImageView(point, picture);
    offerOn(point, this, &EquipSoulPanel::nextLevelOffer, soul.id);
    point.setTouchEnabled(i == litCount);
  }

  const int fullLinks = std::max(litCount - 1, 0);  // links between lit points
  for (int i = 1; i < POINTS; ++i) {
    Link& link = line.links[i - 1];
    link.bar.setPercent(i <= fullLinks ? 100 : 0);
    const bool isNext = i == fullLinks + 1;  // to be filled
    TextureManager::updateImageView(
        link.root, i <= fullLinks || isNext ? "images/equipSoul/brownline.png" : "images/equipSoul/grayBar.png");
  }
}

std::optional<Offer> EquipSoulPanel::nextLevelOffer(int soulId) const {
  const GeneralInfo* general = shownGeneral();
  if (!general) return {};
  const GeneralSoul* soul = lookUp(general->generalSoul, soulId, &GeneralSoul::id);
  if (!soul) return {};

  int whyNot = 0;
  if (EquipProxy::getPointsLeft(*general) == 0) whyNot = 746;  // 潜力点不足
  if (isLinkFilling_) whyNot = Words::underWay;

  return Offer{.key = {generalId(), soulId},
               .level = soul->generallevel,
               .onYes = handler([id = generalId(), soulId] { proxy<EquipProxy>().raiseSoul(id, soulId); }),
               .whyNot = whyNot};
}

// The link to the new point fills before it is lit, unless the new level has been shown already.
void EquipSoulPanel::onSoulRaised(int soulId) {
  constexpr float fillTime = 0.3f;
  GameUi::current().showSysMessage("将魂升级成功");
  const GeneralInfo* general = shownGeneral();
  if (!general) return;
  const auto shown = std::ranges::find(shownSouls_, soulId, &GeneralSoul::id);
  const GeneralSoul* raised = lookUp(general->generalSoul, soulId, &GeneralSoul::id);
  if (shown == shownSouls_.end() || !raised) return draw();

  const bool wasShown = raised->generallevel == shown->generallevel;
  const int litCount = shown->generallevel % POINTS;
  const bool hasLink = litCount > 0;  // none leads to the first point
  Node* line = list_.item(int(shown - shownSouls_.begin()));
  if (wasShown || !hasLink || !line) return draw();

  isLinkFilling_ = true;
  line->getOrAttach<Line>().links[litCount - 1].bar.runTo(100, fillTime);
  getPanelRoot().run(act::after(fillTime, handler(this, &EquipSoulPanel::draw)));
}

std::optional<Offer> EquipSoulPanel::resetOffer() const {
  constexpr int price = 58;
  const GeneralInfo* general = shownGeneral();
  int levels = 0;
  if (general) {
    for (const GeneralSoul& soul : general->generalSoul) levels += soul.generallevel;
  }

  return Offer{
      .key = {generalId()},
      .level = levels,
      .gold = price,
      .content = fmt::format("提示：是否花费{}元宝重置将魂？\n（重置后所有将魂等级置0，返还全部潜能点）", price),
      .onYes = handler([id = generalId()] { proxy<EquipProxy>().resetSouls(id); }),
      .whyNot = levels == 0 ? 744 : 0};  // 将魂等级全部为0，无需重置
}
