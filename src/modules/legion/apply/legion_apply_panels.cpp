#include "modules/legion/apply/legion_apply_panels.h"

#include "component/screen/node_utils.h"
#include "component/widget/offer_button.h"
#include "framework/color_utils.h"
#include "framework/string_utils.h"
#include "game/given_name.h"
#include "game/proxy/trade/item_prices.h"
#include "game/proxy/war/lord_city_affairs_proxy.h"
#include "game/proxy/war/lord_city_proxy.h"
#include "game/words.h"

// ---- lists

void LegionChoicePanel::showLegions(const std::optional<std::vector<LegionShortInfo>>& legions) {
  fillRows(list_, legions, &LegionChoicePanel::drawLegion);
}

void LegionChoicePanel::drawLegion(Choice& row, const LegionShortInfo& legion) {
  row.root.getOrAttach<LegionRow>().show(legion);

  // None: the player looks for a legion to join.
  const auto& viceChoice = proxy<LordCityAffairsProxy>().isSetChildLegion();
  row.applied.setText(!viceChoice && legion.applyState == 1 ? TextWords::get(3132) : "");  // 已申请
  row.look.setVisible(!viceChoice || viceChoice->hostLegion != legion.name);
  row.look.setText(legionButtonText(legion));
  NodeUtils::setEnable(row.look, !isViceLegion(legion));
  onTap(row.look, &LegionChoicePanel::onLegion, legion);
  onTap(row.root, &LegionChoicePanel::onLegion, legion);
}

void LegionChoicePanel::onLegion(const LegionShortInfo& legion) { module().show<UILegionInfo>(legion); }

LegionRecommendPanel::LegionRecommendPanel(const PanelPlace& place) : LegionChoicePanel(place) {
  onTap(find("changeBtn"), &LegionRecommendPanel::onChangeTap);
  listen(AppEvent::PROXY_LEGION_UPDATE_RECOMMEND, &LegionRecommendPanel::refresh);
}

void LegionRecommendPanel::onShowHandler() {
  refresh();
  const auto& recommended = proxy<LegionProxy>().getNewRecommendList();
  if (!recommended || recommended->empty()) proxy<LegionProxy>().askRecommendations();
}

void LegionRecommendPanel::refresh() { showLegions(proxy<LegionProxy>().getNewRecommendList()); }

void LegionRecommendPanel::onChangeTap() {
  proxy<LegionProxy>().askRecommendations();
  list_.jumpToTop();
}

LegionListPanel::LegionListPanel(const PanelPlace& place) : LegionChoicePanel(place) {
  constexpr int longestSearch = 18;  // characters, more than a legion's name can have
  nameBox_.setMaxLength(longestSearch);
  nameBox_.setPlaceholder(TextWords::get(Words::enterLegionName));
  nameBox_.onFilledOrEmptied(handler(this, &LegionListPanel::updateClearButton));
  openBox_.onChange(handler(this, &LegionListPanel::refresh));

  onTap(find("search/clearBtn"), &LegionListPanel::clearSearch);
  onTap(find("search/searchBtn"), &LegionListPanel::onSearch);
  listen(AppEvent::PROXY_LEGION_INFO_INIT, &LegionListPanel::refresh);
  listen(AppEvent::PROXY_LEGION_FOUND, &LegionListPanel::onFound);
  listen(AppEvent::PROXY_LORDCITY_INFO, &LegionListPanel::refresh);
}

void LegionListPanel::onShowHandler() {
  bool isViceChoice = proxy<LordCityAffairsProxy>().isSetChildLegion().has_value();
  openBox_.setVisible(!isViceChoice);
  find("search/openTxt")->setVisible(!isViceChoice);
  find("search/viceTxt")->setVisible(isViceChoice);
  refresh();

  const auto& legions = proxy<LegionProxy>().getLegionApplyList();
  if (!legions || legions->empty()) proxy<LegionProxy>().askLegions();
}

void LegionListPanel::onHideHandler() {
  openBox_.setSelected(false);
  clearSearch();
}

void LegionListPanel::onFound(const std::vector<LegionShortInfo>& legions) {
  if (nameBox_.text().empty()) return;  // the player has cleared the search meanwhile
  foundIds_.emplace();
  for (const LegionShortInfo& legion : legions) foundIds_->push_back(legion.id);
  refresh();
  list_.jumpToTop();
}

void LegionListPanel::clearSearch() {
  nameBox_.setText("");
  foundIds_.reset();
  refresh();
}

void LegionListPanel::onSearch() { proxy<LegionProxy>().search(nameBox_.text()); }

void LegionListPanel::refresh() {
  auto legions = proxy<LegionProxy>().getLegionApplyList();
  if (legions) {
    std::erase_if(*legions, [this](const LegionShortInfo& legion) {
      const bool isHiddenAsClosed = openBox_.isSelected() && !legion.isOpen();
      const bool isOutsideSearch = foundIds_ && std::ranges::count(*foundIds_, legion.id) == 0;
      return isHiddenAsClosed || isOutsideSearch;
    });
  }
  showLegions(legions);
  updateClearButton();
}

void LegionListPanel::updateClearButton() {
  NodeUtils::setEnable(find("search/clearBtn"), nameBox_.isFilled() || foundIds_);
}

// ---- founding

namespace {

constexpr int kResources[] = {PlayerPowerDefine::POWER_tael, PlayerPowerDefine::POWER_iron,
                              PlayerPowerDefine::POWER_stones, PlayerPowerDefine::POWER_wood,
                              PlayerPowerDefine::POWER_food};
constexpr NameLength kNameLength{.most = 5, .advice = 3156};  // 同盟名字须为2到5个字

}  // namespace

LegionCreatePanel::LegionCreatePanel(const PanelPlace& place) : BasicPanel(place) {
  nameBox_.setMaxLength(kNameLength.most);
  nameBox_.setPlaceholder(TextWords::get(3156));  // 同盟名字须为2到5个字
  setText("join/name1", legionJoinWay(LegionMineInfo::FREE));
  setText("join/name2", legionJoinWay(LegionMineInfo::APPROVED));
  payWay_.onChange = handler(this, &LegionCreatePanel::showPrices);
  // showPrices() also makes the offer anew, which has a price only if the name can be used.
  nameBox_.onTyped(handler(this, &LegionCreatePanel::showPrices));
  listen(AppEvent::POWER_VALUE_UPDATE, &LegionCreatePanel::showPrices);
}

void LegionCreatePanel::onHideHandler() {
  nameBox_.setText("");
  joinWay_.setSelectIndex(UIRadioGroup::FIRST);
  payWay_.setSelectIndex(UIRadioGroup::FIRST);
}

void LegionCreatePanel::showPrices() {
  auto show = [&](const std::string& path, int attribute, int price) {
    Text& text = find(path);
    text.setText(StringUtils::formatNumberByK(price));
    bool isEnough = proxy<RoleProxy>().getRoleAttrValue(attribute) >= price;
    text.setColor(ColorUtils::enoughColor(isEnough));
  };

  show("pay/goldTxt", PlayerPowerDefine::POWER_gold, LegionProxy::goldToFound);
  for (int i = 0; i < int(std::size(kResources)); ++i)
    show("pay/price" + std::to_string(i + 1), kResources[i], LegionProxy::resourcesToFound);
  offerOn(find("createBtn"), this, &LegionCreatePanel::foundLegionOffer);
}

// The text that says what the player hasn't filled in yet; 0: nothing is missing.
int LegionCreatePanel::missingEntryText() const {
  if (nameBox_.text().empty()) return 3140;  // 请输入同盟名字
  if (joinWay_.getCurSelectIndex() == UIRadioGroup::NONE) return Words::chooseJoining;
  if (payWay_.getCurSelectIndex() == UIRadioGroup::NONE) return 3144;  // 请选择创建方式
  return 0;
}

std::optional<Offer> LegionCreatePanel::foundLegionOffer() {
  if (proxy<RoleProxy>().hasLegion()) return {};  // another legion has welcomed the player

  const int payWay = payWay_.getCurSelectIndex();
  Offer founding{
      .key = {payWay}, .onYes = handler(this, &LegionCreatePanel::foundLegion), .whyNot = missingEntryText()};
  // A name that can't be used is refused before the player is asked for the price.
  if (faultOf(nameBox_.text(), kNameLength) != NameFault::NONE) return founding;

  if (payWay == int(LegionProxy::Price::GOLD)) {
    founding.gold = LegionProxy::goldToFound;
    founding.content = TextWords::get(3120, LegionProxy::goldToFound);  // 是否花费{}元宝创建同盟？
    return founding;
  }

  for (int kind : kResources)
    founding.costs.push_back({GamePowerConfig::Resource, kind, LegionProxy::resourcesToFound});
  if (!founding.whyNot && !ItemPrices::canPay(founding.costs)) founding.whyNot = Words::resourcesShort;
  return founding;
}

void LegionCreatePanel::foundLegion() {
  if (mayBeNamedOrSay(nameBox_.text(), kNameLength)) {
    proxy<LegionProxy>().foundLegion(nameBox_.text(), joinWay_.getCurSelectIndex(),
                                     LegionProxy::Price(payWay_.getCurSelectIndex()));
  }
}
