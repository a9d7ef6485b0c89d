// The steps that lead to the client's screens, and through the guide.
#include <fmt/format.h>

#include "component/screen/basic_panel.h"
#include "component/screen/game_base_state.h"
#include "gallery/gallery_module.h"
#include "game/guide_manager.h"
#include "game/module_jump_manager.h"
#include "game/modules/army.h"
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/world/world_proxy.h"
#include "game/world_layout.h"
#include "platform/scene/director.h"
#include "platform/scene/screen.h"
#include "play/client.h"
#include "play/play.h"
#include "play/widgets.h"
#include "play/words.h"

namespace {

// A touch anywhere goes on with the guide, but the player must see where its hand points.
bool isHandSeen() {
  BasicPanel* guide = Client::panel("GuidePanel");
  const Node* hand = guide ? guide->getPanelRoot().child("marker") : nullptr;
  if (!hand || !hand->isVisible()) return true;  // it points at nothing
  return Screen::contains(hand->worldPosition());
}

// The button that closes a panel over the guide. Empty: no panel lies there.
std::string buttonOverGuide() {
  for (std::string_view button : {"DramaPanel btnSkip", "HeroGetPanel btnSure", "BattleResultPanel mainPanel/exitBtn",
                                  "BattlePanel downPanel/skipBtn"}) {
    const std::string panel(button.substr(0, button.find(' ')));
    if (Client::panel(panel)) return std::string(button);
  }
  return {};
}

}  // namespace

void Play::open(Words& words) {
  const std::string module = words.takeWord("a module");
  const std::string page = words.isAtEnd() ? "" : words.takeWord("a page");
  if (!Director::isOpen()) throw Failed{"a running client", "none: start begins one"};

  ModuleRegistry& modules = GameBaseState::current().getModules();
  if (module.starts_with("Gallery")) addGallery(modules);
  if (std::ranges::count(modules.getNames(), module) == 0) throw Failed{"a module of src/game/modules", module};
  GameUi::current().openModule(ModuleOpenMsg{module, {page, {}}});
  frame();
}

void Play::close(Words& words) {
  GameUi::current().closeModule({words.takeWord("a module")});
  frame();
}

// ---- the world map

void Play::go(Words& words) {
  ModuleJumpManager::showTile(words.takeTile());
  frame();
}

// Prepares an attack as the world map does.
void Play::attack(Words& words) {
  const WorldTile tile = words.takeTile();
  const Row point = WorldLayout::getTileByPos(tile.x, tile.y).config();
  GameUi::current().openModule(Modules::TeamModule,
                               {.target = TeamOpen::Target::WORLD,
                                .tile = tile,
                                .owner = proxy<WorldProxy>().ownerOf(tile),
                                .otherCityStr = std::string(point.text("name")),
                                .subBattleType = std::max(1, WorldProxy::getSubBattleType(point.num("level")))});
  frame();
}

void Play::station(Words& words) {
  GameUi::current().openModule(Modules::StationModule, words.takeTile());
  frame();
}

// ---- the guide

void Play::guide(Words& words) {
  const int id = int(words.takeNumber("a guide"));
  if (!GuideManager::trigger(id, GuideManager::IfSeen::REPEAT)) throw Failed{"the guide to start", "that it can't"};
  frame();
}

void Play::follow(Words& words) {
  const bool isDrumming = words.takeIfNext("drumming");
  const int until = int(words.takeNumberIfNext().value_or(0));  // 0: to the guide's end
  const double pause = isDrumming ? 0.13 : 0.3;                 // s between two taps
  constexpr double patience = 60;                               // s for a step
  constexpr double slideIn = 2;                                 // s until the hand has come

  int last = 0;
  double waited = 0;
  while (GuideManager::isStartGuide()) {
    const int step = GuideManager::getStep().num("step", last);
    if (until != 0 && step >= until) return;

    if (step != last) waited = 0;
    last = step;
    waited += pause;
    if (waited > patience) throw Failed{fmt::format("the guide to go on from step {}", step), namesShown()};
    if (waited > slideIn && !isHandSeen())
      throw Failed{"a hand that is seen", fmt::format("one beyond the screen, at {}", step)};

    try {
      tapForGuide(isDrumming);
    } catch (const Failed&) {  // the widget is on its way in or out
    }
    passTime(pause);
  }
  if (until != 0) throw Failed{fmt::format("the guide at step {}", until), fmt::format("its end after {}", last)};
}

// Taps anywhere: the guide then presses what it points at. A panel over it is closed first, by its own button.
void Play::tapForGuide(bool isDrumming) {
  std::string target = buttonOverGuide();
  if (target.empty()) {
    target = "320 300";
  } else if (isDrumming) {  // taps there at once, without waiting until the button can take it
    Words button(target);
    const Vec2 middle = middleOf(findWidget(button));
    target = fmt::format("{:.0f} {:.0f}", middle.x, middle.y);
  }

  Words words(target);
  tap(words);
}
