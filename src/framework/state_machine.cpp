#include "framework/state_machine.h"

// A state may ask for the next one while it is entered or left; that change follows when this one is through.
void StateMachine::changeState(BaseState& state) {
  nextState_ = &state;
  if (isChanging_) return;
  isChanging_ = true;
  while (nextState_ && nextState_ != current_) {
    if (current_) current_->exit();
    current_ = nextState_;
    nextState_ = nullptr;
    current_->enter();
  }
  nextState_ = nullptr;
  isChanging_ = false;
}
