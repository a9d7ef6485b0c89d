#include "play/play.h"

#include <SDL2/SDL.h>
#include <fmt/format.h>

#include <charconv>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <utility>

#include "component/screen/basic_panel.h"
#include "component/screen/game_base_state.h"
#include "component/screen/overlays.h"
#include "framework/config_data_manager.h"
#include "gallery/gallery_module.h"
#include "game/game_config.h"
#include "game/guide_manager.h"
#include "game/module_jump_manager.h"
#include "game/modules/army.h"
#include "game/phone_event.h"
#include "game/proxy/army/march_proxy.h"
#include "game/proxy/basic_proxy.h"
#include "game/proxy/world/world_proxy.h"
#include "game/world_layout.h"
#include "local_server/game_server.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/core/files.h"
#include "platform/core/read_number.h"
#include "platform/scene/digit_label.h"
#include "platform/scene/director.h"
#include "platform/scene/edit_box.h"
#include "platform/scene/image_file.h"
#include "platform/scene/painted_pictures.h"
#include "platform/scene/screen.h"
#include "platform/scene/scroll_view.h"
#include "platform/scene/texture.h"
#include "platform/scene/touch.h"
#include "play/client.h"
#include "support/folders.h"
#include "support/text_check.h"

namespace {

constexpr double kPress = 0.1;  // s that a finger rests where it taps

std::string joined(const std::vector<std::string>& all) {
  std::string text;
  for (auto& one : all) text += (text.empty() ? "" : ", ") + one;
  return text.empty() ? "nothing" : text;
}

// "listView[2]/useBtn": the button of that name in the third row of the list.
Node& find(Node& root, std::string_view path) {
  Node* at = &root;
  while (!path.empty()) {
    std::string_view piece = path.substr(0, path.find('/'));
    std::string_view name = piece.substr(0, piece.find('['));
    path.remove_prefix(std::min(path.size(), piece.size() + 1));
    Node* next = at->lookUp(name);
    if (!next) {
      std::vector<std::string> names;
      for (auto& child : at->content().children()) names.push_back(child->name());
      throw Failed{fmt::format("{} in {}", name, at->name()), joined(names)};
    }
    at = next;
    if (name.size() == piece.size()) continue;
    int row = -1;
    std::from_chars(piece.data() + name.size() + 1, piece.data() + piece.size(), row);
    auto* list = dynamic_cast<ListView*>(at);
    if (!list) throw Failed{fmt::format("{} to be a list", name), "another kind of widget"};
    at = list->item(row);
    if (!at) throw Failed{std::string(piece), fmt::format("{} rows, of which this one is not in view", list->count())};
  }
  return *at;
}

// A touch anywhere goes on with the guide, but the player must see where its hand points.
bool isHandSeen() {
  BasicPanel* guide = Client::panel("GuidePanel");
  const Node* hand = guide ? guide->getPanelRoot().child("marker") : nullptr;
  const Size seen = Screen::size();
  return !hand || !hand->isVisible() || Rect{0, 0, seen.width, seen.height}.contains(hand->worldPosition());
}

// What is hidden, the widget itself or something that it is in. Empty: it can be seen.
std::string hiddenPart(const Node& node) {
  for (const Node* n = &node; n; n = n->parent())
    if (!n->isVisible()) return pathOf(*n);
  return {};
}

// Some widgets put several pieces in the place of a layout's text: all of them together are the text.
std::string piecesOf(const Node& node) {
  std::string all;
  for (auto& child : node.children()) {
    if (child->isVisible()) {
      auto* text = dynamic_cast<const Text*>(child.get());
      all += text ? text->text() : piecesOf(*child);
    }
  }
  return all;
}

std::string shownText(const Node& node) {
  if (auto* text = dynamic_cast<const Text*>(&node)) return text->text().empty() ? piecesOf(*text) : text->text();
  if (auto* digits = dynamic_cast<const DigitLabel*>(&node)) return digits->text();
  if (auto* box = dynamic_cast<const EditBox*>(&node)) return box->text();
  for (auto& child : node.children()) {
    if (child->isVisible())
      if (std::string text = shownText(*child); !text.empty()) return text;
  }
  return {};
}

// All that can be read in a widget.
std::string wordsIn(const Node& node) {
  std::string all;
  for (auto& child : node.children()) {
    if (!child->isVisible()) continue;
    std::string words = dynamic_cast<const Text*>(child.get()) ? shownText(*child) : wordsIn(*child);
    if (!words.empty()) all += (all.empty() ? "" : " ") + words;
  }
  return all;
}

void pressKey(SDL_Keycode code) {
  for (auto kind : {SDL_KEYDOWN, SDL_KEYUP}) {
    SDL_Event event{};
    event.type = kind;
    event.key.keysym.sym = code;
    SDL_PushEvent(&event);
  }
}

// Whether the source has a panel of this name, as a class or a NAME: the client only knows panels that it has built.
bool hasCode(const std::string& panel) {
  static std::set<std::string> known;
  if (known.contains(panel)) return true;
  for (const char* folder : {"src", "tests/gallery", "tests/play"}) {
    for (const auto& file : std::filesystem::recursive_directory_iterator(inSource(folder))) {
      if (!file.is_regular_file()) continue;
      const std::string code = Files::readFile(file.path().string());
      for (const std::string& way : {"class " + panel + ' ', "struct " + panel + ' ', "NAME = \"" + panel + '"'})
        if (code.find(way) != code.npos) return known.insert(panel).second;
    }
  }
  return false;
}

struct FailedInside {  // a step has failed in a file that another one plays
  std::string failure;
};

// The whole text, or a part of it behind "~".
bool matches(std::string_view text, std::string_view expected) {
  return expected.starts_with('~') ? text.find(expected.substr(1)) != text.npos : text == expected;
}

}  // namespace

// The words of a line, taken one after the other.
class Play::Words {
 public:
  explicit Words(std::string_view line) : left_(line) { skipSpaces(); }

  bool atEnd() const { return left_.empty(); }
  std::string word(const char* what) {
    if (atEnd()) throw Failed{what, "the end of the line"};
    std::string word(left_.substr(0, left_.find(' ')));
    left_.remove_prefix(word.size());
    skipSpaces();
    return word;
  }
  std::string rest() { return std::string(std::exchange(left_, {})); }
  std::optional<double> number() {  // takes no word when the next one is no number
    Words ahead = *this;
    if (ahead.atEnd()) return {};
    std::string word = ahead.word("");
    double value = 0;
    auto [end, error] = readNumber(word.data(), word.data() + word.size(), value);
    if (error != std::errc() || end != word.data() + word.size()) return {};
    *this = ahead;
    return value;
  }
  bool take(std::string_view expected) {  // takes no word when the next one is another
    Words ahead = *this;
    bool isNext = !ahead.atEnd() && ahead.word("") == expected;
    if (isNext) *this = ahead;
    return isNext;
  }
  float need(const char* what) {
    if (auto value = number()) return float(*value);
    throw Failed{what, atEnd() ? "the end of the line" : std::string(left_)};
  }

 private:
  void skipSpaces() { left_.remove_prefix(std::min(left_.find_first_not_of(' '), left_.size())); }
  std::string_view left_;
};

struct Play::Command {
  std::string_view name;
  void (Play::*run)(Words&);
};
const Play::Command Play::commands[] = {
    {"frame", &Play::setFrame}, {"start", &Play::start},     {"wait", &Play::pass},
    {"open", &Play::open},      {"attack", &Play::attack},   {"station", &Play::station},
    {"go", &Play::go},          {"close", &Play::close},     {"tap", &Play::tap},
    {"press", &Play::press},    {"guide", &Play::guide},     {"follow", &Play::follow},
    {"drag", &Play::drag},      {"pinch", &Play::pinch},     {"rest", &Play::rest},
    {"scroll", &Play::scroll},  {"hold", &Play::hold},       {"type", &Play::type},
    {"key", &Play::key},        {"expect", &Play::expect},   {"server", &Play::server},
    {"shot", &Play::shot},      {"play", &Play::playFile},   {"phone", &Play::phone},
    {"resize", &Play::resize},  {"account", &Play::account}, {}};
const Play::Command Play::expectations[] = {
    {"shown", &Play::expectShown},     {"hidden", &Play::expectHidden},   {"text", &Play::expectText},
    {"message", &Play::expectMessage}, {"sent", &Play::expectSent},       {"unsent", &Play::expectUnsent},
    {"asked", &Play::expectAsked},     {"unasked", &Play::expectUnasked}, {}};
const Play::Command Play::serverCommands[] = {
    {"answer", &Play::serverAnswer}, {"push", &Play::serverPush},         {"ask", &Play::serverAsk},
    {"give", &Play::serverGive},     {"drop", &Play::serverDrop},         {"silent", &Play::serverSilent},
    {"late", &Play::serverLate},     {"page", &Play::serverPage},         {"day", &Play::serverDay},
    {"local", &Play::serverLocal},   {"activity", &Play::serverActivity}, {}};

Play::Time::Time() {
  if (Clock::steppedByHand()) return;
  setenv("TZ", "CST-8", 1);
  Clock::stepByHand(1'772'589'600);  // Wednesday, 4 March 2026, 10:00
}

Play::Play() {
  PaintedPictures::onSlow = [](std::string_view name) {
    reportFault(
        fmt::format("ui/painted.txt lacks {}: phones show black until they have painted it", pictureStem(name)));
  };
}
Play::~Play() { LocalServer::setCurrent(nullptr); }

// What could be read after each step, to be compared with another commit's.
void Play::writeWords(int line) const {
  const char* folder = std::getenv("PLAY_WORDS");
  if (!folder) return;
  std::filesystem::create_directories(folder);
  std::ofstream out(std::filesystem::path(folder) / std::filesystem::path(file_).filename(), std::ios::app);
  for (const std::string& name : Client::shownPanels()) {
    if (BasicPanel* panel = Client::panel(name))
      out << line << ' ' << name << ": " << wordsIn(panel->getPanelRoot()) << '\n';
  }
}

std::string Play::run(const std::string& file) {
  file_ = file;
  std::ifstream lines(file);
  return lines ? carryOut(lines) : file + ": cannot be read";
}

std::string Play::runSteps(const std::string& steps) {
  file_ = "steps";
  std::istringstream lines(steps);
  return carryOut(lines);
}

std::string Play::carryOut(std::istream& lines) {
  const std::string file = file_;  // a step may play another one
  std::string line;
  for (int number = 1; std::getline(lines, line); ++number) {
    while (!line.empty() && (line.back() == '\r' || line.back() == ' ')) line.pop_back();
    if (line.empty() || line[0] == '#') continue;
    try {
      Words words(line);
      carryOut(commands, words);
      if (Director::isOpen() && !onHeld) {  // time passes without pictures, but each step shows its outcome
        if (std::getenv("PLAY_SHOTS")) {
          Director::draw();
        } else {
          Director::prepareToDraw();
        }
        writeWords(number);
      }
      if (auto faults = takeFaults(); !faults.empty()) throw Failed{"no fault", joined(faults)};
      for (const auto& [command, told, paid, isLess] : takeMispaid())
        throw Failed{fmt::format("{} for {}, as the button told", told, command), paid};
      if (int boxes = Client::messageBoxes(); boxes > 1) throw Failed{"one message box at most", std::to_string(boxes)};
      if (onHeld) onHeld(line);
    } catch (const FailedInside& inside) {
      return inside.failure;
    } catch (const std::invalid_argument& unreadable) {  // a message for the server can't be read
      return fmt::format("{}:{}: {}\n  {}", file, number, line, unreadable.what());
    } catch (const Failed& failed) {
      std::string name = fmt::format("{}-{}.png", std::filesystem::path(file).stem().string(), number);
      if (Director::isOpen()) picture(name);
      return fmt::format("{}:{}: {}\n  expected: {}\n  found:    {}\n  picture:  {}", file, number, line,
                         failed.expected, failed.found, Director::isOpen() ? name : "none, no window is open");
    }
  }
  return {};
}

void Play::carryOut(const Command* among, Words& words) {
  std::string name = words.word("a step");
  std::vector<std::string> known;
  for (; among->run; ++among) {
    if (among->name == name) {
      (this->*among->run)(words);
      if (!words.atEnd()) throw Failed{"the end of the line", words.rest()};
      return;
    }
    known.emplace_back(among->name);
  }
  throw Failed{"one of: " + joined(known), name};
}

void Play::stall() {
  Clock::step(Director::frameInterval());
  stalled_ += Director::frameInterval();
}

void Play::frame(bool timePasses) {
  const double seconds = Director::frameInterval();
  if (timePasses) Clock::step(seconds);
  server_.poll();
  payments_.look(server_);
  Director::undrawnFrame(seconds + std::exchange(stalled_, 0));
  taps_.look();
  if (!opensAnything) windows_.look();
  Client::startAgainIfAsked();
  Client::awaitLookUp();
}

void Play::frameAndPictures() {
  frame();
  Texture::orderAllParts();
}

void Play::wait(double seconds) {
  constexpr double rounding = 1e-6;
  const double end = Clock::seconds() + seconds - rounding;
  while (Clock::seconds() < end) frameAndPictures();
}

template <class F>
void Play::waitFor(double seconds, F step) {
  const double end = Clock::seconds() + seconds;
  for (;;) {
    try {
      return step();
    } catch (const Failed&) {
      if (Clock::seconds() > end) throw;
    }
    frameAndPictures();
  }
}

Node& Play::widget(Words& words) {
  std::string name = words.word("a panel");
  std::string path = words.word("a widget");
  if (Node* popup = Client::popup(name)) return find(*popup, path);
  BasicPanel* panel = Client::panel(name);
  if (!panel) throw Failed{name + " shown", joined(Client::shownPanels())};
  size_t slash = path.find('/');
  Node* exposed = panel->exposed(path.substr(0, slash));
  if (!exposed) return find(panel->getPanelRoot(), path);
  return slash == path.npos ? *exposed : find(*exposed, path.substr(slash + 1));
}

Vec2 Play::place(Words& words) {
  if (auto x = words.number()) return {float(*x), words.need("y")};
  if (words.take("middle")) return {Screen::size().width / 2, Screen::size().height / 2};
  if (words.take("again")) return touched_;
  Words start = words;
  Vec2 at{-1e9f, 0};                 // far away, so that the widget counts as moving when it is first seen
  std::optional<double> readySince;  // since when only the client itself has refused a tap there
  waitFor(5, [&] {                   // a tip that ends by itself may lie over it
    words = start;
    const std::optional<double> since = std::exchange(readySince, {});
    Node& target = widget(words);
    Rect box = target.worldBox();
    Vec2 last = std::exchange(at, {box.x + box.width / 2, box.y + box.height / 2});
    Size seen = Screen::size();
    if (!Rect{0, 0, seen.width, seen.height}.contains(at))
      throw Failed{"a widget on the screen", fmt::format("it is at {:.0f}, {:.0f}", at.x, at.y)};
    if ((at - last).length() > 0.5f) throw Failed{"a widget at rest", "it moves"};
    if (std::string hidden = hiddenPart(target); !hidden.empty())
      throw Failed{"a widget that is seen", hidden + " is hidden"};
    Node* taker = Touch::taker(at);
    if (taker && !isWithin(taker, target) && !isWithin(&target, *taker))
      throw Failed{"nothing in front of it", "a tap there goes to " + pathOf(*taker)};
    readySince = since.value_or(Clock::seconds());
    if (taker && !taker->isTouchEnabled()) return;  // it is grey, and he taps in vain
    if (Taps::isLocked(target)) throw Failed{"a widget that answers", "it is locked after the last tap"};
    if (taker && !Touch::isPressHeard(*taker, at))
      throw Failed{"a widget that has been seen", "it has just come there"};
  });
  constexpr double patience = 0.7;
  const double waited = Clock::seconds() - *readySince;
  if (waited > patience) throw Failed{"a widget that takes a tap after a glance", fmt::format("{:.2f} s", waited)};
  return at;
}

void Play::finger(unsigned type, Vec2 at, int number) {
  if (type == SDL_FINGERDOWN) touched_ = at;
  Rect port = Screen::viewport();
  Size pixels = Screen::window();
  SDL_Event event{};
  event.type = type;
  event.tfinger.fingerId = number;
  event.tfinger.x = (port.x + at.x * Screen::pixelsPerUnit()) / pixels.width;
  event.tfinger.y = 1 - (port.y + at.y * Screen::pixelsPerUnit()) / pixels.height;
  SDL_PushEvent(&event);
  frame();
}

void Play::picture(const std::string& name) {
  if (onHeld) return;
  const char* folder = std::getenv("PLAY_SHOTS");
  auto path = std::filesystem::path(folder ? folder : ".") / name;
  if (folder) std::filesystem::create_directories(folder);
  if (!writePng(path.string(), Director::shot())) throw Failed{"a picture in " + path.string(), SDL_GetError()};
}

// ---- the steps

void Play::setFrame(Words& words) {
  float width = words.need("a width");
  frameSize_ = {width, words.need("a height")};
  if (Director::isOpen()) Client::stop();
}

// As a player draws at the window's edge, or maximises it.
void Play::resize(Words& words) {
  int width = int(words.need("a width"));
  int height = int(words.need("a height"));
  SDL_SetWindowSize(SDL_GL_GetCurrentWindow(), width, height);
  frame();
}

void Play::account(Words& words) {
  account_ = words.word("an account");
  server_.play(account_);
  if (Director::isOpen()) Client::stop();
}

// What the phone tells by itself, what it answers, or what the client runs on from the next start.
void Play::phone(Words& words) {
  const char* known = "android, ios, none, tells, answers or sleeps";
  std::string what = words.word(known);
  if (what == "tells") {
    std::string event = words.word("an event");
    onPhoneCall(event, words.rest());
    return frame();
  }
  if (what == "sleeps") return Clock::step(words.need("seconds"));
  if (what == "answers" && phone_) {
    std::string method = words.word("a method");
    phone_->boolAnswers[method] = words.rest() == "true";
    return;
  }
  const std::pair<std::string_view, Phone> kinds[] = {
      {"android", Phone::ANDROID}, {"ios", Phone::IOS}, {"none", Phone::NONE}};
  auto kind = std::find_if(std::begin(kinds), std::end(kinds), [&](auto& k) { return k.first == what; });
  if (kind == std::end(kinds)) throw Failed{known, what};
  if (Director::isOpen()) Client::stop();
  phone_.reset();
  if (kind->second == Phone::NONE) return;
  phone_.emplace(kind->second);
  phone_->textAnswers["getPhoneInfo"] = words.atEnd() ? "{}" : words.rest();
  phone_->boolAnswers["isReLoginView"] = false;
}

void Play::playFile(Words& words) {
  std::string outer = file_;
  std::string inner = words.word("a file");
  if (std::string failure = run(std::filesystem::path(outer).replace_filename(inner)); !failure.empty())
    throw FailedInside{failure};
  file_ = outer;
}

void Play::start(Words& words) {
  const std::pair<std::string_view, GameStates> stages[] = {
      {"", GameStates::Scene}, {"login", GameStates::Login}, {"update", GameStates::UpdateState}};
  std::string until = words.rest();
  auto stage = std::find_if(std::begin(stages), std::end(stages), [&](auto& s) { return s.first == until; });
  if (stage == std::end(stages)) throw Failed{"start, start login or start update", until};
  if (Director::isOpen()) throw Failed{"the first start", "an open window"};
  Client::start(frameSize_, server_);
  auto reach = [&](GameStates state) {
    waitFor(60, [&] {
      if (!Client::isAt(state)) throw Failed{"the client to get there", joined(Client::shownPanels())};
    });
  };
  if (stage->second == GameStates::UpdateState) return;
  reach(GameStates::Login);
  if (stage->second == GameStates::Login) return;
  waitFor(5, [&] {  // the list of servers comes over the network
    if (GameConfig::run().serverId == 0) throw Failed{"a server to log in to", "none"};
  });
  std::string account =
      phone_ ? R"(phone tells sdkLoginSuccess {"userId": ")" + account_ + R"(", "platformChanleId": "1"})"
             : "type draft LoginPanel inputPanel/editBox " + account_;
  for (const std::string& line : {account, std::string("tap LoginPanel loginBtn")}) {
    Words step(line);
    carryOut(commands, step);
  }
  reach(GameStates::Scene);
}

void Play::pass(Words& words) { wait(words.need("seconds")); }

void Play::open(Words& words) {
  std::string module = words.word("a module");
  if (!Director::isOpen()) throw Failed{"a running client", "none: start begins one"};
  ModuleRegistry& modules = GameBaseState::current().getModules();
  if (module.starts_with("Gallery")) addGallery(modules);
  if (std::ranges::count(modules.getNames(), module) == 0) throw Failed{"a module", module};
  GameUi::current().openModule(ModuleOpenMsg{module, {words.atEnd() ? "" : words.word(""), {}}});
  frame();
}

// Prepares an attack as the world map does.
void Play::attack(Words& words) {
  int x = int(words.need("a tile's x"));
  int y = int(words.need("a tile's y"));
  Row point = ConfigDataManager::find(ConfigData::ResourcePointConfig, WorldLayout::getTileByPos(x, y).resPointId());
  GameUi::current().openModule(Modules::TeamModule,
                               {.target = TeamOpen::Target::WORLD,
                                .tile = {x, y},
                                .owner = proxy<WorldProxy>().ownerOf({x, y}),
                                .otherCityStr = std::string(point.text("name")),
                                .subBattleType = std::max(1, WorldProxy::getSubBattleType(point.num("level")))});
  frame();
}

void Play::go(Words& words) {
  int x = int(words.need("a tile's x"));
  ModuleJumpManager::showTile({x, int(words.need("a tile's y"))});
  frame();
}

void Play::station(Words& words) {
  int x = int(words.need("a tile's x"));
  GameUi::current().openModule(Modules::StationModule, {x, int(words.need("a tile's y"))});
  frame();
}

void Play::close(Words& words) {
  GameUi::current().closeModule({words.word("a module")});
  frame();
}

void Play::press(Words& words) {
  Words start = words;
  waitFor(5, [&] {  // a tip that ends by itself may lie over it
    words = start;
    Node& target = widget(words);
    std::optional<int> argument;
    if (!words.atEnd()) argument = int(words.need("a number"));
    if (!Taps::press(target, argument)) throw Failed{"a widget that answers", "it is locked or answers no tap"};
  });
  frame();
}

void Play::guide(Words& words) {
  int id = int(words.need("a guide"));
  if (!GuideManager::trigger(id, GuideManager::IfSeen::REPEAT)) throw Failed{"the guide to start", "that it can't"};
  frame();
}

// The button that closes a panel over the guide. Empty: no panel lies there.
static std::string buttonOverGuide() {
  const std::vector<std::string> shown = Client::shownPanels();
  for (std::string_view button : {"DramaPanel btnSkip", "HeroGetPanel btnSure", "BattleResultPanel mainPanel/exitBtn",
                                  "BattlePanel downPanel/skipBtn"}) {
    if (std::ranges::find(shown, button.substr(0, button.find(' '))) != shown.end()) return std::string(button);
  }
  return {};
}

// Taps anywhere: the guide then presses what it points at. Panels over it are closed first, by their own buttons.
void Play::follow(Words& words) {
  const bool drums = words.take("drumming");  // taps on without waiting for what he taps
  const double pause = drums ? 0.13 : 0.3;    // s between two taps
  constexpr double patience = 60;             // s for a step
  constexpr double slideIn = 2;               // s
  const std::string anywhere = "320 300";
  int until = int(words.number().value_or(0));
  int last = 0;
  double waited = 0;
  while (GuideManager::isStartGuide()) {
    int step = GuideManager::getStep().num("step", last);
    if (until != 0 && step >= until) return;
    if (step != last) waited = 0;
    last = step;
    waited += pause;
    if (waited > patience)
      throw Failed{fmt::format("the guide to go on from step {}", step), joined(Client::shownPanels())};
    if (waited > slideIn && !isHandSeen())
      throw Failed{"a hand that is seen", fmt::format("one beyond the screen, at {}", step)};
    const std::string button = buttonOverGuide();
    std::string touched = button.empty() ? anywhere : button;
    try {
      if (drums && !button.empty()) {
        Words named(button);
        Rect box = widget(named).worldBox();
        touched = fmt::format("{:.0f} {:.0f}", box.x + box.width / 2, box.y + box.height / 2);
      }
      Words there(touched);
      tap(there);
    } catch (const Failed&) {  // the widget is on its way in or out
    }
    wait(pause);
  }
  if (until != 0) throw Failed{fmt::format("the guide at step {}", until), fmt::format("its end after {}", last)};
}

void Play::tap(Words& words) {
  const std::string which = Words(words).rest();
  const Vec2 at = place(words);
  const Node* taker = Touch::taker(at);
  const bool isSilent = !taker || !taker->isTouchEnabled();  // what is grey
  const bool isNamed = std::isalpha(which[0]) && which != "again" && which != "middle";
  if (isNamed && !isSilent) taps_.onTap(which);
  finger(SDL_FINGERDOWN, at);
  wait(kPress);
  finger(SDL_FINGERUP, at);
}

void Play::hold(Words& words) {
  Vec2 at = place(words);
  finger(SDL_FINGERDOWN, at);
  wait(words.need("seconds"));
  finger(SDL_FINGERUP, at);
}

void Play::scroll(Words& words) {
  auto* list = dynamic_cast<ScrollView*>(&widget(words));
  if (!list) throw Failed{"a list", "something that doesn't scroll"};
  list->scrollTo(words.need("percent"), 0.5f);
  wait(0.6);
}

void Play::drag(Words& words) {
  constexpr int moves = 10;
  Vec2 at = place(words);
  Vec2 by;
  if (words.take("onto")) {
    by = place(words) - at;
  } else {
    by = {words.need("a distance to the right"), words.need("a distance upwards")};
  }
  finger(SDL_FINGERDOWN, at);
  for (int i = 1; i <= moves; ++i) finger(SDL_FINGERMOTION, at + by * (float(i) / moves));
  if (words.take("resting")) wait(0.2);  // so that nothing flies on
  finger(SDL_FINGERUP, at + by);
}

void Play::pinch(Words& words) {
  constexpr int moves = 20;
  Vec2 middle = place(words);
  float from = words.need("a distance");
  float to = words.need("a distance");
  auto both = [&](unsigned event, float apart) {
    for (int number : {0, 1}) finger(event, middle + Vec2{(float(number) - 0.5f) * apart, 0}, number);
  };
  both(SDL_FINGERDOWN, from);
  for (int i = 1; i <= moves; ++i) both(SDL_FINGERMOTION, from + (to - from) * float(i) / moves);
  both(SDL_FINGERUP, to);
}

void Play::rest(Words& words) {
  Vec2 resting = place(words);
  Vec2 tapped = place(words);
  finger(SDL_FINGERDOWN, resting, 1);
  wait(0.6);
  finger(SDL_FINGERDOWN, tapped);
  wait(kPress);
  finger(SDL_FINGERUP, tapped);
  wait(1.5);
  finger(SDL_FINGERUP, resting, 1);
}

void Play::type(Words& words) {
  const bool isDraft = words.take("draft");
  Words same = words;
  tap(words);
  pressKey(SDLK_END);
  if (auto* box = dynamic_cast<EditBox*>(&widget(same)))
    for (size_t i = 0; i < box->text().size(); ++i) pressKey(SDLK_BACKSPACE);
  for (std::string text = words.rest(); !text.empty();) {  // one event for each character
    size_t size = 1;
    auto isMore = [&text](size_t at) { return (text[at] & 0xc0) == 0x80; };  // of the same character, in UTF-8
    while (size < text.size() && isMore(size)) ++size;
    SDL_Event event{};
    event.type = SDL_TEXTINPUT;
    text.copy(event.text.text, std::min(size, sizeof event.text.text - 1));
    SDL_PushEvent(&event);
    text.erase(0, size);
  }
  if (!isDraft) pressKey(SDLK_RETURN);
  frame();
}

void Play::key(Words& words) {
  std::string name = words.word("a key");
  SDL_Keycode code = SDL_GetKeyFromName(name.c_str());
  if (code == SDLK_UNKNOWN) throw Failed{"a key", name};
  pressKey(code);
  frame();
}

void Play::shot(Words& words) {
  std::string name = words.word("a file name");
  if (size_t at = name.find("{frame}"); at != name.npos)
    name.replace(at, 7, fmt::format("{}x{}", frameSize_.width, frameSize_.height));
  if (std::getenv("PLAY_SHOTS")) {
    picture(name);
  } else {
    Director::draw();  // among all tests nobody looks at them
  }
}

// What is expected may take a second, as the answer of a server or a panel that slides in does.
void Play::expect(Words& words) {
  Words start = words;
  waitFor(1, [&] {
    words = start;
    carryOut(expectations, words);
  });
}

void Play::expectShown(Words& words) {
  Words start = words;
  std::string name = words.word("a panel");
  if (!Client::panel(name) && !Client::popup(name)) throw Failed{name + " shown", joined(Client::shownPanels())};
  if (words.atEnd()) return;
  words = start;
  if (std::string hidden = hiddenPart(widget(words)); !hidden.empty())
    throw Failed{"a widget that is seen", hidden + " is hidden"};
}

void Play::expectHidden(Words& words) {
  Words start = words;
  std::string name = words.word("a panel");
  if (!words.atEnd()) {
    words = start;
    if (hiddenPart(widget(words)).empty()) throw Failed{"a hidden widget", "it is seen"};
    return;
  }
  if (Client::panel(name) || Client::popup(name)) throw Failed{name + " hidden", "it is shown"};
  if (!hasCode(name)) throw Failed{name + " hidden", "no panel has this name"};
}

void Play::expectText(Words& words) {
  const Node& node = widget(words);
  std::string text = shownText(node);
  std::string all = wordsIn(node);
  std::string expected = words.rest();
  if (all.empty()) all = text;
  if (!matches(text, expected) && !matches(all, expected)) throw Failed{expected, all};
}

void Play::expectMessage(Words& words) {
  std::string expected = words.rest();
  for (auto& message : UISysMessage::takeShown()) messages_.push_back(message);
  for (auto& message : messages_)
    if (matches(message, expected)) return messages_.clear();
  throw Failed{expected, joined(messages_)};
}

void Play::expectSent(Words& words) {
  int command = int(words.need("a command"));
  std::string fields = words.atEnd() ? "{}" : words.rest();
  if (!server_.wasSent(command, fields)) throw Failed{fmt::format("{} {}", command, fields), joined(server_.sent())};
  server_.forgetSent();
}

void Play::expectUnsent(Words& words) {
  int command = int(words.need("a command"));
  std::string fields = words.atEnd() ? "{}" : words.rest();
  wait(1);  // the message may be on its way
  if (server_.wasSent(command, fields)) throw Failed{"it not to be sent", joined(server_.sent())};
}

// "setMaxRecorderTime 30", the whole or a part of it behind "~".
void Play::expectAsked(Words& words) {
  if (!phone_) throw Failed{"a phone", "a desktop"};
  std::string expected = words.rest();
  if (std::ranges::none_of(phone_->calls, [&](auto& call) { return matches(call, expected); }))
    throw Failed{expected, joined(phone_->calls)};
  phone_->calls.clear();
}

void Play::expectUnasked(Words& words) {
  if (!phone_) throw Failed{"a phone", "a desktop"};
  std::string expected = words.rest();
  wait(1);
  if (std::ranges::any_of(phone_->calls, [&](auto& call) { return matches(call, expected); }))
    throw Failed{"it not to be asked", joined(phone_->calls)};
}

void Play::server(Words& words) { carryOut(serverCommands, words); }

void Play::serverPage(Words& words) {
  std::string name = words.word("a page");
  std::string text = words.rest();
  std::string port = std::to_string(server_.port());
  constexpr std::string_view mark = "{port}";
  for (size_t at = text.find(mark); at != text.npos; at = text.find(mark)) text.replace(at, mark.size(), port);
  constexpr int ok = 200, serverError = 500;
  server_.page(name, text, text.empty() ? serverError : ok);
}

void Play::serverLocal(Words&) {
  if (Director::isOpen()) Client::stop();
  local_ = std::make_unique<GameServer>();
  LocalServer::setCurrent(local_.get());
}

void Play::serverAnswer(Words& words) {
  int command = int(words.need("a command"));
  server_.answer(command, words.rest());
}

void Play::serverPush(Words& words) {
  int command = int(words.need("a command"));
  server_.push(command, words.rest());
}

void Play::serverAsk(Words& words) {
  int command = int(words.need("a command"));
  server_.ask(command, words.rest());
}

void Play::serverGive(Words& words) {
  int power = int(words.need("a kind of thing"));
  int first = 0;
  int last = 0;
  std::string ids = words.word("an id or a range of ids");
  if (std::sscanf(ids.c_str(), "%d-%d", &first, &last) < 2) last = first;
  auto num = int64_t(words.need("a count"));
  std::vector<RewardItem> rewards;
  for (int id = first; id <= last; ++id) rewards.push_back({power, id, num});
  server_.give(rewards);
}

void Play::serverDay(Words&) { server_.beginDay(); }

void Play::serverActivity(Words& words) {
  int activityId = int(words.need("an activity"));
  auto begins = int64_t(words.need("seconds until it begins"));
  server_.planActivity(activityId, begins, int64_t(words.need("seconds that it lasts")));
}

void Play::serverDrop(Words&) { server_.drop(); }
void Play::serverSilent(Words& words) { server_.beSilent(words.need("seconds")); }
void Play::serverLate(Words& words) { server_.beLate(words.need("seconds")); }
