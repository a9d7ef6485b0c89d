#include "platform/core/handler.h"

#include <cstring>

Owner::Owner() : life_(std::make_shared<char>()) {}
Owner::~Owner() = default;
void Owner::endCalls() { life_.reset(); }
void Owner::reopenCalls() { life_ = std::make_shared<char>(); }

Owner& always() {
  static Owner one;
  return one;
}

AnyHandler::AnyHandler(const AnyHandler&) = default;
AnyHandler::AnyHandler(AnyHandler&&) noexcept = default;
AnyHandler::~AnyHandler() = default;
AnyHandler& AnyHandler::operator=(const AnyHandler&) = default;
AnyHandler& AnyHandler::operator=(AnyHandler&&) noexcept = default;

bool AnyHandler::alive() const { return !life_.expired(); }

bool AnyHandler::sameOwner(const AnyHandler& o) const {
  return !life_.owner_before(o.life_) && !o.life_.owner_before(life_);
}

bool AnyHandler::operator==(const AnyHandler& o) const { return function_ == o.function_ && sameOwner(o); }

bool AnyHandler::operator<(const AnyHandler& o) const {
  return function_ == o.function_ ? life_.owner_before(o.life_) : function_ < o.function_;
}

void AnyHandler::run(const void* argument, void* result) const {
  auto target = target_;  // the call may replace this very handler
  if (alive() && run_) run_(target.get(), argument, result);
}

void AnyHandler::identify(const std::weak_ptr<void>& life, const std::type_info& function, const void* bytes,
                          size_t size) {
  life_ = life;
  function_.type = &function;
  std::memcpy(&function_.bytes, bytes, size);
}

void AnyHandler::identifyLambda(const std::weak_ptr<void>& life, const std::type_info& function) {
  static long lambdas = 0;
  ++lambdas;
  identify(life, function, &lambdas, sizeof lambdas);
}

bool AnyHandler::meansSame(const AnyHandler& o) const {
  if (!same_) return !o.same_ && sameOwner(o) && function_.type == o.function_.type;
  return *this == o && same_(target_.get(), o.target_.get());
}

void AnyHandler::setTarget(const void* target, void (*drop)(const void*), void (*run)(const void*, const void*, void*),
                           bool (*same)(const void*, const void*)) {
  target_.reset(target, drop);
  run_ = run;
  same_ = same;
}
