#include "platform/scene/director.h"

#include <limits>
#include <tuple>
#include <utility>

#include <SDL2/SDL.h>
#include <fmt/format.h>

#include "platform/core/clock.h"
#include "platform/core/key_value_store.h"
#include "platform/core/phone_bridge.h"
#include "platform/core/scheduler.h"
#include "platform/scene/action.h"
#include "platform/scene/audio.h"
#include "platform/scene/draw_list.h"
#include "platform/scene/glyph_pages.h"
#include "platform/scene/input.h"
#include "platform/scene/pictures.h"
#include "platform/scene/renderer.h"
#include "platform/scene/screen.h"
#include "platform/scene/skeleton_data.h"
#include "platform/scene/texture.h"
#include "platform/scene/touch.h"
#include "platform/scene/worker.h"

namespace {

struct State {
  SDL_Window* window = nullptr;
  SDL_GLContext context = nullptr;
  std::string title;
  std::unique_ptr<Renderer> renderer;
  DrawList list;
  std::shared_ptr<Node> scene;
  std::vector<Handler<void()>> beforeDraw;
  Handler<void()> onLowMemory;
  double frameInterval = 1.0 / 40;  // s
  bool isRunning = false, showsStatistics = false;
  bool isShown = false;         // the window shows the last picture
  bool hasChanged = true;       // there is something else to draw since then
  bool isCovered = false;       // the phone shows something of its own over the game, such as a payment
  bool isAsleep = false;        // the phone shows another app; an iPhone would end a client that draws now
  bool hasPlayersSize = false;  // the player chooses the window's size
  double heldUntil = 0;         // Clock::secondsAwake(): until then the last picture stays while others are painted
};
State& state = *new State;

void followWindowsSize() {
  int width = 0, height = 0, widthInPoints = 0;
  SDL_GL_GetDrawableSize(state.window, &width, &height);
  SDL_GetWindowSize(state.window, &widthInPoints, nullptr);
  const float pixelsPerPoint = float(width) / float(std::max(1, widthInPoints));
  if (width > 0 && height > 0) Screen::setWindow({float(width), float(height)}, pixelsPerPoint);
  if (!state.scene) return;
  state.scene->setPosition(state.scene->position());  // marks the whole scene: it lies elsewhere on the screen now
  state.list = {};
}

// A phone may have taken the graphics context away while the app slept; there is a new one by now, with nothing in it.
void renewGraphics() {
  state.context = SDL_GL_GetCurrentContext();
  state.renderer.reset();
  GlyphPages::clear();
  Texture::renewAll();
  state.renderer = std::make_unique<Renderer>();
  state.isShown = false;
  followWindowsSize();
}

// Hears of the app's sleep at once, not with the next frame: the graphics context may be gone by then.
int noticeSleep(void*, SDL_Event* event) {
  if (event->type == SDL_APP_WILLENTERBACKGROUND) {
    if (!state.isCovered) Texture::saveAll();
    state.isCovered = true;
  }
  if (event->type == SDL_APP_DIDENTERBACKGROUND) state.isAsleep = true;
  if (event->type == SDL_APP_DIDENTERFOREGROUND) state.isCovered = state.isAsleep = false;
  return 0;
}

// SDL minimises a phone's window, too, while the phone shows something else.
bool isMinimised() { return SDL_GetWindowFlags(state.window) & (SDL_WINDOW_MINIMIZED | SDL_WINDOW_HIDDEN); }
bool isSeen() { return !state.isCovered && !isMinimised(); }
bool canDraw() { return state.scene && state.renderer && isSeen(); }
// Whether the last picture stays on the screen for now. An empty window stays empty, too: the game's first picture comes
// whole.
bool isHeld() {
  const bool isEmpty = state.renderer && state.renderer->pictures() == 0;
  return (state.isShown || isEmpty) && Clock::secondsAwake() < state.heldUntil;
}
// What heldUntil is until the next picture is ready to be drawn: the wait begins only then.
constexpr double kFromNextPicture = std::numeric_limits<double>::infinity();

void followWindowsState() {
  state.isShown = false;  // the window may have been covered
  AudioOut::current().setSilent(isMinimised());
}

constexpr auto kWidthKey = "windowWidth", kHeightKey = "windowHeight", kMaximisedKey = "windowIsMaximised";

// Width and height: as large as the display allows in the shape for which layouts are made, unless the player has chosen
// another size.
std::pair<int, int> firstWindowSize() {
  SDL_Rect display{0, 0, 640, 960};
  SDL_GetDisplayUsableBounds(0, &display);
  const int titleHeight = std::max(40, display.h / 20);  // of the window's bar, which has more pixels on a 4K display
  const bool isWayland = SDL_GetCurrentVideoDriver() == std::string_view("wayland");
  const int desktopsBars = isWayland ? 60 : 0;  // Wayland counts them as usable
  const int highest = display.h - titleHeight - desktopsBars;
  const KeyValueStore& settings = KeyValueStore::settings();
  const int usualHeight = highest - highest % 3;  // so that the width, two thirds of it, is whole
  const int chosenHeight = std::max(1, int(settings.getInteger(kHeightKey, usualHeight)));
  const double chosenWidth = double(settings.getInteger(kWidthKey, chosenHeight * 2 / 3));
  const int height = std::min(chosenHeight, highest);
  // A size chosen on a larger display keeps its shape.
  const int width = int(std::clamp(chosenWidth * height / chosenHeight, 1., double(display.w)));
  return {width, height};
}

void rememberWindow() {
  KeyValueStore& settings = KeyValueStore::settings();
  const bool isMaximised = SDL_GetWindowFlags(state.window) & SDL_WINDOW_MAXIMIZED;
  int width = 0, height = 0;
  SDL_GetWindowSize(state.window, &width, &height);

  settings.setInteger(kMaximisedKey, isMaximised);
  const bool isChosen = std::pair(width, height) != firstWindowSize();  // otherwise a larger display may give it more
  if (!isMaximised && isChosen) {
    settings.setInteger(kWidthKey, width);
    settings.setInteger(kHeightKey, height);
  }
  settings.flush();
}

void handleEvent(const SDL_Event& event) {
  if (event.type == SDL_QUIT) state.isRunning = false;
  if (event.type == SDL_WINDOWEVENT) {
    if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) followWindowsSize();
    followWindowsState();
  }
  if (event.type == SDL_APP_DIDENTERFOREGROUND) state.isShown = false;
  // The call deletes textures, which an iPhone takes for drawing: it would end a client that does so in its sleep.
  if (event.type == SDL_APP_LOWMEMORY && !state.isAsleep) state.onLowMemory();
  if (event.type == SDL_RENDER_DEVICE_RESET) renewGraphics();
  handleInput(event);
}

// Placing one widget may make it necessary to place another. Two that never agree on their places go on with the next
// frame.
void placeWidgets() {
  constexpr int mostRounds = 8;
  for (int round = 0; round < mostRounds && !state.beforeDraw.empty(); ++round)
    for (auto& call : std::exchange(state.beforeDraw, {})) call();
}

// Afterwards there is a context to draw in, unless it has failed.
void openWindow(const std::string& title, int width, int height, bool usesEgl) {
  SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, usesEgl ? "1" : "0");
  if (SDL_Init(SDL_INIT_VIDEO) != 0) return;
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_RED_SIZE, 8);  // bits; unasked, an iPhone gives a picture of 16 in all
  // Unasked, it also keeps what it has shown, and a depth for each pixel: memory and work for what nothing reads.
  for (SDL_GLattr unused : {SDL_GL_RETAINED_BACKING, SDL_GL_DEPTH_SIZE}) SDL_GL_SetAttribute(unused, 0);

  uint32_t flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
  state.hasPlayersSize = width <= 0 || height <= 0;
  if (state.hasPlayersSize) {
    std::tie(width, height) = firstWindowSize();
    if (KeyValueStore::settings().getInteger(kMaximisedKey)) flags |= SDL_WINDOW_MAXIMIZED;
    // Without these flags, a phone's clock and its own buttons would lie over the game, and a swipe that begins at the
    // edge would leave it. Android hides them only from a window that fills the screen.
    if (runsOn(Phone::IOS)) flags |= SDL_WINDOW_BORDERLESS;
    if (runsOn(Phone::ANDROID)) flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
  }

  state.title = title;
  state.window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, flags);
  if (!state.window) return;
  // On a desktop with 16 bits a pixel, EGL would draw 32 bits for each, which shows as garbage.
  const bool isCoarse = !runsOnPhone() && SDL_BITSPERPIXEL(SDL_GetWindowPixelFormat(state.window)) == 16;
  if (usesEgl && isCoarse) return;
  state.context = SDL_GL_CreateContext(state.window);
}

void closeWindow() {
  if (state.context) SDL_GL_DeleteContext(std::exchange(state.context, nullptr));
  if (state.window) SDL_DestroyWindow(std::exchange(state.window, nullptr));
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

}  // namespace

std::string Director::open(const std::string& title, int width, int height) {
  SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");  // the system itself shows the letters that it turns into characters
  // A finger isn't told a second time, as a mouse, nor a phone's mouse as a finger.
  for (const char* repeated : {SDL_HINT_TOUCH_MOUSE_EVENTS, SDL_HINT_MOUSE_TOUCH_EVENTS}) SDL_SetHint(repeated, "0");
  // A phone that is turned still shows the game upright. Android doesn't look into the package for this.
  SDL_SetHint(SDL_HINT_ORIENTATIONS, "Portrait PortraitUpsideDown");
  // A phone's screen stays lit while a battle is watched. A desktop goes dark, and locks, when its owner wants it to.
  if (!runsOnPhone()) SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
  // Unasked, KDE takes shadows, transparency and previews from the whole desktop while the window is open.
  SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");

  // EGL comes first: some X servers end a client that only tries their own interface. But not every driver opens a window
  // for it.
  std::string reason;
  for (bool usesEgl : {true, false}) {
    openWindow(title, width, height, usesEgl);
    if (state.context) break;
    reason = SDL_GetError();
    closeWindow();
  }
  if (!state.context) return reason;

  // On a desktop SDL begins as if something were being written: a Chinese input method would take the developers' keys.
  if (!runsOnPhone()) SDL_StopTextInput();
  SDL_GL_SetSwapInterval(0);
  followWindowsSize();
  Screen::takeShape();  // nothing is built yet; later the game does this when it builds all screens anew
  state.renderer = std::make_unique<Renderer>();
  state.isShown = state.isCovered = state.isAsleep = false;  // a phone may have closed the last window in its sleep
  SDL_AddEventWatch(noticeSleep, nullptr);

  static Audio audio;
  AudioOut::setCurrent(&audio);
  return {};
}

void Director::close() {
  runScene(nullptr);
  SDL_DelEventWatch(noticeSleep, nullptr);
  if (state.window && state.hasPlayersSize) rememberWindow();

  Worker::stop();
  Actions::frame(0);  // stopped actions may still hold pictures of this window
  GlyphPages::clear();
  SkeletonData::forgetAll();
  TextureCache::removeAll();
  state.renderer.reset();
  closeWindow();
}

bool Director::isOpen() { return state.window != nullptr; }
void Director::quit() { state.isRunning = false; }

void Director::runScene(std::shared_ptr<Node> scene) {
  auto oldScene = std::exchange(state.scene, std::move(scene));
  if (oldScene) oldScene->endScene();
  if (state.scene) state.scene->beginScene();
  const bool isReplaced = oldScene && state.scene;
  if (!isReplaced) Node::releaseRemoved();  // there may be no frame that would do so at its end
}

Node* Director::scene() { return state.scene.get(); }

void Director::frame(double seconds) {
  constexpr bool isDrawn = true;
  runFrame(seconds, isDrawn);
}

void Director::undrawnFrame(double seconds) {
  constexpr bool isDrawn = false;
  runFrame(seconds, isDrawn);
}

void Director::runFrame(double seconds, bool isDrawn) {
  if (!state.isAsleep) Scheduler::beginFrame();
  seconds = std::min(seconds, Clock::frameLimit());  // after a stall or a sleep the game goes on; it doesn't catch up

  // A minimised window isn't told when the mouse's button comes up. A phone that shows something else tells of fingers
  // that it has taken as if they had been lifted. So touches are cancelled before such events are handled: pumping only
  // queues them, and notes whether the window is minimised.
  SDL_PumpEvents();
  if (isMinimised()) Touch::cancelAll();
  SDL_Event event;
  while (SDL_PollEvent(&event)) handleEvent(event);
  if (state.isAsleep) return;

  Scheduler::callDue(seconds);
  Actions::frame(float(seconds * Scheduler::timeScale()));
  placeWidgets();
  Worker::takeUp();
  if (isDrawn) draw();
  const bool isPictureSeen = !isDrawn || (isSeen() && !isHeld());  // scripted play sees what isn't drawn, too
  if (isPictureSeen) Touch::lookIfDue();
  Node::releaseRemoved();
}

void Director::beforeDraw(const Handler<void()>& call) { state.beforeDraw.push_back(call); }

void Director::prepareToDraw() {
  placeWidgets();
  if (canDraw()) {
    Touch::noteChanges();  // reads the marks on moved nodes, which refresh() takes away
    state.hasChanged |= state.list.refresh(*state.scene);
    for (const Batch& batch : state.list.batches()) batch.texture->prepareToDraw();
  }
  Texture::orderAllParts();
}

void Director::draw() {
  prepareToDraw();
  if (!canDraw()) return;
  state.hasChanged |= Texture::takeChanges();

  auto isPainted = [](const Batch& batch) { return batch.texture->isFilled(); };
  if (std::ranges::all_of(state.list.batches(), isPainted)) state.heldUntil = 0;
  constexpr double longestWait = 0.2;  // s
  if (state.heldUntil == kFromNextPicture) state.heldUntil = Clock::secondsAwake() + longestWait;

  if (!state.hasChanged && state.isShown) return;  // drawing is what empties a phone's battery
  if (isHeld()) return;

  state.renderer->draw(state.list);
  SDL_GL_SwapWindow(state.window);
  state.isShown = true;
  state.hasChanged = false;
}

void Director::loop() {
  state.isRunning = true;
  double lastFrame = Clock::seconds();
  double lastCount = lastFrame;  // for the statistics
  int countedPictures = state.renderer->pictures();

  while (state.isRunning) {
    const double now = Clock::seconds();
    frame(now - lastFrame);
    lastFrame = now;

    if (state.showsStatistics && now - lastCount >= 1) {
      const double picturesPerSecond = (state.renderer->pictures() - countedPictures) / (now - lastCount);
      const std::string title =
          fmt::format("{}  {:.0f} fps, {} draw calls", state.title, picturesPerSecond, state.renderer->drawCalls());
      SDL_SetWindowTitle(state.window, title.c_str());
      countedPictures = state.renderer->pictures();
      lastCount = now;
    }

    const double untilNextFrame = state.frameInterval - (Clock::seconds() - now);
    if (untilNextFrame > 0) SDL_Delay(uint32_t(untilNextFrame * 1000));
  }
}

// The wait begins with the next picture: a slow phone may take longer than that to build what it shows.
void Director::awaitPictures() {
  if (state.heldUntil != 0) return;  // where new pictures come all the time, it is enough to wait once
  state.heldUntil = kFromNextPicture;
}

void Director::onLowMemory(const Handler<void()>& call) { state.onLowMemory = call; }
void Director::setFrameInterval(double seconds) { state.frameInterval = seconds; }
double Director::frameInterval() { return state.frameInterval; }

void Director::showStatistics(bool on) {
  state.showsStatistics = on;
  if (!on && state.window) SDL_SetWindowTitle(state.window, state.title.c_str());
}

Renderer& Director::renderer() { return *state.renderer; }
const DrawList& Director::drawList() { return state.list; }

Image Director::shot() {
  draw();  // drawing may ask for pictures that aren't there yet
  Worker::finish();
  draw();
  return state.renderer->shot(state.list);
}
