// Calling back objects that may be gone.
//
//   handler(this, &X::onDone)        calls onDone while `this` is open
//   handler(this, &X::onDone, id)    the same, with a value bound as first argument
//   handler(this, [this] { ... })    each lambda counts as another function
//
// A call ends with its owner (`Owner::endCalls`), which is earlier than the owner's destruction. From then on it does
// nothing. Nor does an empty Handler, so nobody has to check before a call.
//
// Two handlers of the same owner and member function are equal, whatever value is bound: a timer added twice is
// replaced, a listener added twice refused. The types are a thin shell over one untyped core, so that a wired button
// costs its file next to nothing to compile: what needs no type stands in handler.cpp, however short it is.
#pragma once
#include <array>
#include <concepts>
#include <memory>
#include <type_traits>
#include <typeinfo>

// Whoever can be called back.
class Owner {
 public:
  Owner();
  Owner(const Owner&) : Owner() {}  // a copy is another owner
  ~Owner();
  Owner& operator=(const Owner&) { return *this; }
  void endCalls();
  void reopenCalls();  // for an owner that is used again
  const std::shared_ptr<void>& life() const { return life_; }

 private:
  std::shared_ptr<void> life_;
};

// Tells functions apart, whoever their owners are.
struct FunctionKey {
  const std::type_info* type = nullptr;
  std::array<char, 16> bytes{};  // the member pointer, or a lambda's number
  auto operator<=>(const FunctionKey&) const = default;
};

class AnyHandler {
 public:
  AnyHandler() = default;
  AnyHandler(const AnyHandler&);
  AnyHandler(AnyHandler&&) noexcept;
  ~AnyHandler();
  AnyHandler& operator=(const AnyHandler&);
  AnyHandler& operator=(AnyHandler&&) noexcept;

  bool alive() const;
  explicit operator bool() const { return alive(); }
  const FunctionKey& function() const { return function_; }
  bool sameOwner(const AnyHandler& o) const;
  bool operator==(const AnyHandler& o) const;
  bool operator<(const AnyHandler& o) const;
  // Like ==, but the bound values have to be equal, too, if their type has ==. And all handlers that an owner gets from
  // one lambda in the code mean the same, whatever it captures.
  bool meansSame(const AnyHandler& o) const;
  // The result's place may be null only for a Handler<void(...)>.
  void run(const void* argument, void* result = nullptr) const;

 private:
  template <class X, class F, class B>
  friend struct Callee;
  void identify(const std::weak_ptr<void>& life, const std::type_info& function, const void* bytes, size_t size);
  void identifyLambda(const std::weak_ptr<void>& life, const std::type_info& function);
  void setTarget(const void* target, void (*drop)(const void* target), void (*run)(const void*, const void*, void*),
                 bool (*same)(const void*, const void*));

  std::weak_ptr<void> life_;
  FunctionKey function_{};
  std::shared_ptr<const void> target_;  // the Callee
  void (*run_)(const void* target, const void* argument, void* result) = nullptr;
  bool (*same_)(const void* target, const void* other) = nullptr;  // null for a lambda
};

// Stands for an argument or a bound value that isn't there.
struct None {
  bool operator==(const None&) const = default;
};

// Stands for an argument of any type, in code that hands calls on without knowing their types. A reference to it refers
// to that argument, so it can't be copied.
struct Anything {
  Anything(const Anything&) = delete;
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
    identify(h);
    h.setTarget(new Callee(*this), drop, run<R, std::decay_t<A>...>, isMember ? same : nullptr);
    return h;
  }
  // Names the call without being able to make it: enough to remove a timer or listener.
  operator AnyHandler() const {
    static_assert(isMember, "keep the Handler of a lambda to name it again");
    AnyHandler h;
    identify(h);
    return h;
  }

 private:
  static constexpr bool isMember = std::is_member_function_pointer_v<F>;

  void identify(AnyHandler& h) const {
    if constexpr (isMember) {
      h.identify(owner->life(), typeid(F), &f, sizeof f);
    } else {
      h.identifyLambda(owner->life(), typeid(F));
    }
  }
  static void drop(const void* target) { delete static_cast<const Callee*>(target); }
  static bool same(const void* target, const void* other) {
    if constexpr (std::equality_comparable<B>) {
      return static_cast<const Callee*>(target)->bound == static_cast<const Callee*>(other)->bound;
    } else {
      return true;
    }
  }
  template <class R, class A = None>
  static void run(const void* target, const void* argument, [[maybe_unused]] void* result) {
    auto& callee = *static_cast<const Callee*>(target);
    auto& given = *static_cast<const A*>(argument);
    if constexpr (std::is_void_v<decltype(callee.call(given))> || std::is_void_v<R>) {
      callee.call(given);
    } else {
      *static_cast<R*>(result) = callee.call(given);
    }
  }
  template <class A>
  decltype(auto) call([[maybe_unused]] const A& a) const {
    if constexpr (!isMember) {
      if constexpr (requires { f(a); }) {
        return f(a);
      } else {
        return f();
      }
    } else if constexpr (std::is_same_v<B, None>) {
      if constexpr (requires { (owner->*f)(a); }) {
        return (owner->*f)(a);
      } else {
        return (owner->*f)();
      }
    } else {
      if constexpr (requires { (owner->*f)(bound, a); }) {
        return (owner->*f)(bound, a);
      } else {
        return (owner->*f)(bound);
      }
    }
  }
};

template <class X, class F, class B = None>
Callee<X, F, B> handler(X* owner, F f, B bound = {}) {
  return {owner, std::move(f), std::move(bound)};
}

// A call without an owner, for code that captures nothing that can go away.
Owner& always();

template <class F>
Callee<Owner, F, None> handler(F f) {
  return {&always(), std::move(f), {}};
}
