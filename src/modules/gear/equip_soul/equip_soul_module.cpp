#include "modules/gear/equip_soul/equip_soul_module.h"

#include <fmt/format.h>

#include "component/screen/texture_manager.h"
#include "component/widget/gear/equip_piece.h"
#include "component/widget/offer_button.h"
#include "framework/config_data_manager.h"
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
  generalId_ = module<EquipSoulModule>().generalId();
  draw();
}

void EquipSoulPanel::refresh() {
  if (!isRising_) draw();
}

void EquipSoulPanel::draw() {
  isRising_ = false;
  const GeneralInfo* who = general();
  showGeneral(who, name_, level_);
  points_.setText(std::to_string(who ? EquipProxy::getPointsLeft(*who) : 0));
  drawn_ = who ? who->generalSoul : std::vector<GeneralSoul>{};
  plus_ = who ? EquipProxy::getPlus(*who) : EquipProxy::Bonuses();
  fillRows(list_, drawn_, &EquipSoulPanel::drawSoul);
  offerOn(resetBtn_, this, &EquipSoulPanel::resetOffer);
}

void EquipSoulPanel::drawSoul(Line& line, const GeneralSoul& soul) {
  Row row = ConfigDataManager::find(ConfigData::GeneralsSoulConfig, soul.id);
  TextureManager::updateImageView(line.title, fmt::format("images/equipSoul/{}.png", soul.id));
  const int level = soul.generallevel;  // the soul's own, not the general's
  line.level.setText(fmt::format("Lv.{}", level));
  line.info.setText(
      fmt::format("增加武将{}上限{}", row.text("name"), EquipPiece::percent(plus_[row.num("propertype")])));

  int lit = level % GROUP;
  for (int i = 0; i < GROUP; ++i) {
    Sprite& point = line.points[i].root;
    TextureManager::updateImageView(point, i < lit    ? "images/equipSoul/greenPoint.png"
                                           : i == lit ? "images/equipSoul/nullPoint.png"
                                                      : "images/equipSoul/lock.png");
    offerOn(point, this, &EquipSoulPanel::nextLevelOffer, soul.id);
    point.setTouchEnabled(i == lit);
  }

  const int full = std::max(lit - 1, 0);  // links between lit points
  for (int i = 1; i < GROUP; ++i) {
    Link& link = line.links[i - 1];
    link.bar.setPercent(i <= full ? 100 : 0);
    const bool isNext = i == full + 1;  // to be filled
    TextureManager::updateImageView(
        link.root, i <= full || isNext ? "images/equipSoul/brownline.png" : "images/equipSoul/grayBar.png");
  }
}

std::optional<Offer> EquipSoulPanel::nextLevelOffer(int id) const {
  const GeneralInfo* who = general();
  if (!who) return {};
  auto soul = std::ranges::find(who->generalSoul, id, &GeneralSoul::id);
  if (soul == who->generalSoul.end()) return {};

  return Offer{.key = {generalId_, id},
               .level = soul->generallevel,
               .onYes = handler([general = generalId_, id] { proxy<EquipProxy>().raiseSoul(general, id); }),
               .whyNot = isRising_                              ? Words::underWay
                         : EquipProxy::getPointsLeft(*who) == 0 ? 746  // 潜力点不足
                                                                : 0};
}

// The link to the new point fills before it is lit, unless the new level has been shown already.
void EquipSoulPanel::onSoulRaised(int soul) {
  constexpr float fill = 0.3f;
  GameUi::current().showSysMessage("将魂升级成功");
  const GeneralInfo* who = general();
  if (!who) return;
  auto before = std::ranges::find(drawn_, soul, &GeneralSoul::id);
  auto now = std::ranges::find(who->generalSoul, soul, &GeneralSoul::id);
  if (before == drawn_.end() || now == who->generalSoul.end()) return draw();

  const bool wasShown = now->generallevel == before->generallevel;
  const int lit = before->generallevel % GROUP;
  Node* line = list_.item(int(before - drawn_.begin()));
  if (wasShown || lit == 0 || !line) return draw();

  isRising_ = true;
  line->getOrAttach<Line>().links[lit - 1].bar.runTo(100, fill);
  getPanelRoot().run(act::after(fill, handler(this, &EquipSoulPanel::draw)));
}

std::optional<Offer> EquipSoulPanel::resetOffer() const {
  constexpr int price = 58;
  const GeneralInfo* who = general();
  int levels = 0;
  for (const GeneralSoul& soul : who ? who->generalSoul : std::vector<GeneralSoul>{}) levels += soul.generallevel;

  return Offer{
      .key = {generalId_},
      .level = levels,
      .gold = price,
      .content = fmt::format("提示：是否花费{}元宝重置将魂？\n（重置后所有将魂等级置0，返还全部潜能点）", price),
      .onYes = handler([id = generalId_] { proxy<EquipProxy>().resetSouls(id); }),
      .whyNot = levels == 0 ? 744 : 0};  // 将魂等级全部为0，无需重置
}
