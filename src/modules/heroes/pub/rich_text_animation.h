// What others drew lately: their names and gains cross a strip of the screen from right to left, one after the other
// and again and again. However long the list, only those on their way are drawn.
#pragma once
#include <array>

#include "game/proxy/heroes/pub_proxy.h"
#include "platform/scene/text.h"

class RichTextAnimation : public Owner {
 public:
  static RichTextAnimation& on(Node& strip) { return strip.getOrAttach<RichTextAnimation>(); }
  // Begins anew with the first of these. An empty list changes nothing.
  void updateTextInfos(const std::vector<PubNotice>& notices);
  void removeAll();

  explicit RichTextAnimation(Node& strip);  // called by on()

 private:
  void showNextNotice();

  Node& strip_;
  std::array<std::reference_wrapper<Text>, 3> lines_;
  std::vector<PubNotice> notices_;
  size_t nextNotice_ = 0;
};
