// Testers turn the client to the test servers by swipes on the login screen.
#pragma once
#include <string>

#include "component/screen/tap.h"

class TestSwitch : public Owner {
 public:
  TestSwitch(Node& ground, const Handler<void()>& onTurned) : ground_(ground), onTurned_(onTurned) {}
  void onSwipe(const Tap& tap);

 private:
  void toChangePackageInfo();
  Node& ground_;
  Handler<void()> onTurned_;
  std::string swipes_;  // an arrow for each swipe
  int count_ = 0;
  int packageInfo_ = 0, isTest_ = 0;  // what toChangePackageInfo() sets
};
