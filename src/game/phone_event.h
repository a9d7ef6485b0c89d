// What the phone tells the client by itself. Each event carries a text, empty where there is nothing to say.
//
//   MsgCenter::addEventListener(AppEvent::PHONE_RECORDER_COMPLETE, handler(this, &X::onRecorded));
#pragma once
#include <string>

#include "framework/msg_center.h"
#include "platform/core/cause.h"
#include "platform/core/fields.h"

// Named as the function that the phone's side calls.
struct PhoneEvent : Event<std::string> {
  constexpr explicit PhoneEvent(std::string_view function) : Event(function) {}
};

// For a phone build: hands on a call from the phone's side. To be called on the game thread, between frames. What
// follows from it counts as asked for by the player, like the sending of his voice message.
//
// That thread stands still while an Android phone shows another app. So applicationDidEnterBackground has to come from
// a watch on SDL's events (SDL_APP_DIDENTERBACKGROUND): later, the phone may have ended the client.
inline void onPhoneCall(std::string_view function, const std::string& text = {}) {
  CausedByPlayer scope;
  MsgCenter::sendNotification(PhoneEvent(function), text);
}

// The same from any other thread, as most kits on Android call: the client hears it before its next frame.
void postPhoneCall(std::string function, std::string text = {});
void takeUpPhoneCalls();  // hands on the calls posted since the last frame

// What the phone tells of a login at the publisher.
struct PhoneLogin {
  std::string userId, platformChanleId;
  FIELDS(userId, platformChanleId)
  // Empty when the player has left the publisher's view without an account.
  std::string account() const { return userId.empty() ? "" : userId + "_" + platformChanleId; }
};

namespace AppEvent {

inline constexpr PhoneEvent PHONE_ENTER_BACKGROUND{"applicationDidEnterBackground"};
inline constexpr PhoneEvent PHONE_ENTER_FOREGROUND{"applicationWillEnterForeground"};
// The publisher's login has closed because the player looked at another app.
inline constexpr PhoneEvent PHONE_LOGIN_ENTER_BACKGROUND{"loginApplicationDidEnterBackground"};

inline constexpr PhoneEvent PHONE_SDK_LOGIN{"sdkLoginSuccess"};       // PhoneLogin as JSON
inline constexpr PhoneEvent PHONE_SDK_LOGOUT{"onGameLogoutHandler"};  // the publisher logged the account out

inline constexpr PhoneEvent PHONE_RECORDER_COMPLETE{"recorderComplete"};  // base64; empty: nothing was recorded
inline constexpr PhoneEvent PHONE_SPEECH{"aSRDigitalSuccess"};            // the spoken words as recognised

inline constexpr PhoneEvent PHONE_UPLOAD_PIC_PROGRESS{"uploadPicProgress"};    // percent
inline constexpr PhoneEvent PHONE_UPLOAD_PIC_RESULT{"uploadPicResult"};        // "success" or anything else
inline constexpr PhoneEvent PHONE_DOWNLOAD_PIC_SUCCESS{"downloadPicSuccess"};  // the file's name

}  // namespace AppEvent
