// A popup that shows something until the next tap. There is one of a kind at a time: shown again, it shows the new
// thing. It goes with the screen from which it was opened, whatever ends or covers that.
//
//   class UITip : public TipPopup { ... };
//   TipPopup::open<UITip>("UITip").setTip(lines);
#pragma once
#include "component/screen/basic_component.h"

class TipPopup : public BasicComponent {
 public:
  enum class BelongsTo { OpeningScreen, NoScreen };
  template <class Tip>
  static Tip& open(std::string_view layout, BelongsTo owner = BelongsTo::OpeningScreen) {
    return open(layout, owner).template getOrAttach<Tip>();
  }
  static void close(std::string_view layout);
  static bool isOpen(std::string_view layout);
  // For a tip that leads to another screen: the other tips would lie over that.
  static void closeAll();

 protected:
  enum class ClosedBy { AnyTap, TapBeside };
  explicit TipPopup(Node& layout, ClosedBy closedBy = ClosedBy::AnyTap);
  void close();
  virtual void onClose() {}
  virtual void update() {}  // called every second while it is open: what it shows may have changed

 private:
  static Node& open(std::string_view layout, BelongsTo owner);
};
