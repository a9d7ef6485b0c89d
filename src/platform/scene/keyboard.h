// Keys, and the text that goes to the edit box that was opened last.
#pragma once
#include <string>
#include <string_view>

#include "platform/core/handler.h"
#include "platform/scene/geometry.h"

class EditBox;
class Node;

class Keyboard {
 public:
  // What the window (or a scripted play) reports.
  static void type(std::string_view text);
  static void erase();                          // the character before the caret
  static void eraseNext();                      // the one behind it
  static void moveCaret(int characters);        // to the right; no farther than the text goes
  static void confirm();                        // return
  static void pressed(const std::string& key);  // "D", "F1", "0" ...
  static void released(const std::string& key);
  static void pressedAt(Vec2 at);  // a tap beside the open box confirms it

  // Hears of the release of a key that wrote nothing.
  static void onReleased(const Handler<void(const std::string&)>& call);

  static void open(EditBox& box);  // also on the phone's screen
  static void close();
  static bool isOpen();                         // something is being written
  static void closeIn(const Node& branch);      // the branch is about to be hidden
  static Rect writtenLine(const EditBox& box);  // the caret's, in the window's points
};
