// One current state at a time: the old one is fully left before the new one is entered.
#pragma once

class BaseState {
 public:
  virtual ~BaseState() = default;
  virtual void enter() = 0;
  virtual void exit() = 0;
};

class StateMachine {
 public:
  BaseState* getCurState() const { return current_; }
  void changeState(BaseState& state);

 private:
  BaseState* current_ = nullptr;
  BaseState* nextState_ = nullptr;
  bool isChanging_ = false;
};
