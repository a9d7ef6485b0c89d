#include "monkey/shown_gains.h"

#include <fmt/format.h>

#include <utility>

#include "component/widget/ui_icon.h"
#include "framework/string_utils.h"
#include "game/player_power_define.h"
#include "game/reward_manager.h"
#include "platform/scene/director.h"
#include "platform/scene/text.h"

namespace {

std::string panelOf(const std::string& path) {  // layer, module and panel
  size_t end = 0;
  for (int names = 0; names < 3 && end != path.npos; ++names) end = path.find('/', end + 1);
  return path.substr(0, end);
}

constexpr int kFightWatched = 50001;  // sent after a fight; its answer brings what the fight's panel has shown

// Things of other kinds come silently.
bool isEverShown(const RewardItem& thing) {
  return RewardManager::getConfigByPowerAndID(thing.power, thing.typeid_).row.num("showControl", 0) == 1;
}

// What comes by itself, was ordered or bought, or is paid back is no reward. Training shows a rising soldier instead.
bool isReward(int command, const RewardItem& thing) {
  constexpr int byItself = 0, login = 20000, energy = 20011, crusadeEnergy = 20018, troop = 230025;
  constexpr int cancelledUpgrade = 280003, orderDone = 280007, cancelledOrder = 280008, orderSpedUp = 280009;
  static const std::set<int> others{byItself,         login,     energy,         crusadeEnergy, troop,
                                    cancelledUpgrade, orderDone, cancelledOrder, orderSpedUp};
  return !others.contains(command) && thing.power != GamePowerConfig::LimitActivityItem && isEverShown(thing);
}

bool isExperience(const RewardItem& thing) {  // it turns into levels
  return thing.power == GamePowerConfig::Resource && thing.typeid_ == PlayerPowerDefine::POWER_exp;
}

}  // namespace

ShownGains::ShownGains() {
  if (Director::scene()) scene_ = Director::scene()->weak_from_this();
  look();
  iconsBefore_ = iconsNow_;
  textsBefore_ = textsNow_;
  icons_.clear();
  texts_.clear();
  flownBefore_ = std::exchange(flown_, {});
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
  const std::string here = node.name().empty() ? path : path + "/" + node.name();
  if (auto* text = dynamic_cast<const Text*>(&node)) ++textsNow_[text->text()];
  if (node.parent() && node.child("iconImg") && node.child("numBg")) {
    const RewardItem& thing = UIIcon::on(*node.parent()).item();
    const bool isFlying = here.starts_with("/popLayer/room");  // GameLayer::getScaledLayer()
    if (!isFlying) {
      iconsNow_[{here, {thing.power, thing.typeid_}}] += thing.num;
    } else if (!flownBefore_.contains(&node)) {
      flown_.try_emplace(&node, Flying{node.weak_from_this(), thing});
    }
  }
  for (auto& child : node.children()) read(*child, here);
}

std::map<std::string, int64_t> ShownGains::panelsWith(Thing thing) const {
  std::map<std::string, int64_t> panels;
  for (const auto& [icon, num] : icons_)
    if (icon.second == thing && !iconsBefore_.contains(icon)) panels[panelOf(icon.first)] += num;
  return panels;
}

// Texts tell of a resource by its number, and of everything else by its name.
bool ShownGains::isSaid(Thing thing, int64_t count) const {
  const double n = double(count);
  std::set<std::string> words{std::to_string(count), StringUtils::formatNumberByK(n), StringUtils::formatNumberByK3(n)};
  if (thing.first != GamePowerConfig::Resource)
    words = {RewardManager::getConfigByPowerAndID(thing.first, thing.second).name};
  auto isDigit = [](const std::string& text, size_t at) { return at < text.size() && std::isdigit(text[at]); };
  return std::ranges::any_of(texts_, [&](const std::string& text) {
    return std::ranges::any_of(words, [&](const std::string& word) {
      const size_t at = text.find(word);
      return at != text.npos && !isDigit(text, at - 1) && !isDigit(text, at + word.size());
    });
  });
}

std::vector<ShownGains::Wrong> ShownGains::compare(const std::map<int, std::vector<RewardItem>>& gained,
                                                   bool hasLeft) const {
  struct Sum {
    int64_t gained = 0, byItself = 0, flown = 0;
    bool isReward = false;
    std::string by = "nothing";
  };
  std::map<Thing, Sum> sums;
  std::map<Thing, int64_t> fought;
  for (const auto& [command, things] : gained) {
    for (const RewardItem& thing : things) {
      if (command == kFightWatched) fought[{thing.power, thing.typeid_}] += thing.num;
      if (isExperience(thing) || command == kFightWatched) continue;
      Sum& sum = sums[{thing.power, thing.typeid_}];
      sum.gained += thing.num;
      if (command == 0) sum.byItself += thing.num;
      sum.isReward |= isReward(command, thing);
      sum.by = std::to_string(command);
    }
  }
  for (const auto& [icon, flying] : flown_)
    if (!isExperience(flying.thing)) sums[{flying.thing.power, flying.thing.typeid_}].flown += flying.thing.num;
  static const std::string behindDoors = "230047";  // he sees it behind a door before it flies
  std::vector<Wrong> all;
  for (const auto& [thing, sum] : sums) {
    const auto panels = panelsWith(thing);
    std::string shown;  // panels that show just this number
    for (const auto& [panel, num] : panels)
      if (num == sum.gained) shown += " and in " + panel;
    std::string how;
    // What a fight itself brings stands in a panel. What flies after it is the pay of a task that it has completed.
    const bool isTasksPay = fought[thing] == sum.flown && panels.empty();
    if (sum.gained == 0 && isTasksPay) continue;
    if (sum.gained == 0) {
      how = "flies, but never came";
    } else if (sum.flown >= sum.gained - sum.byItself && sum.flown < sum.gained) {
      continue;  // not all that comes by itself is shown here: he may have won it on another phone
    } else if (sum.isReward && sum.flown == 0 && panels.empty() && !isSaid(thing, sum.gained)) {
      how = "isn't shown";
    } else if (scene_.expired()) {  // what was still flying when the client ended is told anew
      continue;
    } else if (sum.flown != 0 && sum.flown % sum.gained == 0 && sum.flown != sum.gained) {
      how = fmt::format("flies {} times", sum.flown / sum.gained);
    } else if (sum.flown != 0 && sum.flown != sum.gained) {
      how = "flies with another number";
    } else if (sum.flown != 0 && !shown.empty() && !hasLeft && sum.by != behindDoors && sum.gained != sum.byItself) {
      how = "flies" + shown;
    }
    if (!how.empty()) {
      all.push_back({fmt::format("what {} brings {}", sum.by, how),
                     fmt::format("{} of {} {}, but {} fly", sum.gained, thing.first, thing.second, sum.flown)});
    }
  }
  return all;
}
