// What players tell everybody: one line after another runs over the top of the screen. It ends with the game state.
#pragma once
#include <deque>

#include "framework/message.h"
#include "platform/core/handler.h"

class Node;

struct Notice {
  std::string name, mess;
  int type = 0;  // of the item with which it was sent, which may decorate it
  FIELDS(name, mess, type)
};
struct Notices {
  std::vector<Notice> info;
  FIELDS(info)
};

class NoticeStrip : public Owner {
 public:
  NoticeStrip();

 private:
  void onTriggerNet140008Resp(const Notices& push);
  void showNext();
  void end();

  Node* strip_ = nullptr;
  std::deque<Notice> waiting_;
};
