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
  static void enter();                          // return; a box with a use for it stays open (EditBox::onReturnKey)
  static void confirm() { close(true); }        // the writing ends, with what was written
  static void pressed(const std::string& key);  // "D", "F1", "0" ...
  static void released(const std::string& key);
  // A tap beside the open box ends the writing, and confirms what was written (unless EditBox::confirmByReturnAlone).
  static void tappedAt(Vec2 at);
  static void leave();  // the same, for what comes up in front of the box

  // Hears when a key comes up that didn't write. Keys typed right after a box has closed count as writing, too.
  static void onReleased(const Handler<void(const std::string&)>& call);
  // Hears each key that goes down while no box is open: for a number pad that also takes the keyboard's numbers. A
  // later handler replaces this one.
  static void onPressed(const Handler<void(const std::string&)>& call);

  static void open(EditBox& box);  // on a phone its keyboard comes up, too
  // The text stays in the box either way. Confirming it also makes the call of EditBox::onConfirmed.
  static void close(bool isConfirmed = false);
  static bool isInUse();  // something is being written
  static bool isOpenFor(const EditBox& box);
  static bool isShown();                    // it is open, and the player hasn't put the phone's keyboard away
  static void closeIn(const Node& branch);  // to be called before the branch is hidden
  // Tells the system which line is being written. Beside it the system lists characters to choose from, and a phone's
  // keyboard leaves it free.
  static void noteCaret(const EditBox& box);
  static Rect writtenLine(const EditBox& box);  // the same line, in the window's points
};
