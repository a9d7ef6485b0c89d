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
bool isColour(const std::string& text) { return text.starts_with("colour"); }

int secondsIn(const std::string& text) {
  constexpr int minute = 60, hour = 60 * minute, day = 24 * hour;
  static const std::regex clock("(([0-9]+):)?([0-9]{2}):([0-9]{2})$");
  if (std::smatch part; std::regex_search(text, part, clock))
    return std::atoi(part[2].str().c_str()) * hour + std::stoi(part[3]) * minute + std::stoi(part[4]);

  static const std::regex numberAndUnit("([0-9]+)(d|天|h|小时|m|分|s|秒)");
  static const std::map<std::string, int> units{{"d", day},    {"天", day},    {"h", hour}, {"小时", hour},
                                                {"m", minute}, {"分", minute}, {"s", 1},    {"秒", 1}};
  int seconds = 0;
  for (std::sregex_iterator part(text.begin(), text.end(), numberAndUnit), end; part != end; ++part)
    seconds += std::atoi((*part)[1].str().c_str()) * units.at((*part)[2]);
  return seconds;
}

}  // namespace

Seen Seen::now() {
  Seen seen;
  for (BasicPanel* panel : Client::panels()) {
    std::vector<Words>& words = seen.panels_[std::string(panel->getName())];
    read(panel->getPanelRoot(), "", words);
  }
  return seen;
}

Seen Seen::nowWithoutSeconds() {
  static const std::regex seconds("[0-9]+(m|分|s|秒)|:[0-9][0-9]$");
  Seen seen = now();
  for (auto& [panel, allWords] : seen.panels_)
    for (Words& words : allWords) words.text = std::regex_replace(words.text, seconds, "#");
  return seen;
}

std::set<std::string> Seen::countdownsAtZero() const {
  static const std::regex zero("(^|[^0-9a-z:分钟])(00:00:00|(0h)?(0m)?0s|(0分钟?)?0秒)$");
  std::set<std::string> widgets;
  for (const auto& [panel, allWords] : panels_) {
    for (const Words& words : allWords) {
      if (!isColour(words.text) && std::regex_search(words.text, zero)) widgets.insert(panel + " " + words.widget);
    }
  }
  return widgets;
}

std::map<std::string, int> Seen::secondsLeft() const {
  std::map<std::string, int> shortest;
  for (const auto& [panel, allWords] : panels_) {
    for (const Words& words : allWords) {
      const int seconds = isColour(words.text) ? 0 : secondsIn(words.text);
      if (seconds <= 0) continue;
      auto [known, isNew] = shortest.try_emplace(panel + " " + words.widget, seconds);
      known->second = std::min(known->second, seconds);
    }
  }
  return shortest;
}

Json Seen::asJson() const {
  static const std::regex place("^picture [0-9]+ [0-9]+");  // on its texture, by which pictures were needed first
  Json all = Json::object();
  for (const auto& [panel, allWords] : panels_) {
    Json& said = all[panel] = Json::array();
    for (const Words& words : allWords)
      said.push_back({words.widget, std::regex_replace(words.text, place, "picture")});
  }
  return all;
}

// Rows of a list, and parts that are numbered, count as one widget.
void Seen::read(const Node& node, const std::string& path, std::vector<Words>& into) {
  static const std::set<std::string> chats{"chatPanel", "barrage", "ChatPanel"};  // here others talk on
  if (dynamic_cast<const Effect*>(&node) || chats.contains(node.name())) return;
  if (!node.isVisible() || node.isCulled() || node.opacity() == 0) return;

  static const std::regex numbers("[0-9]+");
  std::string ownPath = path;
  if (!node.name().empty()) ownPath += (path.empty() ? "" : "/") + std::regex_replace(node.name(), numbers, "#");

  auto add = [&](std::string text) { into.push_back({ownPath, std::move(text)}); };
  if (auto* text = dynamic_cast<const Text*>(&node); text && !text->text().empty()) {
    const Color ink = text->color();
    add(text->text());
    add(fmt::format("colour {:02x}{:02x}{:02x} of {}", ink.r, ink.g, ink.b, text->text()));
  }
  if (auto* box = dynamic_cast<const CheckBox*>(&node)) add(box->isSelected() ? "ticked" : "not ticked");
  if (auto* bar = dynamic_cast<const ProgressBar*>(&node)) add(fmt::format("filled {:.0f}%", bar->percent()));
  if (auto* sprite = dynamic_cast<const Sprite*>(&node); sprite && sprite->frame()) {
    const auto& pixels = sprite->frame().pixels;
    add(fmt::format("picture {} {} {} {}", pixels.x, pixels.y, pixels.width, pixels.height));
  }
  if (node.tint().r != 255) add(fmt::format("tint {}", node.tint().r));
  if (auto* view = dynamic_cast<const ScrollView*>(&node))
    add(fmt::format("scrolled {:.0f} {:.0f}", view->inner().x(), view->inner().y() + view->inner().height()));

  std::vector<const Node*> children;
  for (auto& child : node.children()) children.push_back(child.get());
  // Rows are read from the top, in whatever order a list has made them.
  const bool areRows = dynamic_cast<const ScrollView*>(node.parent());
  if (areRows)
    std::ranges::stable_sort(children, {}, [](const Node* row) { return std::pair(-row->box().top(), row->box().x); });
  for (const Node* child : children) read(*child, ownPath, into);
}

// ---- differences

std::vector<Seen::Words> Seen::without(const std::vector<Words>& all, std::vector<Words> others) {
  std::vector<Words> rest;
  for (const Words& words : all) {
    auto same = std::ranges::find(others, words);
    if (same == others.end()) {
      rest.push_back(words);
    } else {
      others.erase(same);
    }
  }
  return rest;
}

std::set<std::string> Seen::panelsThatCameOrWent(const Seen& before, const Seen& after) {
  std::set<std::string> panels;
  for (const auto& [panel, words] : before.panels_)
    if (!after.panels_.contains(panel)) panels.insert(panel);
  for (const auto& [panel, words] : after.panels_)
    if (!before.panels_.contains(panel)) panels.insert(panel);
  return panels;
}

std::set<std::string> Seen::differing(const Seen& before, const Seen& after) {
  std::set<std::string> widgets = panelsThatCameOrWent(before, after);
  for (const auto& [panel, now] : after.panels_) {
    auto found = before.panels_.find(panel);
    if (found == before.panels_.end()) continue;
    const std::vector<Words>& old = found->second;
    for (const Words& gone : without(old, now)) widgets.insert(panel + " " + gone.widget);
    for (const Words& come : without(now, old)) widgets.insert(panel + " " + come.widget);
  }
  return widgets;
}

std::vector<Seen::Change> Seen::changes(const Seen& before, const Seen& after, const std::set<std::string>& restless) {
  std::vector<Change> all;
  for (const std::string& panel : panelsThatCameOrWent(before, after)) {
    const bool hasCome = after.panels_.contains(panel);
    if (!restless.contains(panel)) all.push_back({panel, "as a whole", "", hasCome ? "shown" : "gone"});
  }
  for (const auto& [panel, now] : after.panels_) {
    auto old = before.panels_.find(panel);
    if (old == before.panels_.end()) continue;
    if (const auto change = firstChange(panel, old->second, now, restless)) all.push_back(*change);
  }
  return all;
}

std::optional<Seen::Change> Seen::firstChange(const std::string& panel, std::vector<Words> before,
                                              std::vector<Words> after, const std::set<std::string>& restless) {
  // If the name in a row changes by itself, the row shows another thing each time, so none of its widgets is steady.
  auto isRestless = [&](const Words& words) {
    const std::string widget = panel + " " + words.widget;
    const std::string nameInRow = widget.substr(0, widget.rfind('/')) + "/nameTxt";
    return restless.contains(widget) || restless.contains(nameInRow);
  };
  std::erase_if(before, isRestless);
  std::erase_if(after, isRestless);

  const std::vector<Words> gone = without(before, after);
  const std::vector<Words> come = without(after, before);
  if (gone.empty() && come.empty()) {
    const auto [old, now] = std::ranges::mismatch(before, after);
    if (old == before.end()) return {};
    return Change{panel, old->widget + " in another order", old->text, now->text};
  }

  const std::string& widget = (gone.empty() ? come : gone).front().widget;
  auto textsOf = [&widget](const std::vector<Words>& allWords) {
    std::string texts;
    for (const Words& words : allWords)
      if (words.widget == widget) texts += (texts.empty() ? "" : " | ") + words.text;
    return texts;
  };
  return Change{panel, widget, textsOf(gone), textsOf(come)};
}
