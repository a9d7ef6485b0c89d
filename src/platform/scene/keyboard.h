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
  static void eraseNext();                      // the one after it
  static void moveCaret(int characters);        // to the right; no farther than the text goes
  static void moveCaretDown(int lines);         // above the first one and below the last one it goes to the text's ends
  static void enter();                          // return
  static void confirm() { close(true); }        // the writing ends, with what was written
  static void pressed(const std::string& key);  // "D", "F1", "0" ...
  static void released(const std::string& key);
  static void tappedAt(Vec2 at);  // a tap beside the open box confirms it
  static void leave();            // for what comes up in front of the open box: confirms it likewise

  // Hears when a key comes up that didn't write. Keys typed right after a box has closed count as writing, too.
  static void onReleased(const Handler<void(const std::string&)>& call);
  // Hears each key that goes down while no box is open: for a number pad that also takes the keyboard's numbers.
  static void take(const Handler<void(const std::string&)>& call);

  static void open(EditBox& box);  // also on the phone's screen
  static void close(bool isConfirmed = false);
  static bool isOpen();                         // something is being written
  static bool isShown();                        // and the player hasn't put the phone's keyboard away
  static void closeIn(const Node& branch);      // the branch is about to be hidden
  static Rect writtenLine(const EditBox& box);  // the caret's, in the window's points
};
