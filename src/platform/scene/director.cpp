#include "platform/scene/director.h"

#include <limits>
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
  Handler<void()> lowMemory;
  double interval = 1.0 / 40;
  bool running = false, statistics = false;
  bool isShown = false;         // the window shows the last picture
  bool hasChanged = true;       // there is something else to draw since then
  bool isCovered = false;       // the phone shows something of its own over the game, such as a payment
  bool isAsleep = false;        // the phone shows another app; an iPhone would end a client that draws now
  bool hasPlayersSize = false;  // the player chooses the window's size
  double heldUntil = 0;         // Clock::secondsAwake(): until then the last picture stays while others are painted
};
State& state = *new State;

void followWindowsSize() {
  int w = 0, h = 0, points = 0;
  SDL_GL_GetDrawableSize(state.window, &w, &h);
  SDL_GetWindowSize(state.window, &points, nullptr);
  if (w > 0 && h > 0) Screen::setWindow({float(w), float(h)}, float(w) / float(std::max(1, points)));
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
// An empty window stays empty, too: the game's first picture comes whole.
bool isHeld() {
  const bool isEmpty = state.renderer && state.renderer->pictures() == 0;
  return (state.isShown || isEmpty) && Clock::secondsAwake() < state.heldUntil;
}
constexpr double kFromNextPicture = std::numeric_limits<double>::infinity();  // heldUntil, while that is being built

void followWindowsState() {
  state.isShown = false;  // the window may have been covered
  AudioOut::current().setSilent(isMinimised());
}

constexpr auto kWidthKey = "windowWidth", kHeightKey = "windowHeight", kMaximisedKey = "windowIsMaximised";

// As large as the display allows in the shape for which layouts are made, unless the player has chosen another size.
SDL_Rect firstWindow() {
  constexpr int titleHeight = 40;  // of the window's bar above what it shows
  SDL_Rect room{0, 0, 640, 960};
  SDL_GetDisplayUsableBounds(0, &room);
  const int highest = room.h - titleHeight;
  const KeyValueStore& settings = KeyValueStore::settings();
  const int wanted = highest - highest % 3;  // so that the width, two thirds of it, is whole
  const int height = std::clamp(int(settings.getInteger(kHeightKey, wanted)), 1, highest);
  return {0, 0, std::clamp(int(settings.getInteger(kWidthKey, height * 2 / 3)), 1, room.w), height};
}

void rememberWindow() {
  KeyValueStore& settings = KeyValueStore::settings();
  const bool isMaximised = SDL_GetWindowFlags(state.window) & SDL_WINDOW_MAXIMIZED;
  int width = 0, height = 0;
  SDL_GetWindowSize(state.window, &width, &height);

  settings.setInteger(kMaximisedKey, isMaximised);
  if (!isMaximised) {
    settings.setInteger(kWidthKey, width);
    settings.setInteger(kHeightKey, height);
  }
  settings.flush();
}

void react(const SDL_Event& event) {
  if (event.type == SDL_QUIT) state.running = false;
  if (event.type == SDL_WINDOWEVENT) {
    if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED) followWindowsSize();
    followWindowsState();
  }
  if (event.type == SDL_APP_DIDENTERFOREGROUND) state.isShown = false;
  // This deletes textures, which an iPhone takes for drawing.
  if (event.type == SDL_APP_LOWMEMORY && !state.isAsleep) state.lowMemory();
  if (event.type == SDL_RENDER_DEVICE_RESET) renewGraphics();
  handleInput(event);
}

// Placing one thing may ask for another to be placed. Two that never agree go on with the next frame.
void placeWidgets() {
  constexpr int mostRounds = 8;
  for (int round = 0; round < mostRounds && !state.beforeDraw.empty(); ++round)
    for (auto& call : std::exchange(state.beforeDraw, {})) call();
}

}  // namespace

std::string Director::open(const std::string& title, int width, int height) {
  // Not every X server offers OpenGL ES through its own interface; EGL does everywhere.
  SDL_SetHint(SDL_HINT_VIDEO_X11_FORCE_EGL, "1");
  SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");  // the system itself shows the letters that it turns into characters
  // A finger isn't told a second time, as a mouse, nor a phone's mouse as a finger.
  for (const char* repeated : {SDL_HINT_TOUCH_MOUSE_EVENTS, SDL_HINT_MOUSE_TOUCH_EVENTS}) SDL_SetHint(repeated, "0");
  // A phone that is turned still shows the game upright. Android doesn't look into the package for this.
  SDL_SetHint(SDL_HINT_ORIENTATIONS, "Portrait PortraitUpsideDown");
  // A phone's screen stays lit while a battle is watched. A desktop goes dark, and locks, when its owner wants it to.
  if (PhoneBridge::current().phone() == Phone::NONE) SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");

  if (SDL_Init(SDL_INIT_VIDEO) != 0) return SDL_GetError();
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
  SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 0);
  SDL_GL_SetAttribute(SDL_GL_RED_SIZE, 8);  // bits; unasked, an iPhone gives a picture of 16 in all
  // Unasked, it also keeps what it has shown, and a depth for each pixel: memory and work for what nothing reads.
  for (SDL_GLattr unused : {SDL_GL_RETAINED_BACKING, SDL_GL_DEPTH_SIZE}) SDL_GL_SetAttribute(unused, 0);

  uint32_t flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
  state.hasPlayersSize = width <= 0 || height <= 0;
  if (state.hasPlayersSize) {
    const SDL_Rect first = firstWindow();
    width = first.w;
    height = first.h;
    if (KeyValueStore::settings().getInteger(kMaximisedKey)) flags |= SDL_WINDOW_MAXIMIZED;
    // Or else a phone's clock and its own buttons lie over the game, and a swipe that begins at the edge leaves it.
    // Android hides them only from a window that fills the screen.
    const Phone phone = PhoneBridge::current().phone();
    if (phone == Phone::IOS) flags |= SDL_WINDOW_BORDERLESS;
    if (phone == Phone::ANDROID) flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
  }

  state.title = title;
  state.window = SDL_CreateWindow(title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height, flags);
  if (state.window) state.context = SDL_GL_CreateContext(state.window);
  if (!state.context) {
    std::string reason = SDL_GetError();
    close();
    return reason;
  }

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

  if (state.context) SDL_GL_DeleteContext(std::exchange(state.context, nullptr));
  if (state.window) SDL_DestroyWindow(std::exchange(state.window, nullptr));
  SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

bool Director::isOpen() { return state.window != nullptr; }
void Director::quit() { state.running = false; }

void Director::runScene(std::shared_ptr<Node> scene) {
  auto old = std::exchange(state.scene, std::move(scene));
  if (old) old->endScene();
  if (state.scene) state.scene->beginScene();
  const bool isReplaced = old && state.scene;
  if (!isReplaced) Node::releaseRemoved();  // there may be no frame that would do so at its end
}

Node* Director::scene() { return state.scene.get(); }

void Director::frame(double seconds) { run(seconds, true); }
void Director::undrawnFrame(double seconds) { run(seconds, false); }

void Director::run(double seconds, bool isDrawn) {
  if (!state.isAsleep) Scheduler::beginFrame();
  seconds = std::min(seconds, Clock::frameLimit());  // after a stall or a sleep it goes on; it doesn't catch up

  // A minimised window isn't told when the mouse's button comes up. A phone that shows something else tells of fingers
  // that it has taken as if they had been lifted. So touches are cancelled before such events are handled: pumping only
  // queues them, and notes whether the window is minimised.
  SDL_PumpEvents();
  if (isMinimised()) Touch::cancelAll();
  SDL_Event event;
  while (SDL_PollEvent(&event)) react(event);
  if (state.isAsleep) return;

  Scheduler::callDue(seconds);
  Actions::frame(float(seconds * Scheduler::timeScale()));
  placeWidgets();
  Worker::takeUp();
  if (isDrawn) draw();
  if (!isDrawn || (isSeen() && !isHeld())) Touch::look();  // what isn't drawn yet hasn't been seen
  Node::releaseRemoved();
}

void Director::beforeDraw(const Handler<void()>& call) { state.beforeDraw.push_back(call); }

void Director::prepareToDraw() {
  placeWidgets();
  if (canDraw()) {
    Touch::noteChanges();  // reads the marks on moved nodes, which refresh() takes away
    state.hasChanged |= state.list.refresh(*state.scene);
    for (const Batch& b : state.list.batches()) b.texture->prepareToDraw();
  }
  Texture::fillAll();
}

void Director::draw() {
  prepareToDraw();
  if (!canDraw()) return;
  state.hasChanged |= Texture::takeChanges();

  if (std::ranges::all_of(state.list.batches(), [](const Batch& b) { return b.texture->isFilled(); }))
    state.heldUntil = 0;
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
  state.running = true;
  double last = Clock::seconds();
  double counted = last;
  int before = state.renderer->pictures();

  while (state.running) {
    double now = Clock::seconds();
    frame(now - last);
    last = now;

    if (state.statistics && now - counted >= 1) {
      SDL_SetWindowTitle(state.window, fmt::format("{}  {:.0f} fps, {} draw calls", state.title,
                                                   (state.renderer->pictures() - before) / (now - counted),
                                                   state.renderer->drawCalls())
                                           .c_str());
      before = state.renderer->pictures();
      counted = now;
    }

    double rest = state.interval - (Clock::seconds() - now);
    if (rest > 0) SDL_Delay(uint32_t(rest * 1000));
  }
}

// The wait begins with the next picture: a slow phone may take longer than that to build what it shows.
void Director::awaitPictures() {
  if (state.heldUntil != 0) return;  // where new pictures come all the time, it is enough to wait once
  state.heldUntil = kFromNextPicture;
}

void Director::onLowMemory(const Handler<void()>& call) { state.lowMemory = call; }
void Director::setFrameInterval(double seconds) { state.interval = seconds; }
double Director::frameInterval() { return state.interval; }

void Director::showStatistics(bool on) {
  state.statistics = on;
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
