// The general's mansion: all heroes, the pieces that new ones are made of, and the formations of the army.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/question.h"
#include "game/proxy/heroes/hero_proxy.h"

class HeroHallModule : public BasicModule {
 public:
  HeroHallModule();

  // What the player can do about a kind of pieces.
  static bool isEnough(int pieceId);        // whether they make a new hero; those that stand in for others never do
  static Offer recruitsOffer(int pieceId);  // offers that hero for them
  void obtain(int pieceId);                 // opens the campaign, and tells where these pieces are won

 private:
  void onShowResolve(const HeroResolvePreview& preview);
};
