// A question to the player about something that may change while he reads it. Whoever asks has a function that says
// what is offered now:
//
//   offerOn(find("top/addBtn"), this, &ArenaMainPanel::moreFightsOffer);  // a button asks it (offer_button.h),
//   Question::ask(this, &ArenaMainPanel::moreFightsOffer);                // or the screen itself
//
//   std::optional<Offer> ArenaMainPanel::moreFightsOffer() const {
//     const ArenaInfo* info = proxy<ArenaProxy>().getAllInfos();
//     if (!info) return {};
//     return Offer{.key = {info->challengetimes > 0},  // a new day brings challenges, which ends the question
//                  .gold = info->money,
//                  // 是否花费…元宝购买一次挑战机会？
//                  .content = TextWords::get(19003) + std::to_string(info->money) + TextWords::get(19004),
//                  .onYes = handler([] { proxy<ArenaProxy>().buyChallenge(); })};
//   }
//
// The function is called to ask, several times a second while the question is open, and once more when the player
// agrees, so that he gets what he has read. By then the offer may be
// - the same at the same price or less: it is done;
// - dearer: he is asked anew, in a box of its own;
// - gone, or about another thing: the box closes with a message.
//
// The function only looks and says nothing itself: it calls none that ends in OrSay (game/say.h). It yields
// - {} for what the player has seen and is gone: he is told that things have changed;
// - an offer with a whyNot for what he can't have for a reason that he should read: none left, too low a level.
// What the offer is about is bound by value (`handler(..., id)`): the screen may show something else by the time of the
// call. A question ends with the panel or module that has asked.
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
class OfferKey {
 public:
  template <class... T>
    requires(sizeof...(T) > 0 && !(std::same_as<T, OfferKey> || ...))
  OfferKey(const T&... parts) {
    (add(parts), ...);
  }
  bool operator==(const OfferKey&) const = default;

 private:
  void add(int64_t number) { text_ += std::to_string(number) + '/'; }
  void add(Id id) { text_ += id.text() + '/'; }
  void add(std::string_view text) {
    text_ += text;
    text_ += '/';
  }
  std::string text_;
};

struct Offer {
  // What is offered, and also what goods it costs, if that may change by itself.
  OfferKey key;
  // What tells offers apart, too, but rises with each yes. A player who keeps tapping the button means the next level,
  // too; an open question ends when it changes.
  int64_t level = 0;

  int64_t gold = 0;
  // The question is only whether the player wants to pay gold: it is left out if there is none to pay, whatever goods
  // are taken, and if he has turned off questions about gold. This is for draws, speed-ups and purchases whose button
  // names the price, never for gold in place of something that is missing, nor where he would lose something.
  bool isOnlyAboutGold = false;
  std::vector<RewardItem> costs = {};  // goods, besides the gold
  bool areCostsOnPage = false;         // the page shows the goods instead, as an army and its food

  // The question. Without one, a press agrees at once, also to the price.
  std::string content = {};
  Handler<void()> onYes = {};
  Handler<void()> onNo = {};
  Handler<void()> onShort = {};  // called when the player has too little gold, and has been told so
  std::string okText = {}, cancelText = {}, title = {};  // empty = the usual ones
  std::string tip = {}, num = {};                        // further lines

  // The stored setting that turns this question off, if it isn't the one about gold. The answer is then yes.
  std::string gameSettingKey = {};
  // A player who can't pay is told so in place of the question.
  bool checksGoldFirst = false;
  // Numbers of texts: why it can't be had, for a player who presses all the same, and what he is told if it becomes
  // free while he reads the question.
  int whyNot = 0;
  int sayWhenFree = 0;

  bool isSame(const Offer& o) const { return key == o.key && level == o.level; }
  bool isFree() const {
    return gold <= 0 && !areCostsOnPage &&
           std::ranges::all_of(costs, [](const RewardItem& good) { return good.num <= 0; });
  }
  bool isAsked() const { return !content.empty() && (gold > 0 || !isOnlyAboutGold); }
  bool canPayOrSay() const;
};

class Question {
 public:
  using Offering = Handler<std::optional<Offer>()>;
  // The question ends when `isOpen` answers false.
  static void ask(const Offering& offering, const Handler<bool()>& isOpen = {});

  // Asks on behalf of a panel, a module, or a widget of one. The function may have one bound argument.
  template <class X, class Y, class... A, class... B>
  static void ask(X* by, std::optional<Offer> (Y::*offer)(A...) const, const B&... about) {
    askBy(by, handler(static_cast<const Y*>(by), offer, about...));
  }
  template <class X, class Y, class... A, class... B>
  static void ask(X* by, std::optional<Offer> (Y::*offer)(A...), const B&... about) {
    askBy(by, handler(static_cast<Y*>(by), offer, about...));
  }

  // Answers whether the panel or module `by` is open, so that a question ends with it. Empty for a widget, which takes
  // its questions along when its panel ends.
  template <class X>
  static Handler<bool()> whileOpen(X* by) {
    if constexpr (requires { by->isOpen(); }) {
      return handler(by, [by] { return by->isOpen(); });
    } else {
      return {};
    }
  }

 private:
  template <class X>
  static void askBy(X* by, const Offering& offering) {
    ask(offering, whileOpen(by));
  }
};
