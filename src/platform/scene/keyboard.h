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
  static void erase();                    // the character before the caret
  static void eraseNext();                // the character after it
  static void moveCaret(int characters);  // to the right, or with a number below 0 to the left
  // With a number below 0 upwards. Beyond the first and the last line the caret goes to the text's ends.
  static void moveCaretDown(int lines);
  // The return key ends the writing, unless the box has a use for it (EditBox::onReturnKey).
  static void enter();
  static void confirm() { close(true); }        // ends the writing, and confirms what was written
  static void pressed(const std::string& key);  // "D", "F1", "0" ...
  static void released(const std::string& key);
  // A tap beside the open box ends the writing, and confirms what was written (unless EditBox::confirmByReturnAlone).
  static void tappedAt(Vec2 at);
  static void leave();  // ends the writing as such a tap does, for what comes up in front of the box

  // Calls when a key comes up that didn't write. Keys typed right after a box has closed count as writing, too.
  static void onReleased(const Handler<void(const std::string&)>& call);
  // Calls for each key that goes down while no box is open: for a number pad that also takes the keyboard's numbers. A
  // later handler replaces this one.
  static void onPressed(const Handler<void(const std::string&)>& call);

  static void open(EditBox& box);  // on a phone its keyboard comes up, too
  // The text stays in the box either way. Confirming it also makes the call of EditBox::onConfirmed.
  static void close(bool isConfirmed = false);
  static bool isInUse();  // something is being written
  static bool isOpenFor(const EditBox& box);
  static bool isShown();  // a box is open, and the player hasn't put the phone's keyboard away
  static void closeIn(const Node& branch);
  // Tells the system which line is being written. Beside it the system lists characters to choose from, and a phone's
  // keyboard leaves it free.
  static void noteCaret(const EditBox& box);
  static Rect writtenLine(const EditBox& box);  // the same line, in the window's points
};
