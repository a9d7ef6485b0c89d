// The phone's own side: the publisher's account and payment kit, the browser, the recorder, the picture picker. The
// client asks for a method by name; docs/phone.md has them all. A phone build provides the bridge; a desktop has none of
// it.
//
// On Android a method is a static one of the app's bridge class. Its signature follows from the call:
//   call("setMaxRecorderTime", 30)   (I)Z          ask("getPhoneInfo")   ()Ljava/lang/String;
// On an iPhone a text is a record as JSON, which the method gets as a dictionary.
#pragma once
#include <optional>
#include <string>
#include <variant>

enum class Phone { NONE, ANDROID, IOS };

class PhoneBridge {
 public:
  using Argument = std::variant<std::monostate, bool, int, std::string>;

  virtual ~PhoneBridge() = default;
  virtual Phone phone() const { return Phone::NONE; }
  // The method's answer; nothing when it is missing or has failed.
  virtual std::optional<bool> call(const char* /*method*/, const Argument& = {}) { return {}; }
  virtual std::optional<std::string> ask(const char* /*method*/, const Argument& = {}) { return {}; }

  static PhoneBridge& current();
  // To be called by the phone's start-up, before the window opens. Null stands for a desktop.
  static void setCurrent(PhoneBridge* to);
};

inline bool runsOn(Phone phone) { return PhoneBridge::current().phone() == phone; }
inline bool runsOnPhone() { return !runsOn(Phone::NONE); }  // not on a desktop
