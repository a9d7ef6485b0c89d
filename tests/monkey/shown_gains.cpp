#include "monkey/shown_gains.h"

#include <fmt/format.h>

#include <utility>

#include "component/widget/ui_icon.h"
#include "framework/string_utils.h"
#include "game/net_channel.h"
#include "game/player_power_define.h"
#include "game/proxy/city/building_proxy.h"
#include "game/proxy/events/general_and_soldier_proxy.h"
#include "game/proxy/events/jing_jue_city_proxy.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/war/battle_proxy.h"
#include "game/reward_manager.h"
#include "platform/scene/director.h"
#include "platform/scene/text.h"

namespace {

using enum BuildingProxy::Command;
constexpr int kNoCommand = 0;  // it came by itself

std::string panelOf(const std::string& path) {
  constexpr int names = 3;  // layer, module and panel
  size_t end = 0;
  for (int i = 0; i < names && end != path.npos; ++i) end = path.find('/', end + 1);
  return path.substr(0, end);
}

// Things of other kinds come silently.
bool isEverShown(const RewardItem& thing) {
  return RewardManager::getConfigByPowerAndID(thing.power, thing.typeid_).row.num("showControl", 0) == 1;
}

// What comes by itself, was ordered or bought, or is paid back is no reward. Training shows a rising soldier instead.
bool isReward(int command, const RewardItem& thing) {
  static const std::set<int> others{kNoCommand,
                                    NetChannel::LOGIN_SNAPSHOT,
                                    RoleProxy::BUY_ENERGY,
                                    RoleProxy::BUY_CRUSADE_ENERGY,
                                    GeneralAndSoldierProxy::TRAIN,
                                    CANCEL_UPGRADE,
                                    CONFIRM_ORDER,
                                    CANCEL_ORDER,
                                    SPEED_UP_ORDER};
  return !others.contains(command) && thing.power != GamePowerConfig::LimitActivityItem && isEverShown(thing);
}

bool isExperience(const RewardItem& thing) {  // it turns into levels
  return thing.power == GamePowerConfig::Resource && thing.typeid_ == PlayerPowerDefine::POWER_exp;
}

// Whether a text contains the word, not only as a part of a longer number.
bool hasWord(const std::string& text, const std::string& word) {
  auto isDigit = [&text](size_t at) { return at < text.size() && std::isdigit(text[at]); };
  const size_t at = text.find(word);
  return at != text.npos && !isDigit(at - 1) && !isDigit(at + word.size());
}

}  // namespace

ShownGains::ShownGains() {
  if (Director::scene()) scene_ = Director::scene()->weak_from_this();

  // What the first look finds was there before.
  look();
  iconsBefore_ = iconsNow_;
  textsBefore_ = textsNow_;
  flownBefore_ = std::exchange(flown_, {});
  icons_.clear();
  texts_.clear();
}

void ShownGains::look() {
  iconsNow_.clear();
  textsNow_.clear();
  if (Director::scene()) read(*Director::scene(), "");

  for (const auto& [icon, num] : iconsNow_) icons_[icon] = std::max(icons_[icon], num);
  for (auto& [text, count] : textsBefore_) count = std::min(count, textsNow_[text]);  // one that returns counts as new
  for (const auto& [text, count] : textsNow_)
    if (count > textsBefore_[text]) texts_.insert(text);
}

void ShownGains::read(const Node& node, const std::string& path) {
  if (!node.isVisible() || node.isCulled() || node.opacity() == 0 || node.scaleX() == 0) return;
  const std::string ownPath = node.name().empty() ? path : path + "/" + node.name();
  if (auto* text = dynamic_cast<const Text*>(&node)) ++textsNow_[text->text()];

  const bool isIcon = node.parent() && node.child("iconImg") && node.child("numBg");
  if (isIcon) {
    const RewardItem& thing = UIIcon::on(*node.parent()).item();
    const bool isFlying = ownPath.starts_with("/popLayer/room");  // GameLayer::getScaledLayer()
    if (!isFlying) {
      iconsNow_[{ownPath, {thing.power, thing.typeid_}}] += thing.num;
    } else if (!flownBefore_.contains(&node)) {
      flown_.try_emplace(&node, Flying{node.weak_from_this(), thing});
    }
  }

  for (auto& child : node.children()) read(*child, ownPath);
}

std::map<std::string, int64_t> ShownGains::newInPanels(Thing thing) const {
  std::map<std::string, int64_t> panels;
  for (const auto& [icon, num] : icons_) {
    const auto& [path, thingOfIcon] = icon;
    if (thingOfIcon == thing && !iconsBefore_.contains(icon)) panels[panelOf(path)] += num;
  }
  return panels;
}

// Texts tell of a resource by its number, and of everything else by its name.
bool ShownGains::isWritten(Thing thing, int64_t count) const {
  const auto& [kind, type] = thing;
  const double number = double(count);
  std::set<std::string> words{std::to_string(count), StringUtils::formatNumberByK(number),
                              StringUtils::formatNumberByK3(number)};
  if (kind != GamePowerConfig::Resource) words = {RewardManager::getConfigByPowerAndID(kind, type).name};

  return std::ranges::any_of(texts_, [&words](const std::string& text) {
    return std::ranges::any_of(words, [&text](const std::string& word) { return hasWord(text, word); });
  });
}

std::vector<ShownGains::Fault> ShownGains::findFaults(const std::map<int, std::vector<RewardItem>>& gained,
                                                      bool hasLeft) const {
  std::map<Thing, Sum> sums;
  std::map<Thing, int64_t> fought;
  for (const auto& [command, things] : gained) {
    for (const RewardItem& thing : things) {
      // The fight's panel has shown what this answer brings.
      if (command == BattleProxy::END_FIGHT) fought[{thing.power, thing.typeid_}] += thing.num;
      if (isExperience(thing) || command == BattleProxy::END_FIGHT) continue;

      Sum& sum = sums[{thing.power, thing.typeid_}];
      sum.gained += thing.num;
      if (command == kNoCommand) sum.byItself += thing.num;
      sum.isReward |= isReward(command, thing);
      sum.command = std::to_string(command);
    }
  }
  for (const auto& [icon, flying] : flown_)
    if (!isExperience(flying.thing)) sums[{flying.thing.power, flying.thing.typeid_}].flown += flying.thing.num;

  std::vector<Fault> faults;
  for (const auto& [thing, sum] : sums) {
    const std::string fault = faultOf(thing, sum, fought[thing], hasLeft);
    if (fault.empty()) continue;
    faults.push_back({fmt::format("what {} brings {}", sum.command, fault),
                      fmt::format("{} of {} {}, but {} fly", sum.gained, thing.first, thing.second, sum.flown)});
  }
  return faults;
}

std::string ShownGains::faultOf(Thing thing, const Sum& sum, int64_t fought, bool hasLeft) const {
  const std::map<std::string, int64_t> panels = newInPanels(thing);

  if (sum.gained == 0) {
    // What a fight itself brings stands in a panel. What flies after it is the pay of a task that it has completed.
    const bool isTasksPay = fought == sum.flown && panels.empty();
    return isTasksPay ? "" : "flies, but never came";
  }

  // Not all that comes by itself is shown here: the player may have won it on another phone.
  const int64_t least = sum.gained - sum.byItself;
  if (sum.flown >= least && sum.flown < sum.gained) return "";

  if (sum.isReward && sum.flown == 0 && panels.empty() && !isWritten(thing, sum.gained)) return "isn't shown";

  const bool hasClientEnded = scene_.expired();  // then what was still flying is shown anew at the next start
  if (hasClientEnded || sum.flown == 0) return "";
  if (sum.flown != sum.gained) {
    const bool isRepeated = sum.flown % sum.gained == 0;
    return isRepeated ? fmt::format("flies {} times", sum.flown / sum.gained) : "flies with another number";
  }

  // What a door hides is seen behind it before it flies.
  const bool mayStandInPanel =
      hasLeft || sum.command == std::to_string(JingJueCityProxy::OPEN_DOORS) || sum.gained == sum.byItself;
  if (mayStandInPanel) return "";
  std::string alsoIn;
  for (const auto& [panel, num] : panels)
    if (num == sum.gained) alsoIn += " and in " + panel;
  return alsoIn.empty() ? "" : "flies" + alsoIn;
}
