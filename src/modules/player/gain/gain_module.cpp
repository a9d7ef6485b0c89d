#include "modules/player/gain/gain_module.h"

#include "component/widget/player/ui_resource_buy.h"
#include "component/widget/ui_icon.h"
#include "framework/config_data_manager.h"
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
  addPanels<GainPanel, GainInfoPanel, GainHonourPanel>();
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
  auto same = [](const ItemBuffInfo& a, const ItemBuffInfo& b) { return a.time == b.time && a.value == b.value; };
  return kind == other.kind && row == other.row && buff.has_value() == other.buff.has_value() &&
         (!buff || same(*buff, *other.buff));
}

int GainInfoPanel::Gain::left() const {
  if (kind == RUIN) return int(proxy<RoleProxy>().getBoomRemainTime(BoomTime::NOT_LOW));
  if (kind == NEW_ROLE) return proxy<ItemBuffProxy>().getNewRoleRemainTime();
  return buff ? proxy<ItemBuffProxy>().getBuffRemainTime(buff->slot()) : 0;
}

// The game measures the bar of a ruin by the whole way to full prosperity, though the ruin ends before.
int GainInfoPanel::Gain::whole() const {
  if (kind == RUIN) return int(proxy<RoleProxy>().getBoomRemainTime(BoomTime::FULL_FROM_0));
  if (kind == NEW_ROLE) return ItemBuffProxy::getNewRoleTime();
  return buff ? buff->time : 0;
}

// Without a buff the table says what one would give.
std::string GainInfoPanel::Gain::text() const {
  if (kind == NEW_ROLE) return "新手保护期不会被攻击和侦查";
  const auto& usual = row.cells<int>("value");
  double value = usual.empty() ? 0 : usual[0];
  if (buff) {
    const int hundredPercent = row.num("change");  // a buff of this value gives 100%
    value = hundredPercent == 0 ? buff->value : buff->value * 100. / hundredPercent;
  }
  std::string text(row.text("info"));
  if (size_t at = text.find("{}"); at != text.npos) text.replace(at, 2, value > 0 ? fmt::format("{:g}%", value) : "");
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
  onHarmlessTap(find("foot/vipBtn"), &GainInfoPanel::onVip);
  find("foot/vipBtn")->setVisible(SDKManager::hasWebPages());
  onHarmlessTap(find("foot/resourceBtn"), &GainInfoPanel::onResources);
  listen(AppEvent::ITEM_BUFF_UPDATE, &GainInfoPanel::refresh);
  listen(AppEvent::BUFF_SHOW_UPDATE, &GainInfoPanel::refresh);
}

void GainInfoPanel::refresh() {
  shown_ = gains();
  fillRows(list_, shown_, &GainInfoPanel::drawGain);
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
  if (canUse) onHarmlessTap(line.use, &GainInfoPanel::onUse, gain.row.num("type"));
  drawTime(line);
}

void GainInfoPanel::drawTime(Line& line) {
  int left = line.gain.left();
  line.barPanel.setVisible(left > 0);
  line.info.setY(left > 0 ? 76 : line.root.height() / 2);
  line.bar.setProgress(line.gain.whole() - left, line.gain.whole());
  line.time.setText(TimeUtils::getStandardFormatTimeString8(left));
}

// A buff that has begun or ended changes the list.
void GainInfoPanel::update() {
  if (gains() != shown_) return refresh();
  eachShown<Line>(list_, [this](Line& line) { drawTime(line); });
}

void GainInfoPanel::onUse(int fillList) { module().show<UIResourceBuy>(fillList); }
void GainInfoPanel::onVip() { SDKManager::showWebHtmlView("html/vip.html"); }
void GainInfoPanel::onResources() { GameUi::current().openModule(Modules::WarehouseModule); }

// ---- honours

GainHonourPanel::GainHonourPanel(const PanelPlace& place) : BasicPanel(place) {
  listen(AppEvent::ITEM_BUFF_UPDATE, &GainHonourPanel::onShowHandler);
  listen(AppEvent::BUFF_SHOW_UPDATE, &GainHonourPanel::onShowHandler);
}

void GainHonourPanel::onShowHandler() {
  std::vector<ItemBuffInfo> honours;
  for (const auto& [slot, info] : proxy<ItemBuffProxy>().getItemBuffInfos())
    if (info.honour()) honours.push_back(info);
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
  constexpr int forEver = 90000000;  // what the server tells of honours without an end
  int left = line.buff.remainTime == forEver ? 0 : proxy<ItemBuffProxy>().getBuffRemainTime(line.buff.slot());
  line.barPanel.setVisible(left > 0);
  line.bar.setProgress(line.buff.time - left, line.buff.time);
  line.time.setText(TimeUtils::getStandardFormatTimeString8(left));
}

void GainHonourPanel::update() {
  eachShown<Line>(list_, [this](Line& line) { drawTime(line); });
}
