#include "framework/state_machine.h"

// A state may ask for the next one while it is entered or left; that change follows when this one is through.
void StateMachine::changeState(BaseState& state) {
  next_ = &state;
  if (changing_) return;
  changing_ = true;
  while (next_ && next_ != current_) {
    if (current_) current_->exit();
    current_ = next_;
    next_ = nullptr;
    current_->enter();
  }
  next_ = nullptr;
  changing_ = false;
}
