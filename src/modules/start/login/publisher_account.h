// The player's account at the publisher, whose kit on the phone shows the views to log in.
#pragma once
#include <string>

#include "platform/core/handler.h"

class PublisherAccount : public Owner {
 public:
  explicit PublisherAccount(const Handler<void()>& onLoggedIn) : onLoggedIn_(onLoggedIn) {}
  void start();
  void reLogin();        // asks for the account again, unless there is one
  void reLoginAndSay();  // the same for a player who wants to enter without an account: he is told to log in again

  // Where no publisher's kit is at work, the player types the account on the login screen.
  static bool isTyped();

 private:
  void waitForKit();
  void onLogin(const std::string& json);
  void onLogout();
  void onEnterBackground();
  void showView();

  Handler<void()> onLoggedIn_;
  bool isViewDue_ = false;  // showView() is going to be called
};
