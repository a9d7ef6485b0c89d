// By a sequence of swipes on the login screen, testers switch the client to the test servers.
#pragma once
#include <string>

#include "component/screen/tap.h"

class TestSwitch : public Owner {
 public:
  TestSwitch(Node& background, const Handler<void()>& onSwitched) : background_(background), onSwitched_(onSwitched) {}
  void onSwipe(const Tap& tap);

 private:
  void toChangePackageInfo();
  Node& background_;
  Handler<void()> onSwitched_;
  std::string swipes_;  // an arrow for each swipe
  int swipeCount_ = 0;
  int packageInfo_ = 0, isTest_ = 0;  // what toChangePackageInfo() sets
};
