#include "play/play.h"

#include <SDL2/SDL.h>
#include <fmt/format.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "component/screen/basic_panel.h"
#include "local_server/game_server.h"
#include "platform/core/clock.h"
#include "platform/core/fault.h"
#include "platform/scene/director.h"
#include "platform/scene/image_file.h"
#include "platform/scene/painted_pictures.h"
#include "platform/scene/texture.h"
#include "play/client.h"
#include "play/widgets.h"
#include "play/words.h"

namespace {

struct FailedInside {  // a step has failed in a file that another one plays
  std::string failure;
};

// Frames pass without being drawn, so each step draws what has come of it. Where nobody looks at pictures, that is only
// prepared.
void drawOutcome() {
  if (std::getenv("PLAY_SHOTS")) {
    Director::draw();
  } else {
    Director::prepareToDraw();
  }
}

}  // namespace

const Play::Step Play::allSteps[] = {
    {"frame", &Play::setFrame},  {"start", &Play::start},  {"resize", &Play::resize}, {"account", &Play::account},
    {"phone", &Play::phone},     {"wait", &Play::wait},    {"play", &Play::playFile}, {"shot", &Play::shot},
    {"open", &Play::open},       {"close", &Play::close},  {"go", &Play::go},         {"attack", &Play::attack},
    {"station", &Play::station}, {"guide", &Play::guide},  {"follow", &Play::follow}, {"tap", &Play::tap},
    {"hold", &Play::hold},       {"drag", &Play::drag},    {"pinch", &Play::pinch},   {"rest", &Play::rest},
    {"scroll", &Play::scroll},   {"press", &Play::press},  {"type", &Play::type},     {"key", &Play::key},
    {"expect", &Play::expect},   {"server", &Play::server}};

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
Play::~Play() {
  Client::stop();
  LocalServer::setCurrent(nullptr);
}

// ---- a scenario from its first line to its last

std::string Play::run(const std::string& file) {
  file_ = file;
  std::ifstream lines(file);
  return lines ? playLines(lines) : file + ": cannot be read";
}

std::string Play::runSteps(const std::string& steps) {
  file_ = "steps";
  std::istringstream lines(steps);
  return playLines(lines);
}

std::string Play::playLines(std::istream& lines) {
  const std::string file = file_;  // a step may play another one
  std::string line;
  for (int number = 1; std::getline(lines, line); ++number) {
    while (!line.empty() && (line.back() == '\r' || line.back() == ' ')) line.pop_back();
    if (line.empty() || line[0] == '#') continue;

    const std::string place = fmt::format("{}:{}: {}", file, number, line);
    try {
      carryOut(line);
      if (Director::isOpen() && !onHeld) {
        drawOutcome();
        writeReadableTexts(number);
      }
      expectNothingWrong();
      if (onHeld) onHeld(line);
    } catch (const FailedInside& inside) {
      return inside.failure;
    } catch (const std::invalid_argument& unreadable) {  // a message for the server can't be read
      return fmt::format("{}\n  {}", place, unreadable.what());
    } catch (const Failed& failed) {
      std::string picture = "none, no window is open";
      if (Director::isOpen()) {
        picture = fmt::format("{}-{}.png", std::filesystem::path(file).stem().string(), number);
        savePicture(picture);
      }
      return fmt::format("{}\n  expected: {}\n  found:    {}\n  picture:  {}", place, failed.expected, failed.found,
                         picture);
    }
  }
  return {};
}

void Play::carryOut(std::string_view line) {
  Words words(line);
  carryOutOneOf(allSteps, words);
}

void Play::carryOutOneOf(std::span<const Step> known, Words& words) {
  const std::string name = words.takeWord("a step");
  const auto step = std::ranges::find(known, name, &Step::name);
  if (step == known.end()) {
    std::vector<std::string> names;
    for (const Step& one : known) names.emplace_back(one.name);
    throw Failed{"one of: " + joined(names), name};
  }

  (this->*step->carryOut)(words);
  if (!words.isAtEnd()) throw Failed{"the end of the line", words.takeRest()};
}

// What no step may cause, whatever it expects itself.
void Play::expectNothingWrong() {
  if (auto faults = takeFaults(); !faults.empty()) throw Failed{"no fault", joined(faults)};
  for (const auto& [command, told, paid, isLess] : takeMispaid())
    throw Failed{fmt::format("{} for {}, as the button told", told, command), paid};
  if (int boxes = Client::messageBoxes(); boxes > 1) throw Failed{"one message box at most", std::to_string(boxes)};
}

// What can be read after each step, to be compared with what another commit shows.
void Play::writeReadableTexts(int line) const {
  const char* folder = std::getenv("PLAY_WORDS");
  if (!folder) return;

  std::filesystem::create_directories(folder);
  std::ofstream out(std::filesystem::path(folder) / std::filesystem::path(file_).filename(), std::ios::app);
  for (BasicPanel* panel : Client::panels())
    out << line << ' ' << panel->getName() << ": " << allTextsOf(panel->getPanelRoot()) << '\n';
}

void Play::savePicture(const std::string& name) {
  if (onHeld) return;
  const char* folder = std::getenv("PLAY_SHOTS");
  if (folder) std::filesystem::create_directories(folder);
  const auto path = std::filesystem::path(folder ? folder : ".") / name;
  if (!writePng(path.string(), Director::shot())) throw Failed{"a picture in " + path.string(), SDL_GetError()};
}

// ---- time

void Play::stall() {
  Clock::step(Director::frameInterval());
  stalled_ += Director::frameInterval();
}

void Play::frame(bool timePasses) {
  const double seconds = Director::frameInterval();
  if (timePasses) Clock::step(seconds);
  server_.poll();
  payments_.judgeFrame(server_);

  Director::undrawnFrame(seconds + std::exchange(stalled_, 0));
  taps_.judgeFrame();
  if (!opensAnything) windows_.judgeFrame();

  Client::startAgainIfAsked();
  Client::awaitLookUp();
}

// Fills all textures, too: a popup shows a blurred picture of what lies behind it.
void Play::frameWithPictures() {
  frame();
  Texture::orderAllParts();
}

void Play::passTime(double seconds) {
  constexpr double rounding = 1e-6;
  const double end = Clock::seconds() + seconds - rounding;
  while (Clock::seconds() < end) frameWithPictures();
}

void Play::tryFor(double seconds, const std::function<void()>& step) {
  const double end = Clock::seconds() + seconds;
  for (;;) {
    try {
      return step();
    } catch (const Failed&) {
      if (Clock::seconds() > end) throw;
    }
    frameWithPictures();
  }
}

// ---- the steps that stand in no other file

void Play::wait(Words& words) { passTime(words.takeNumber("seconds")); }

void Play::shot(Words& words) {
  std::string name = words.takeWord("a file name");
  constexpr std::string_view mark = "{frame}";
  if (size_t at = name.find(mark); at != name.npos)
    name.replace(at, mark.size(), fmt::format("{}x{}", frameSize_.width, frameSize_.height));

  if (std::getenv("PLAY_SHOTS")) {
    savePicture(name);
  } else {
    Director::draw();  // among all tests nobody looks at them
  }
}

void Play::playFile(Words& words) {
  const std::string outer = file_;
  const std::string inner = words.takeWord("a file");
  const std::string failure = run(std::filesystem::path(outer).replace_filename(inner));
  if (!failure.empty()) throw FailedInside{failure};
  file_ = outer;
}
