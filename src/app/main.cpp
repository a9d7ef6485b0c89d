#include <SDL2/SDL_misc.h>
#include <SDL2/SDL_video.h>

#include "app/game.h"
#include "debug/developer_tools.h"
#include "local_server/game_server.h"
#include "platform/core/files.h"
#include "platform/core/log.h"
#include "platform/core/phone_bridge.h"
#include "platform/scene/director.h"
#include "platform/scene/image_file.h"
#include "platform/scene/paint/style_sheet.h"
#ifdef __GLIBC__
#include <malloc.h>
#endif

namespace {

// The tools are for whoever starts the client from its source tree. A package lacks the files that they load.
bool hasTools() { return !Files::find("ui/debug/DebugPanel.layout").empty(); }

// Stands in for the phone. Of a phone's functions a desktop has only the one that closes the client. It can also open
// files for developers.
struct Desktop final : PhoneBridge {
  std::optional<bool> call(const char* method, const Argument& argument) override {
    if (std::string_view(method) == "exitApp") Director::quit();
    if (std::string_view(method) == "openFile") {
      const std::string url = "file://" + std::get<std::string>(argument);
      return SDL_OpenURL(url.c_str()) == 0;
    }
    return {};
  }
  // Players have a released package (4), whose window shows no statistics in its title.
  std::optional<std::string> ask(const char* method, const Argument&) override {
    if (std::string_view(method) == "getPhoneInfo" && !hasTools()) return R"({"packageInfo": 4})";
    return {};
  }
};

struct Options {
  std::optional<std::string> test;  // --test [name]: a developer test in place of the game
  bool localServer = false;         // --local-server: the home city's rules within the client answer, too
  std::string unknown;              // anything else
};

Options readOptions(const std::vector<std::string>& arguments) {
  Options options;
  for (size_t i = 0; i < arguments.size(); ++i) {
    const bool hasValue = i + 1 < arguments.size() && !arguments[i + 1].starts_with("--");
    if (arguments[i] == "--local-server") {
      options.localServer = true;
    } else if (arguments[i] == "--test") {
      options.test = hasValue ? arguments[i + 1] : "";
      if (hasValue) ++i;
    } else {
      options.unknown = arguments[i];
    }
  }
  return options;
}

// Gives the window the picture that task bars show for it: the game's button for the heroes.
void showIcon() {
  const auto style = paint::StyleSheet(Files::read("ui/styles.txt")).find("images/toolbar/func8");
  if (!style) return;
  constexpr float pixelsPerUnit = 2;
  const Image picture = paint::paintPicture(*style, pixelsPerUnit);
  SDL_Surface* icon = surfaceOf(picture);
  SDL_SetWindowIcon(SDL_GL_GetCurrentWindow(), icon);
  SDL_FreeSurface(icon);
}

}  // namespace

int main(int count, char** arguments) {
#ifdef __GLIBC__
  // Otherwise glibc doesn't return the memory of unloaded pictures: 200 MB when all screens have been open.
  mallopt(M_MMAP_THRESHOLD, 256 << 10);
#endif

  const Options options = readOptions({arguments + 1, arguments + count});
  if (!options.unknown.empty()) {
    fmt::print(stderr, "The client has no option {}, only --test [name] and --local-server.\n", options.unknown);
    return 1;
  }

  Desktop desktop;
  PhoneBridge::setCurrent(&desktop);
  // What docks call the client instead of "client". On X11, GNOME's reads only Latin letters.
  SDL_setenv("SDL_VIDEO_WAYLAND_WMCLASS", "三国", 0);
  SDL_setenv("SDL_VIDEO_X11_WMCLASS", "Sanguo", 0);
  if (std::string reason = Director::open("三国"); !reason.empty()) {
    logger::fatal("窗口无法打开：{}", reason);
    return 1;
  }
  showIcon();

  GameServer localServer;
  if (options.localServer) LocalServer::setCurrent(&localServer);
  DebugTools tools(options.test);
  Game::run(hasTools() ? &tools : nullptr);
  Director::close();
}
