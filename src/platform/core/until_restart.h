// The state of a service, such as Http or the log. It is built at its first use, and lives until the client starts anew,
// as after an update, after a logout on an Android, and between tests.
//
//   namespace { struct State { ... }; UntilRestart<State> state; }    // in the service's .cpp
#pragma once
#include <utility>
#include <vector>

class UntilRestartBase {
 public:
  virtual void drop() = 0;

 protected:
  ~UntilRestartBase() = default;
  void built();  // to be called when there is a state, so that resetServices() drops it
};

// Destroys the state of every service, newest first. The next use of a service builds it anew.
void resetServices();

template <class T>
class UntilRestart final : UntilRestartBase {
 public:
  T& operator*() {
    if (!state_) {
      state_ = new T;
      built();
    }
    return *state_;
  }
  T* operator->() { return &**this; }
  bool exists() const { return state_ != nullptr; }

 private:
  void drop() override { delete std::exchange(state_, nullptr); }
  T* state_ = nullptr;  // never destroyed at exit, when services would end in no good order
};
