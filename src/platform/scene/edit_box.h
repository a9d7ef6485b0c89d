// A text that the player writes. A high box shows all of it in several lines, a low one as much as fits on one.
#pragma once
#include <optional>
#include <string>

#include "platform/scene/sprite.h"
#include "platform/scene/text.h"

class EditBox : public Sprite {
 public:
  EditBox();

  const std::string& text() const { return content_; }
  // While the keyboard is open the box counts as filled, since it may still get the word that is being composed.
  bool isFilled() const { return !content_.empty() || isOpen(); }
  void setText(std::string_view text);
  void setPlaceholder(std::string text);
  void setMaxLength(int characters);
  void setFontSize(float size);
  void setColor(Color color);
  void setSize(Size size) override;
  using Node::setSize;

  // Begins the writing, with the caret at the end unless a place is given. So does a tap on a touchable box, with the
  // caret where the finger came up.
  void open(std::optional<size_t> caret = {});
  bool isOpen() const;
  // The player has written the text, or left the box empty: he has pressed return or tapped beside the box.
  void onConfirmed(const Handler<void()>& call) { onConfirmed_ = call; }
  // From now on only the return key confirms. A tap beside the box still closes it.
  void confirmByReturnAlone() { isConfirmedByReturnAlone_ = true; }
  // The return key then confirms and makes this call, but leaves the box open.
  void onReturnKey(const Handler<void()>& call) { onReturnKey_ = call; }
  // Calls at each key, even if it only moves the caret, and when the keyboard opens.
  void onTyped(const Handler<void()>& call) { onTyped_ = call; }
  void onFilledOrEmptied(const Handler<void()>& call) { onFilledOrEmptied_ = call; }  // isFilled() has changed
  float wholeHeight() const;  // what the box needs to show all lines in full size
  Rect caretLine() const;     // the line in which the caret stands, in the box

 protected:
  EditBox(const EditBox& o)
      : Sprite(o),
        content_(o.content_),
        caretAt_(o.caretAt_),
        shownFrom_(o.shownFrom_),
        placeholder_(o.placeholder_),
        maxLength_(o.maxLength_),
        color_(o.color_),
        isConfirmedByReturnAlone_(o.isConfirmedByReturnAlone_) {}
  std::shared_ptr<Node> copyWithoutChildren() const override;
  void onCloned(const Node& from) override;
  void handleTouch(const TouchEvent& event) override;
  void onExit() override;

 private:
  friend class Keyboard;
  static constexpr float edge = 12;  // between the box and its text
  void type(std::string_view text);
  void erase();
  void eraseNext();
  void moveCaret(int characters);
  void moveCaretDown(int lines);
  // Puts the caret behind the new part. Places are counted in bytes of content_.
  void replace(size_t from, size_t to, std::string_view newPart = {});
  void putCaret(size_t place) { replace(place, place); }
  size_t endOfCharacter(size_t start) const;
  size_t startOfCharacter(size_t end) const;
  void onClosed(bool isConfirmed);  // called by the keyboard
  void showText();

  std::string content_;
  size_t caretAt_ = 0;          // how many bytes of it lie before the caret
  size_t shownFrom_ = 0;        // how many lie before the part that is shown
  int lettersWithoutRoom_ = 0;  // typed last, but left out because the text had its full length
  std::string placeholder_;
  int maxLength_ = 10;
  Color color_{0x4c, 0x38, 0x22};
  bool isConfirmedByReturnAlone_ = false;
  Text* shownText_ = nullptr;
  Node* caret_ = nullptr;
  bool wasFilled_ = false;
  Handler<void()> onConfirmed_, onReturnKey_, onTyped_, onFilledOrEmptied_;
};
