// What players announce to everybody: one line after another runs over the top of the screen. It ends with the game
// state.
#pragma once
#include <deque>

#include "game/proxy/social/chat_proxy.h"

class Node;

class NoticeStrip : public Owner {
 public:
  NoticeStrip();

 private:
  void onNotices(const std::vector<PublicNotice>& notices);
  void showNext();
  void end();

  Node* strip_ = nullptr;
  PublicNotice shownNotice_;
  std::deque<PublicNotice> waiting_;
};
