#include "modules/player/gain/gain_module.h"

#include "component/widget/player/ui_resource_buy.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
#include "framework/look_up.h"
#include "framework/time_utils.h"
#include "game/function_shield_config.h"
#include "game/modules/city.h"
#include "game/proxy/player/item_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/sdk_manager.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

using BoomTime = RoleProxy::BoomTime;

enum ShowType { ALWAYS = 1, WHILE_ACTIVE, IN_RUINS };  // when a row of BuffMessageConfig is listed

}  // namespace

GainModule::GainModule() {
  showActionType = ModuleShowType::LEFT;
  addPanels<GainPanel>();
  listen(AppEvent::PROXY_ITEM_DEAL, handler(tellUsedOrBought));
}

GainPanel::GainPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitleImg("gain");
  tabs_.add<GainInfoPanel>(TextWords::get(1608));  // 增益信息
  if (!FunctionShieldConfig::isShield(FunctionShield::HONOUR))
    tabs_.add<GainHonourPanel>(TextWords::get(1607));  // 荣誉加成
}

// ---- what works now

bool GainInfoPanel::Gain::operator==(const Gain& other) const {
  if (kind != other.kind || row != other.row || buff.has_value() != other.buff.has_value()) return false;
  return !buff || (buff->time == other.buff->time && buff->value == other.buff->value);
}

int GainInfoPanel::Gain::secondsLeft() const {
  if (kind == RUIN) return int(proxy<RoleProxy>().getBoomRemainTime(BoomTime::NOT_LOW));
  if (kind == NEW_ROLE) return proxy<ItemBuffProxy>().getNewRoleRemainTime();
  return buff ? proxy<ItemBuffProxy>().getBuffRemainTime(buff->slot()) : 0;
}

// The game measures the bar of a ruin by the whole way to full prosperity, though the ruin ends before.
int GainInfoPanel::Gain::totalSeconds() const {
  if (kind == RUIN) return int(proxy<RoleProxy>().getBoomRemainTime(BoomTime::FULL_FROM_0));
  if (kind == NEW_ROLE) return ItemBuffProxy::getNewRoleTime();
  return buff ? buff->time : 0;
}

// While no buff is active, the text names the value that the table gives for one.
std::string GainInfoPanel::Gain::text() const {
  if (kind == NEW_ROLE) return "新手保护期不会被攻击和侦查";
  const auto& valueInTable = row.cells<int>("value");
  double value = valueInTable.empty() ? 0 : valueInTable[0];
  if (buff) {
    const int hundredPercent = row.num("change");  // a buff of this value gives 100%
    value = hundredPercent == 0 ? buff->value : buff->value * 100. / hundredPercent;
  }
  const std::string percentage = value > 0 ? fmt::format("{:g}%", value) : "";
  std::string text(row.text("info"));
  if (size_t at = text.find("{}"); at != text.npos) text.replace(at, 2, percentage);
  return text;
}

std::vector<GainInfoPanel::Gain> GainInfoPanel::gains() {
  const auto& buffs = proxy<ItemBuffProxy>().getItemBuffInfos();
  // If an item and an honour do the same, the item's buff is shown here: honours have a page of their own.
  auto activeOf = [&buffs](Row row) {
    std::optional<ItemBuffInfo> active;
    for (int power : row.cells<int>("power")) {
      for (const auto& [slot, info] : buffs) {
        if (slot.powerId != power || proxy<ItemBuffProxy>().getBuffRemainTime(slot) <= 0) continue;
        if (!active || (active->honour() && !info.honour())) active = info;
      }
    }
    return active;
  };

  std::vector<Gain> listed, alwaysListed;
  bool isRuined = proxy<RoleProxy>().getBoomState().isLow;
  for (Row row : ConfigDataManager::table(ConfigData::BuffMessageConfig)) {
    int showType = row.num("showtype");
    auto active = activeOf(row);
    if (showType == ALWAYS) alwaysListed.push_back({Gain::BUFF, row, active});
    if (showType == WHILE_ACTIVE && active) listed.push_back({Gain::BUFF, row, active});
    if (showType == IN_RUINS && isRuined) listed.insert(listed.begin(), {Gain::RUIN, row});
  }

  std::ranges::stable_sort(alwaysListed, {}, [](const Gain& gain) { return gain.row.num("sort"); });
  listed.insert(listed.end(), alwaysListed.begin(), alwaysListed.end());
  if (proxy<ItemBuffProxy>().isHaveNewRoleBuff()) listed.push_back({Gain::NEW_ROLE});
  return listed;
}

GainInfoPanel::GainInfoPanel(const PanelPlace& place) : BasicPanel(place) {
  onTap(find("foot/vipBtn"), &GainInfoPanel::showVipPage);
  find("foot/vipBtn")->setVisible(SDKManager::hasWebPages());
  onTap(find("foot/resourceBtn"), &GainInfoPanel::openWarehouse);
  listen(AppEvent::ITEM_BUFF_UPDATE, &GainInfoPanel::refresh);
  listen(AppEvent::BUFF_SHOW_UPDATE, &GainInfoPanel::refresh);
}

void GainInfoPanel::refresh() {
  shownGains_ = gains();
  fillRows(list_, shownGains_, &GainInfoPanel::drawGain);
}

void GainInfoPanel::drawGain(Line& line, const Gain& gain) {
  constexpr int protectionIcon = 10603;
  constexpr int plain = 2, violet = 4, red = 6;
  int quality = gain.buff ? violet : plain;
  if (gain.kind == Gain::RUIN) quality = red;

  line.gain = gain;
  UIIcon::on(line.icon).updateData({GamePowerConfig::Other, gain.row ? gain.row.num("icon") : protectionIcon},
                                   {.quality = quality, .isTouchable = false});
  line.info.setText(gain.text());

  bool canUse = gain.kind == Gain::BUFF && gain.row.num("showtype") == ALWAYS;
  line.use.setVisible(canUse);
  line.use.setText(TextWords::get(Words::use));
  if (canUse) onTap(line.use, &GainInfoPanel::showItemsToUse, gain.row.num("type"));
  drawTime(line);
}

void GainInfoPanel::drawTime(Line& line) {
  int secondsLeft = line.gain.secondsLeft();
  int totalSeconds = line.gain.totalSeconds();
  line.barPanel.setVisible(secondsLeft > 0);
  line.info.setY(secondsLeft > 0 ? 76 : line.root.height() / 2);
  line.bar.setProgress(totalSeconds - secondsLeft, totalSeconds);
  line.time.setText(TimeUtils::getStandardFormatTimeString8(secondsLeft));
}

// A buff that has begun or ended changes the list.
void GainInfoPanel::update() {
  if (gains() != shownGains_) return refresh();
  eachShown<Line>(list_, [this](Line& line) { drawTime(line); });
}

void GainInfoPanel::showItemsToUse(int fillListType) { module().show<UIResourceBuy>(fillListType); }
void GainInfoPanel::showVipPage() { SDKManager::showWebHtmlView("html/vip.html"); }
void GainInfoPanel::openWarehouse() { GameUi::current().openModule(Modules::WarehouseModule); }

// ---- honours

GainHonourPanel::GainHonourPanel(const PanelPlace& place) : BasicPanel(place) {
  listen(AppEvent::ITEM_BUFF_UPDATE, &GainHonourPanel::onShowHandler);
  listen(AppEvent::BUFF_SHOW_UPDATE, &GainHonourPanel::onShowHandler);
}

void GainHonourPanel::onShowHandler() {
  auto honours = valuesOf(proxy<ItemBuffProxy>().getItemBuffInfos(), &ItemBuffInfo::honour);
  std::ranges::stable_sort(honours, {}, &ItemBuffInfo::itemId);
  fillRows(list_, honours, &GainHonourPanel::drawHonour);
}

void GainHonourPanel::drawHonour(Line& line, const ItemBuffInfo& buff) {
  Row row = buff.honour();
  line.buff = buff;
  UIIcon::on(line.icon).updateData({GamePowerConfig::Other, row.num("icon")}, {.quality = 5, .isTouchable = false});
  line.name.setText(row.text("title"));
  line.layer.setText(buff.layer > 1 ? "x" + std::to_string(buff.layer) : "");
  line.layer.setX(line.name.x() + line.name.width() + 4);
  line.info.setText(row.text("info"));
  drawTime(line);
}

void GainHonourPanel::drawTime(Line& line) {
  constexpr int forEver = 90000000;  // the time left that the server sends for an honour without an end
  const bool hasEnd = line.buff.remainTime != forEver;
  int secondsLeft = hasEnd ? proxy<ItemBuffProxy>().getBuffRemainTime(line.buff.slot()) : 0;
  line.barPanel.setVisible(secondsLeft > 0);
  line.bar.setProgress(line.buff.time - secondsLeft, line.buff.time);
  line.time.setText(TimeUtils::getStandardFormatTimeString8(secondsLeft));
}

void GainHonourPanel::update() {
  eachShown<Line>(list_, [this](Line& line) { drawTime(line); });
}
