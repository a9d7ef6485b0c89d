#include "monkey/seen.h"

#include <fmt/format.h>

#include <algorithm>
#include <regex>

#include "component/screen/basic_panel.h"
#include "platform/scene/button.h"
#include "platform/scene/effect.h"
#include "platform/scene/scroll_view.h"
#include "play/client.h"

namespace {

// What read() notes of a text's colour. Its digits tell no time.
bool isColour(const std::string& noted) { return noted.starts_with("colour"); }

}  // namespace

Seen Seen::now() {
  Seen seen;
  for (BasicPanel* panel : Client::panels()) read(panel->getPanelRoot(), "", seen.said_[std::string(panel->getName())]);
  return seen;
}

Seen Seen::nowWithoutSeconds() {
  static const std::regex seconds("[0-9]+(m|分|s|秒)|:[0-9][0-9]$");
  Seen seen = now();
  for (auto& [panel, words] : seen.said_)
    for (Words& one : words) one.text = std::regex_replace(one.text, seconds, "#");
  return seen;
}

std::set<std::string> Seen::timesUp() const {
  static const std::regex none("(^|[^0-9a-z:分钟])(00:00:00|(0h)?(0m)?0s|(0分钟?)?0秒)$");
  std::set<std::string> widgets;
  for (const auto& [panel, words] : said_) {
    for (const Words& one : words) {
      if (!isColour(one.text) && std::regex_search(one.text, none)) widgets.insert(panel + " " + one.widget);
    }
  }
  return widgets;
}

std::map<std::string, int> Seen::timesLeft() const {
  constexpr int minute = 60;
  constexpr int hour = 60 * minute;
  constexpr int day = 24 * hour;
  static const std::regex clock("(([0-9]+):)?([0-9]{2}):([0-9]{2})$");
  static const std::regex part("([0-9]+)(d|天|h|小时|m|分|s|秒)");
  static const std::map<std::string, int> units{{"d", day},    {"天", day},    {"h", hour}, {"小时", hour},
                                                {"m", minute}, {"分", minute}, {"s", 1},    {"秒", 1}};
  auto secondsIn = [&](const std::string& text) {
    if (std::smatch at; std::regex_search(text, at, clock))
      return std::atoi(at[2].str().c_str()) * hour + std::stoi(at[3]) * minute + std::stoi(at[4]);
    int seconds = 0;
    for (std::sregex_iterator at(text.begin(), text.end(), part), end; at != end; ++at)
      seconds += std::atoi((*at)[1].str().c_str()) * units.at((*at)[2]);
    return seconds;
  };
  std::map<std::string, int> all;
  for (const auto& [panel, words] : said_) {
    for (const Words& one : words) {
      const int seconds = isColour(one.text) ? 0 : secondsIn(one.text);
      if (seconds <= 0) continue;
      auto [known, isNew] = all.try_emplace(panel + " " + one.widget, seconds);
      known->second = std::min(known->second, seconds);
    }
  }
  return all;
}

Json Seen::asJson() const {
  static const std::regex place("^picture [0-9]+ [0-9]+");  // on its texture, by which pictures were needed first
  Json all = Json::object();
  for (const auto& [panel, words] : said_) {
    Json& said = all[panel] = Json::array();
    for (const Words& one : words) said.push_back({one.widget, std::regex_replace(one.text, place, "picture")});
  }
  return all;
}

// Rows of a list, and parts that are numbered, count as one widget.
void Seen::read(const Node& node, const std::string& path, std::vector<Words>& into) {
  static const std::regex numbers("[0-9]+");
  static const std::set<std::string> others{"chatPanel", "barrage", "ChatPanel"};  // here others talk on
  if (dynamic_cast<const Effect*>(&node)) return;
  if (!node.isVisible() || node.isCulled() || node.opacity() == 0 || others.contains(node.name())) return;
  std::string here = path;
  if (!node.name().empty()) here += (path.empty() ? "" : "/") + std::regex_replace(node.name(), numbers, "#");
  auto add = [&](std::string text) { into.push_back({here, std::move(text)}); };
  if (auto* text = dynamic_cast<const Text*>(&node); text && !text->text().empty()) {
    add(text->text());
    add(fmt::format("colour {:02x}{:02x}{:02x} of {}", text->color().r, text->color().g, text->color().b,
                    text->text()));
  }
  if (auto* box = dynamic_cast<const CheckBox*>(&node)) add(box->isSelected() ? "ticked" : "not ticked");
  if (auto* bar = dynamic_cast<const ProgressBar*>(&node)) add(fmt::format("filled {:.0f}%", bar->percent()));
  if (auto* sprite = dynamic_cast<const Sprite*>(&node); sprite && sprite->frame()) {
    const Frame& frame = sprite->frame();
    add(fmt::format("picture {} {} {} {}", frame.pixels.x, frame.pixels.y, frame.pixels.width, frame.pixels.height));
  }
  if (node.tint().r != 255) add(fmt::format("tint {}", node.tint().r));
  if (auto* view = dynamic_cast<const ScrollView*>(&node))
    add(fmt::format("scrolled {:.0f} {:.0f}", view->inner().x(), view->inner().y() + view->inner().height()));
  // Rows are read from the top, in whatever order a list has made them.
  std::vector<const Node*> children;
  for (auto& child : node.children()) children.push_back(child.get());
  if (dynamic_cast<const ScrollView*>(node.parent()))
    std::ranges::stable_sort(children, {}, [](const Node* row) { return std::pair(-row->box().top(), row->box().x); });
  for (const Node* child : children) read(*child, here, into);
}

std::vector<Seen::Words> Seen::without(const std::vector<Words>& all, std::vector<Words> others) {
  std::vector<Words> rest;
  for (const Words& one : all) {
    auto same = std::ranges::find(others, one);
    if (same == others.end()) {
      rest.push_back(one);
    } else {
      others.erase(same);
    }
  }
  return rest;
}

std::set<std::string> Seen::comings(const Seen& before, const Seen& after) {
  std::set<std::string> panels;
  for (auto [one, other] : {std::pair(&before, &after), std::pair(&after, &before)}) {
    for (const auto& [panel, words] : one->said_)
      if (!other->said_.contains(panel)) panels.insert(panel);
  }
  return panels;
}

std::set<std::string> Seen::moving(const Seen& before, const Seen& after) {
  std::set<std::string> widgets = comings(before, after);
  for (const auto& [panel, words] : after.said_) {
    auto was = before.said_.find(panel);
    if (was == before.said_.end()) continue;
    for (const auto& part : {without(was->second, words), without(words, was->second)})
      for (const Words& one : part) widgets.insert(panel + " " + one.widget);
  }
  return widgets;
}

std::vector<Seen::Change> Seen::changes(const Seen& before, const Seen& after, const std::set<std::string>& restless) {
  std::vector<Change> all;
  for (const std::string& panel : comings(before, after)) {
    if (!restless.contains(panel))
      all.push_back({panel, "as a whole", "", after.said_.contains(panel) ? "shown" : "gone"});
  }
  for (const auto& [panel, words] : after.said_) {
    auto was = before.said_.find(panel);
    if (was == before.said_.end()) continue;
    // If the name in a row changes by itself, the row shows another thing each time, so none of its widgets is steady.
    auto isSteady = [&, &name = panel](const Words& one) {
      const std::string widget = name + " " + one.widget;
      return !restless.contains(widget) && !restless.contains(widget.substr(0, widget.rfind('/')) + "/nameTxt");
    };
    std::vector<Words> gone = without(was->second, words);
    std::vector<Words> come = without(words, was->second);
    std::erase_if(gone, [&](const Words& one) { return !isSteady(one); });
    std::erase_if(come, [&](const Words& one) { return !isSteady(one); });
    if (gone.empty() && come.empty()) {
      std::vector<Words> old = was->second;
      std::vector<Words> now = words;
      for (std::vector<Words>* some : {&old, &now})
        std::erase_if(*some, [&](const Words& one) { return !isSteady(one); });
      if (auto [one, other] = std::ranges::mismatch(old, now); one != old.end())
        all.push_back({panel, one->widget + " in another order", one->text, other->text});
      continue;
    }
    const std::string& widget = (gone.empty() ? come : gone).front().widget;
    auto say = [&widget](const std::vector<Words>& some) {
      std::string text;
      for (const Words& one : some)
        if (one.widget == widget) text += (text.empty() ? "" : " | ") + one.text;
      return text;
    };
    all.push_back({panel, widget, say(gone), say(come)});
  }
  return all;
}
