// The faces that can stand in a line of the chat, page by page.
#pragma once
#include "component/screen/basic_panel.h"
#include "platform/scene/page_view.h"

class EmotionPanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EmotionPanel";
  explicit EmotionPanel(const PanelPlace& place);
  void setSubject(const Handler<void(const std::string&)>& onFace) { onFace_ = onFace; }  // called with codes: "#大笑"
  void close() { hide(); }

 private:
  void onShowHandler() override;
  FollowsFinger onTouch(const TouchEvent& touch);
  void chooseFace(const std::string& code) { onFace_(code); }
  void showDots(int page);

  Node& shelf_ = find("mainPanel");
  PageView& pages_ = find("mainPanel/pages");
  Node& dots_ = find("mainPanel/dots");
  Handler<void(const std::string&)> onFace_;
};
