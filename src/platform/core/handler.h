// Calling back objects that may be gone.
//
//   handler(this, &X::onDone)        calls onDone while `this` is open
//   handler(this, &X::onDone, id)    the same, with a value bound as first argument
//   handler(this, [this] { ... })    a lambda is a function of its own each time
//
// A call ends with its owner (`Owner::endCalls`), which is earlier than the owner's destruction. Two handlers of
// the same owner and member function are equal, whatever value is bound: a timer added twice is replaced, a
// listener added twice refused. The types are a thin shell over one untyped core, so that a wired button costs
// its file next to nothing to compile.
#pragma once
#include <array>
#include <cstring>
#include <memory>
#include <type_traits>
#include <typeinfo>

// Whoever can be called back.
class Owner {
 public:
  Owner() = default;
  Owner(const Owner&) {}  // a copy is another owner
  Owner& operator=(const Owner&) { return *this; }
  void endCalls() { life_.reset(); }
  void reopenCalls() { life_ = std::make_shared<char>(); }  // for an owner that is used again
  const std::shared_ptr<void>& life() const { return life_; }

 private:
  std::shared_ptr<void> life_ = std::make_shared<char>();
};

// Names a function, whoever its owner is.
struct FunctionKey {
  const std::type_info* type = nullptr;
  std::array<char, 16> bytes{};
  auto operator<=>(const FunctionKey&) const = default;
};

class AnyHandler {
 public:
  bool alive() const { return !life_.expired(); }
  explicit operator bool() const { return alive(); }
  const FunctionKey& function() const { return function_; }
  bool sameOwner(const AnyHandler& o) const { return !life_.owner_before(o.life_) && !o.life_.owner_before(life_); }
  bool operator==(const AnyHandler& o) const { return function_ == o.function_ && sameOwner(o); }
  bool operator<(const AnyHandler& o) const {
    return function_ == o.function_ ? life_.owner_before(o.life_) : function_ < o.function_;
  }
  void run(const void* argument, void* result) const {
    auto target = target_;  // the call may replace this very handler
    if (alive() && run_) run_(target.get(), argument, result);
  }

 private:
  template <class X, class F, class B>
  friend struct Callee;
  std::weak_ptr<void> life_;
  FunctionKey function_{};
  std::shared_ptr<const void> target_;
  void (*run_)(const void* target, const void* argument, void* result) = nullptr;
};

struct None {
  bool operator==(const None&) const = default;
};

template <class Signature>
class Handler;

// Yields R{} when the owner is gone.
template <class R, class A>
class Handler<R(A)> : public AnyHandler {
 public:
  R operator()(A a) const {
    if constexpr (std::is_void_v<R>) {
      run(&a, nullptr);
    } else {
      R result{};
      run(&a, &result);
      return result;
    }
  }
};
template <class R>
class Handler<R()> : public Handler<R(None)> {
 public:
  R operator()() const { return Handler<R(None)>::operator()(None{}); }
};

// What handler() returns: becomes the Handler that the receiver asks for. The function may leave out the argument.
template <class X, class F, class B>
struct Callee {
  X* owner;
  F f;
  B bound;

  template <class R, class... A>
  operator Handler<R(A...)>() const {
    Handler<R(A...)> h;
    fill<R, std::decay_t<A>...>(h);
    return h;
  }
  // Names the call without being able to make it: enough to remove a timer or listener.
  operator AnyHandler() const {
    static_assert(std::is_member_function_pointer_v<F>, "keep the Handler of a lambda to name it again");
    AnyHandler h;
    identify(h);
    return h;
  }

 private:
  void identify(AnyHandler& h) const {
    h.life_ = owner->life();
    h.function_.type = &typeid(F);
    if constexpr (std::is_member_function_pointer_v<F>) {
      std::memcpy(&h.function_.bytes, &f, sizeof f);
    } else {
      ++lambdas;
      std::memcpy(&h.function_.bytes, &lambdas, sizeof lambdas);
    }
  }
  template <class R, class A = None>
  void fill(AnyHandler& h) const {
    identify(h);
    h.target_ = std::make_shared<Callee>(*this);
    h.run_ = [](const void* target, const void* argument, [[maybe_unused]] void* result) {
      auto& c = *static_cast<const Callee*>(target);
      auto& a = *static_cast<const A*>(argument);
      if constexpr (std::is_void_v<decltype(c.call(a))> || std::is_void_v<R>) {
        c.call(a);
      } else {
        *static_cast<R*>(result) = c.call(a);
      }
    };
  }
  template <class A>
  decltype(auto) call([[maybe_unused]] const A& a) const {
    if constexpr (!std::is_member_function_pointer_v<F>) {
      if constexpr (std::is_invocable_v<const F&, const A&>)
        return f(a);
      else
        return f();
    } else if constexpr (std::is_same_v<B, None>) {
      if constexpr (std::is_invocable_v<F, X*, const A&>)
        return (owner->*f)(a);
      else
        return (owner->*f)();
    } else {
      if constexpr (std::is_invocable_v<F, X*, const B&, const A&>)
        return (owner->*f)(bound, a);
      else
        return (owner->*f)(bound);
    }
  }
  static inline long lambdas = 0;
};

template <class X, class F, class B = None>
Callee<X, F, B> handler(X* owner, F f, B bound = {}) {
  return {owner, std::move(f), std::move(bound)};
}

// A call without an owner, for code that captures nothing that can go away.
inline Owner always;
template <class F>
Callee<Owner, F, None> handler(F f) {
  return {&always, std::move(f), {}};
}
