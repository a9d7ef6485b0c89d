// State that lives for one run of the client. A reload after an update ends the run; so does the end of a test.
//
//   namespace { struct State { ... }; PerRun<State> state; }    // in the service's .cpp; built at first use
#pragma once
#include <utility>
#include <vector>

class PerRunBase {
 public:
  virtual void drop() = 0;

 protected:
  ~PerRunBase() = default;
  void built();
};

// Destroys the state of every service, newest first. The next use of a service builds it anew.
void endRun();

template <class T>
class PerRun final : PerRunBase {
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
