// What other players have just said rises over the lower part of a screen, line by line, while the player hasn't switched
// it off. It follows the chat by itself:
//
//   UIChatBarrage::on(find("barrage"));      // a "chatBarrage" of the layout
#pragma once
#include "component/screen/basic_component.h"
#include "game/proxy/social/chat_proxy.h"
#include "platform/scene/button.h"

class UIChatBarrage : public BasicComponent {
 public:
  static UIChatBarrage& on(Node& layout) { return layout.getOrAttach<UIChatBarrage>(); }
  explicit UIChatBarrage(Node& layout);  // made by on()

 private:
  void updateDataChat(const std::vector<ChatInfo>& lines);
  static bool isShown(const ChatInfo& line);
  void letRise(const ChatInfo& line);
  static void draw(Node& bullet, const ChatInfo& line);
  void onBtnTouch();

  Node& barragePanel_ = find("barragePanel");
  Button& btn_ = find("btn");
  std::vector<Node*> idleLines_;  // their flight is over
  double lastStart_ = 0;          // in Clock::secondsAwake(): when the last line begins to rise
};
