#include "play/play.h"

#include <SDL2/SDL.h>
#include <fmt/format.h>

#include <charconv>
#include <filesystem>
#include <fstream>
#include <utility>

#include "framework/value.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/scene/director.h"
#include "platform/scene/screen.h"
#include "platform/scene/text.h"
#include "platform/scene/touch.h"
#include "server/stand_in_server.h"
#include "support/picture.h"

namespace {

std::string joined(const std::vector<std::string>& all) {
  std::string text;
  for (auto& one : all) text += (text.empty() ? "" : ", ") + one;
  return text.empty() ? "nothing" : text;
}

Node* childNamed(Node& node, std::string_view name) {
  if (Node* child = node.child(name)) return child;
  for (auto& inner : node.children())  // what a scrolling container holds its content in has no name
    if (inner->name().empty())
      if (Node* child = childNamed(*inner, name)) return child;
  return nullptr;
}

// "listView[2]/useBtn": the button of that name in the third row.
Node& find(Node& root, std::string_view path) {
  Node* at = &root;
  while (!path.empty()) {
    std::string_view piece = path.substr(0, path.find('/'));
    path.remove_prefix(std::min(path.size(), piece.size() + 1));
    std::string_view name = piece.substr(0, piece.find('['));
    Node* next = name.empty() ? at : childNamed(*at, name);
    if (!next) {
      std::vector<std::string> names;
      for (auto& child : at->children()) names.push_back(child->name());
      throw Failed{fmt::format("{} in {}", name, at->name()), joined(names)};
    }
    at = next;
    if (name.size() == piece.size()) continue;
    while (at->children().size() == 1 && at->children()[0]->name().empty()) at = at->children()[0].get();
    size_t row = 0;
    std::from_chars(piece.data() + name.size() + 1, piece.data() + piece.size(), row);
    if (row >= at->children().size())
      throw Failed{std::string(piece), fmt::format("{} rows", at->children().size())};
    at = at->children()[row].get();
  }
  return *at;
}

std::string pathOf(const Node& node) {
  std::string name = node.name().empty() ? "?" : node.name();
  return node.parent() && node.parent()->parent() ? pathOf(*node.parent()) + '/' + name : name;
}

std::string shownText(const Node& node) {
  if (auto* text = dynamic_cast<const Text*>(&node)) return text->text();
  for (auto& child : node.children())
    if (child->isVisible())
      if (std::string text = shownText(*child); !text.empty()) return text;
  return {};
}

bool isWithin(const Node* node, const Node& outer) {
  while (node && node != &outer) node = node->parent();
  return node != nullptr;
}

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
  std::optional<double> number() {  // takes nothing when there is none
    Words ahead = *this;
    if (ahead.atEnd()) return {};
    std::string word = ahead.word("");
    double value = 0;
    auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value);
    if (error != std::errc() || end != word.data() + word.size()) return {};
    *this = ahead;
    return value;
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
const Play::Command Play::commands[] = {{"frame", &Play::setFrame},
                                        {"start", &Play::start},
                                        {"wait", &Play::pass},
                                        {"open", &Play::open},
                                        {"close", &Play::close},
                                        {"tap", &Play::tap},
                                        {"press", &Play::press},
                                        {"drag", &Play::drag},
                                        {"hold", &Play::hold},
                                        {"type", &Play::type},
                                        {"expect", &Play::expect},
                                        {"shot", &Play::shot},
                                        {"server", &Play::tellServer},
                                        {}};
const Play::Command Play::expectations[] = {{"shown", &Play::expectShown},
                                            {"hidden", &Play::expectHidden},
                                            {"text", &Play::expectText},
                                            {"message", &Play::expectMessage},
                                            {"sent", &Play::expectSent},
                                            {}};

Play::Play(Shell& shell) : shell_(shell), server_(std::make_unique<StandInServer>()) {}
Play::~Play() = default;

std::string Play::run(const std::string& file) {
  std::ifstream lines(file);
  if (!lines) return file + ": cannot be read";
  std::string line;
  for (int number = 1; std::getline(lines, line); ++number) {
    while (!line.empty() && (line.back() == '\r' || line.back() == ' ')) line.pop_back();
    if (line.empty() || line[0] == '#') continue;
    try {
      Words words(line);
      carryOut(commands, words);
      if (Director::isOpen())
        Director::draw();  // time passes without pictures, but each step shows its outcome
      if (auto faults = takeFaults(); !faults.empty()) throw Failed{"no fault", joined(faults)};
    } catch (const Failed& failed) {
      std::string name = fmt::format("{}-{}.png", std::filesystem::path(file).stem().string(), number);
      if (Director::isOpen()) picture(name);
      return fmt::format("{}:{}: {}\n  expected: {}\n  found:    {}\n  picture:  {}", file, number, line,
                         failed.expected, failed.found,
                         Director::isOpen() ? name : "none, no window is open");
    }
  }
  return {};
}

void Play::carryOut(const Command* among, Words& words) {
  std::string name = words.word("a step");
  std::vector<std::string> known;
  for (; among->run; ++among) {
    if (among->name == name) {
      try {
        (this->*among->run)(words);
      } catch (const std::exception& broken) {  // a message that its command can't have
        throw Failed{"a step that can be carried out", broken.what()};
      }
      if (!words.atEnd()) throw Failed{"the end of the line", words.rest()};
      return;
    }
    known.emplace_back(among->name);
  }
  throw Failed{"one of: " + joined(known), name};
}

void Play::frame() {
  double seconds = Director::frameInterval();
  Clock::step(seconds);
  server_->poll();
  Director::frame(seconds, false);
}
void Play::wait(double seconds) {
  for (double end = Clock::seconds() + seconds - 1e-6; Clock::seconds() < end;) frame();
}

template <class F>
void Play::waitUntil(double seconds, F failure) {
  for (double end = Clock::seconds() + seconds;; frame()) {
    std::optional<Failed> failed = failure();
    if (!failed) return;
    if (Clock::seconds() > end) throw *failed;
  }
}

Node& Play::widget(Words& words) {
  std::string name = words.word("a panel"), path = words.word("a widget");
  Node* root = shell_.panel(name);
  if (!root) throw Failed{name + " to be shown", joined(shell_.shownPanels())};
  Node* published = shell_.published(name, path);
  return published ? *published : find(*root, path);
}

Vec2 Play::place(Words& words) {
  if (auto x = words.number()) return {float(*x), words.need("y")};
  Words start = words;
  Vec2 at, before{-1e9f, 0};
  waitUntil(3, [&]() -> std::optional<Failed> {
    words = start;
    Node& target = widget(words);
    Rect box = target.worldBox();
    at = {box.x + box.width / 2, box.y + box.height / 2};
    Vec2 last = std::exchange(before, at);
    Size seen = Screen::visible();
    if (std::string lock = shell_.tapLock(target); !lock.empty())
      return Failed{"a widget that can be tapped", lock};
    if (!Rect{0, 0, seen.width, seen.height}.contains(at))
      return Failed{"a widget on the screen", fmt::format("it is at {:.0f}, {:.0f}", at.x, at.y)};
    if ((at - last).length() > 0.5f) return Failed{"a widget at rest", "it moves"};
    Node* taker = Touch::taker(at);
    if (taker && !isWithin(taker, target) && !isWithin(&target, *taker))
      return Failed{"nothing in front of it", "a tap there goes to " + pathOf(*taker)};
    return {};
  });
  return at;
}

void Play::finger(unsigned type, Vec2 at) {
  Rect port = Screen::viewport();
  Size pixels = Screen::frame();
  SDL_Event event{};
  event.type = type;
  event.tfinger.x = (port.x + at.x * Screen::pixels()) / pixels.width;
  event.tfinger.y = 1 - (port.y + at.y * Screen::pixels()) / pixels.height;
  SDL_PushEvent(&event);
  frame();
}

void Play::picture(const std::string& name) {
  const char* folder = std::getenv("PLAY_SHOTS");
  auto path = std::filesystem::path(folder ? folder : ".") / name;
  if (!savePicture(Director::shot(), path.string()))
    throw Failed{"a picture in " + path.string(), SDL_GetError()};
}

// the steps ----------------------------------------------------------------------------------------------------

void Play::setFrame(Words& words) {
  float width = words.need("a width");
  frameSize_ = {width, words.need("a height")};
  if (Director::isOpen()) throw Failed{"the frame's size before the start", "an open window"};
}

void Play::start(Words& words) {
  std::string until = words.atEnd() ? "city" : words.word("");
  auto stage = until == "update"  ? Shell::Stage::Update
               : until == "login" ? Shell::Stage::Login
               : until == "city"  ? Shell::Stage::City
                                  : throw Failed{"start, start login or start update", until};
  server_->useByClient();
  shell_.start(frameSize_);
  waitUntil(60, [&]() -> std::optional<Failed> {
    if (shell_.hasReached(stage)) return {};
    return Failed{"the " + until + " screen", joined(shell_.shownPanels())};
  });
}

void Play::pass(Words& words) { wait(words.need("seconds")); }
void Play::open(Words& words) {
  std::string module = words.word("a module");
  shell_.open(module, words.atEnd() ? "" : words.word(""));
  frame();
}
void Play::close(Words& words) {
  shell_.close(words.word("a module"));
  frame();
}
void Play::press(Words& words) {
  std::string panel = words.word("a panel"), field = words.word("a published widget");
  std::optional<int> argument;
  if (!words.atEnd()) argument = int(words.need("a number"));
  shell_.press(panel, field, argument);
  frame();
}

void Play::tap(Words& words) {
  Vec2 at = place(words);
  finger(SDL_FINGERDOWN, at);
  finger(SDL_FINGERUP, at);
}
void Play::hold(Words& words) {
  Vec2 at = place(words);
  finger(SDL_FINGERDOWN, at);
  wait(words.need("seconds"));
  finger(SDL_FINGERUP, at);
}
void Play::drag(Words& words) {
  constexpr int moves = 10;
  Vec2 at = place(words), by{words.need("a distance to the right"), words.need("a distance upwards")};
  finger(SDL_FINGERDOWN, at);
  for (int i = 1; i <= moves; ++i) finger(SDL_FINGERMOTION, at + by * (float(i) / moves));
  wait(0.2);  // the finger rests, so that nothing flies on
  finger(SDL_FINGERUP, at + by);
}

void Play::type(Words& words) {
  tap(words);
  SDL_Event event{};
  for (std::string text = words.rest(); !text.empty();) {
    size_t size = 1;
    while (size < text.size() && (text[size] & 0xc0) == 0x80) ++size;
    event.type = SDL_TEXTINPUT;
    text.copy(event.text.text, std::min(size, sizeof event.text.text - 1));
    SDL_PushEvent(&event);
    text.erase(0, size);
    event = {};
  }
  for (auto kind : {SDL_KEYDOWN, SDL_KEYUP}) {
    event.type = kind;
    event.key.keysym.sym = SDLK_RETURN;
    SDL_PushEvent(&event);
  }
  frame();
}

void Play::shot(Words& words) { picture(words.word("a file name")); }

// What is expected may take a second, as the answer of a server or a panel that slides in does.
void Play::expect(Words& words) {
  Words start = words;
  waitUntil(1, [&]() -> std::optional<Failed> {
    words = start;
    try {
      carryOut(expectations, words);
      return {};
    } catch (const Failed& failed) {
      return failed;
    }
  });
}
void Play::expectShown(Words& words) {
  std::string name = words.word("a panel");
  if (!shell_.panel(name)) throw Failed{name + " shown", joined(shell_.shownPanels())};
}
void Play::expectHidden(Words& words) {
  std::string name = words.word("a panel");
  if (shell_.panel(name)) throw Failed{name + " hidden", "it is shown"};
}
void Play::expectText(Words& words) {
  std::string text = shownText(widget(words)), expected = words.rest();
  if (!matches(text, expected)) throw Failed{expected, text};
}
void Play::expectMessage(Words& words) {
  std::string expected = words.rest();
  for (auto& message : shell_.takeMessages()) messages_.push_back(message);
  for (auto& message : messages_)
    if (matches(message, expected)) return messages_.clear();
  throw Failed{expected, joined(messages_)};
}
void Play::expectSent(Words& words) {
  int command = int(words.need("a command"));
  std::string fields = words.atEnd() ? "{}" : words.rest();
  if (!server_->wasSent(command, fields))
    throw Failed{fmt::format("{} {}", command, fields), joined(server_->sent())};
  server_->forgetSent();
}

void Play::tellServer(Words& words) {
  std::string what = words.word("answer, push, drop, silent or raw");
  if (what == "answer" || what == "push") {
    int command = int(words.need("a command"));
    std::string message = words.atEnd() ? "{}" : words.rest();
    what == "push" ? server_->push(command, message) : server_->answer(command, message);
  } else if (what == "drop") {
    server_->drop();
  } else if (what == "silent") {
    server_->silent(words.need("seconds"));
  } else if (what == "raw") {
    server_->raw(hex2bin(words.word("bytes as hexadecimal digits")));
  } else {
    throw Failed{"answer, push, drop, silent or raw", what};
  }
  frame();
}
