// The events of the client's frame. Those of a feature are declared beside the records they carry.
// What one receiver is asked to do (open a module, change the state, close the link) is a call, not an event.
#pragma once
#include "framework/msg_center.h"

struct LoaderProgress {
  float percent = 0;      // of the loading screen's bar
  bool noAction = false;  // the bar jumps there instead of moving
  float delay = 0;        // seconds that the bar takes to get there
};

namespace AppEvent {

// The link to the game server.
inline constexpr Event<> NET_SUCCESS_CONNECT;
inline constexpr Event<> NET_FAIL_CONNECT;
inline constexpr Event<> NET_SUCCESS_RECONNECT;

// The loading screen.
inline constexpr Event<LoaderProgress> LOADER_UPDATE_PROGRESS;

// A module that was asked for is on screen now, or was there already. By its name.
inline constexpr Event<std::string> MODULE_OPEN_EVENT;

// The game world is on screen.
inline constexpr Event<> SCENE_ENTER_EVENT;
// The player wants to leave the game world for the login screen.
inline constexpr Event<> GAME_LOGOUT_EVENT;

// A finger anywhere on the screen went down, or up.
inline constexpr Event<> UNLOCK_BEGIN_EVENT;
inline constexpr Event<> UNLOCK_EVENT;

}  // namespace AppEvent
