#include "modules/legion/apply/legion_apply_panels.h"

#include "component/screen/node_utils.h"
#include "component/widget/offer_button.h"
#include "framework/string_utils.h"
#include "game/given_name.h"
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
  int title = legion.applyState == 1 ? 3125 : 3124;                                        // 取消申请 / 申请加入
  bool isVice = false;
  if (viceChoice) {
    const LordCityHost* host = proxy<LordCityProxy>().getCityHostById(viceChoice->cityId);
    isVice = host && host->viceLegion == legion.name;
    title = isVice ? 370070 : 370069;  // 当前副盟 / 选为副盟
  }

  row.look.setVisible(!viceChoice || viceChoice->hostLegion != legion.name);
  row.look.setText(TextWords::get(title));
  NodeUtils::setEnable(row.look, !isVice);
  onHarmlessTap(row.look, &LegionChoicePanel::onLegion, legion);
  onHarmlessTap(row.root, &LegionChoicePanel::onLegion, legion);
}

void LegionChoicePanel::onLegion(const LegionShortInfo& legion) { module().show<UILegionInfo>(legion); }

LegionRecommendPanel::LegionRecommendPanel(const PanelPlace& place) : LegionChoicePanel(place) {
  onHarmlessTap(find("changeBtn"), &LegionRecommendPanel::onChangeTap);
  listen(AppEvent::PROXY_LEGION_UPDATE_RECOMMEND, &LegionRecommendPanel::onRecommended);
}

void LegionRecommendPanel::onShowHandler() {
  onRecommended();
  const auto& known = proxy<LegionProxy>().getNewRecommendList();
  if (!known || known->empty()) proxy<LegionProxy>().askRecommendations();
}

void LegionRecommendPanel::onRecommended() { showLegions(proxy<LegionProxy>().getNewRecommendList()); }

void LegionRecommendPanel::onChangeTap() {
  proxy<LegionProxy>().askRecommendations();
  list_.jumpToTop();
}

LegionListPanel::LegionListPanel(const PanelPlace& place) : LegionChoicePanel(place) {
  constexpr int searchRoom = 18;  // more than a legion's name can have
  nameBox_.setMaxLength(searchRoom);
  nameBox_.setPlaceholder(TextWords::get(Words::enterLegionName));
  nameBox_.onFilledOrEmptied(handler(this, &LegionListPanel::showClear));
  openBox_.onChange(handler(this, &LegionListPanel::draw));

  onHarmlessTap(find("search/clearBtn"), &LegionListPanel::onClear);
  onHarmlessTap(find("search/searchBtn"), &LegionListPanel::onSearch);
  listen(AppEvent::PROXY_LEGION_INFO_INIT, &LegionListPanel::draw);
  listen(AppEvent::PROXY_LEGION_FOUND, &LegionListPanel::onFound);
  listen(AppEvent::PROXY_LORDCITY_INFO, &LegionListPanel::draw);
}

void LegionListPanel::onShowHandler() {
  bool isViceChoice = proxy<LordCityAffairsProxy>().isSetChildLegion().has_value();
  openBox_.setVisible(!isViceChoice);
  find("search/openTxt")->setVisible(!isViceChoice);
  find("search/viceTxt")->setVisible(isViceChoice);
  draw();

  const auto& known = proxy<LegionProxy>().getLegionApplyList();
  if (!known || known->empty()) proxy<LegionProxy>().askLegions();
}

void LegionListPanel::onHideHandler() {
  openBox_.setSelected(false);
  onClear();
}

void LegionListPanel::onFound(const std::vector<LegionShortInfo>& legions) {
  if (nameBox_.text().empty()) return;  // the player has cleared the search meanwhile
  found_.emplace();
  for (const LegionShortInfo& legion : legions) found_->push_back(legion.id);
  draw();
  list_.jumpToTop();
}

void LegionListPanel::onClear() {
  nameBox_.setText("");
  found_.reset();
  draw();
}

void LegionListPanel::onSearch() { proxy<LegionProxy>().search(nameBox_.text()); }

void LegionListPanel::draw() {
  auto shown = proxy<LegionProxy>().getLegionApplyList();
  if (shown) {
    std::erase_if(*shown, [this](const LegionShortInfo& legion) {
      return (openBox_.isSelected() && !legion.isOpen()) || (found_ && std::ranges::count(*found_, legion.id) == 0);
    });
  }
  showLegions(shown);
  showClear();
}

void LegionListPanel::showClear() { NodeUtils::setEnable(find("search/clearBtn"), nameBox_.isFilled() || found_); }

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
  setText("join/name1", TextWords::get(3111));    // 自由加入
  setText("join/name2", TextWords::get(3112));    // 需要审批
  payWay_.onChange = handler(this, &LegionCreatePanel::showPrices);
  nameBox_.onTyped(
      handler(this, &LegionCreatePanel::showPrices));  // foundingOffer() names a price only for a good name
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
    text.setColor(enoughColor(isEnough));
  };

  show("pay/goldTxt", PlayerPowerDefine::POWER_gold, LegionProxy::goldToFound);
  for (int i = 0; i < int(std::size(kResources)); ++i)
    show("pay/price" + std::to_string(i + 1), kResources[i], LegionProxy::resourcesToFound);
  offerOn(find("createBtn"), this, &LegionCreatePanel::foundingOffer);
}

// The text that says what the player hasn't filled in yet; 0: nothing.
int LegionCreatePanel::whatIsMissing() const {
  if (nameBox_.text().empty()) return 3140;  // 请输入同盟名字
  if (joinWay_.getCurSelectIndex() == UIRadioGroup::NONE) return Words::chooseJoining;
  if (payWay_.getCurSelectIndex() == UIRadioGroup::NONE) return 3144;  // 请选择创建方式
  return 0;
}

std::optional<Offer> LegionCreatePanel::foundingOffer() {
  const auto& role = proxy<RoleProxy>();
  if (role.hasLegion()) return {};  // another legion has welcomed the player

  const int way = payWay_.getCurSelectIndex();
  Offer founding{.key = {way}, .onYes = handler(this, &LegionCreatePanel::foundLegion), .whyNot = whatIsMissing()};
  if (faultOf(nameBox_.text(), kNameLength) != NameFault::NONE) return founding;  // a bad name is told before any price

  if (way == int(LegionProxy::Price::GOLD)) {
    founding.gold = LegionProxy::goldToFound;
    founding.content = TextWords::get(3120, LegionProxy::goldToFound);  // 是否花费{}元宝创建同盟？
    return founding;
  }

  for (int kind : kResources)
    founding.costs.push_back({GamePowerConfig::Resource, kind, LegionProxy::resourcesToFound});
  auto isHeld = [&role](const RewardItem& cost) { return role.getRolePowerValue(cost) >= cost.num; };
  if (!founding.whyNot && !std::ranges::all_of(founding.costs, isHeld)) founding.whyNot = Words::resourcesShort;
  return founding;
}

void LegionCreatePanel::foundLegion() {
  if (mayBeNamedOrSay(nameBox_.text(), kNameLength)) {
    proxy<LegionProxy>().foundLegion(nameBox_.text(), joinWay_.getCurSelectIndex(),
                                     LegionProxy::Price(payWay_.getCurSelectIndex()));
  }
}
