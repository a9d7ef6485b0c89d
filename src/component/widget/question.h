// A question to the player about something that may change while it stands there. Whoever asks has a function that says
// what is offered now:
//
//   offerOn(find("top/addBtn"), this, &ArenaMainPanel::moreFights);  // a button asks it (offer_button.h),
//   Question::ask(this, &ArenaMainPanel::moreFights);                // or the screen itself
//
//   std::optional<Offer> ArenaMainPanel::moreFights() const {
//     const ArenaInfo* info = proxy<ArenaProxy>().getAllInfos();
//     if (!info) return {};
//     return Offer{.of = {info->challengetimes > 0},
//                  .gold = info->money,
//                  .content = TextWords::get(19003) + std::to_string(info->money) + TextWords::get(19004),
//                  .onYes = handler([] { proxy<ArenaProxy>().buyChallenge(); })};
//   }
//
// It is called to ask, several times a second while the question stands, and once more when the player agrees. What he
// read is what happens: the same for the same price or less is done, what has become dearer is asked anew in a box of
// its own, and when it is gone, or another thing by now, the box closes with a word. So the function only looks and says
// nothing itself: it calls none that ends in OrSay (game/say.h). Without an offer, {}, the player is told that things have
// changed, which is right for what he has seen and is gone. What can't be had for a reason that he should read (none left,
// too low a level) is an offer all the same, with that text as its whyNot. What it is about is told by value
// (`handler(..., id)`), never by what the screen happens to show when it is called. A question ends with the panel or
// module that has asked.
#pragma once
#include <algorithm>
#include <concepts>
#include <optional>
#include <string>
#include <vector>

#include "framework/id.h"
#include "game/game_power_config.h"
#include "platform/core/handler.h"

// What tells one offer from the next of its kind: an id and its level, a stage, the times already bought.
class About {
 public:
  template <class... T>
    requires(sizeof...(T) > 0 && !(std::same_as<T, About> || ...))
  About(const T&... what) {
    (add(what), ...);
  }
  bool operator==(const About&) const = default;

 private:
  void add(int64_t number) { text_ += std::to_string(number) + '/'; }
  void add(Id id) { text_ += id.text() + '/'; }
  void add(std::string_view text) { (text_ += text) += '/'; }
  std::string text_;
};

// Gold that a yes costs. The player is asked for it, but for an unasked() price if he has turned questions about gold off:
// that of what the button names, never gold in place of something that lacks, nor where he would lose something.
struct Gold {
  Gold(int64_t gold = 0, bool unasked = false) : amount(gold), isUnasked(unasked) {}
  operator int64_t() const { return amount; }
  int64_t amount;
  bool isUnasked;
};
inline Gold unasked(int64_t gold) { return {gold, true}; }
inline Gold unasked(int64_t gold, int64_t read) { return {gold, gold <= read}; }  // dearer than the button said: asked

struct Offer {
  About of;           // with the goods that it costs, where these change by themselves
  int64_t level = 0;  // or an amount that rises with each yes: who taps on means the next one, too
  Gold gold = {};
  std::vector<RewardItem> costs = {};  // goods, besides the gold
  bool areCostsBeside = false;         // in place of that: the page tells them, as an army and its food
  std::string content = {};  // the question; without one the press itself agrees, also to the price that it names
  Handler<void()> onYes = {};
  Handler<void()> onNo = {};
  Handler<void()> onShort = {};                          // he has too little gold, and has been told so
  std::string okText = {}, cancelText = {}, title = {};  // empty = the usual ones
  std::string tip = {}, num = {};                        // further lines
  std::string gameSettingKey = {};                       // of another setting by which the answer is yes without asking
  bool needsGoldFirst = false;                           // who can't pay is told so in place of the question
  int whyNot = 0;                                        // the text for who presses it all the same: it isn't to be had
  int onceFree = 0;                                      // the text for who reads the question until it costs nothing

  bool isSame(const Offer& o) const { return of == o.of && level == o.level; }
  bool isFree() const {
    return gold <= 0 && !areCostsBeside &&
           std::ranges::all_of(costs, [](const RewardItem& one) { return one.num <= 0; });
  }
  bool isAsked() const { return !content.empty() && (gold > 0 || !gold.isUnasked); }  // not for unasked(0): it is free
  bool canPayOrSay() const;
};

class Question {
 public:
  using Offering = Handler<std::optional<Offer>()>;
  static void ask(const Offering& offering, const Handler<bool()>& isSeen = {});  // which ends the question

  // Asks for a panel, a module, or a widget of one. The function may have one bound argument.
  template <class X, class Y, class... A, class... B>
  static void ask(X* by, std::optional<Offer> (Y::*offer)(A...) const, const B&... about) {
    askBy(by, handler(static_cast<const Y*>(by), offer, about...));
  }
  template <class X, class Y, class... A, class... B>
  static void ask(X* by, std::optional<Offer> (Y::*offer)(A...), const B&... about) {
    askBy(by, handler(static_cast<Y*>(by), offer, about...));
  }

  // Whether the panel that offers something is seen; none for who is no panel.
  template <class X>
  static Handler<bool()> seen(X* by) {
    if constexpr (requires { by->isSeen(); })
      return handler(by, [by] { return by->isSeen(); });
    else
      return {};
  }

 private:
  template <class X>
  static void askBy(X* by, const Offering& offering) {
    ask(offering, seen(by));
  }
};
