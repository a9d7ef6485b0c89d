// A popup that stands above all screens, one of its kind at a time. It is no screen's own: whoever sells something may
// open it. A new login closes it, as it does the screens.
//
//   class UICommand : public TopPopup { ... };
//   TopPopup::open<UICommand>("UICommand").fill(kind);
#pragma once
#include "component/screen/basic_component.h"
#include "component/screen/panel_frame.h"

class TopPopup : public BasicComponent {
 public:
  template <class Popup>
  static Popup& open(std::string_view layout) {
    return open(layout).getOrAttach<Popup>();
  }

 protected:
  explicit TopPopup(Node& layout);
  void close() { getPanelRoot().parent()->removeFromParent(); }
  virtual void update() {}  // called every second while it is open
  void closeOnAnswer() {
    if (isOwnAnswer()) close();
  }
  PanelFrame frame_{getPanelRoot(), handler(this, &TopPopup::close)};

 private:
  static Node& open(std::string_view layout);
};
