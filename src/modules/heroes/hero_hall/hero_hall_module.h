// The general's mansion: all heroes, the pieces that new ones are made of, and the formations of the army.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/question.h"
#include "game/proxy/heroes/hero_proxy.h"

class HeroHallModule : public BasicModule {
 public:
  HeroHallModule();

  // What the player can do about a kind of pieces.
  static bool hasEnoughPieces(int pieceId);  // for a new hero; pieces that stand in for others never make one
  static Offer recruitOffer(int pieceId);    // offers the hero for his pieces
  void obtain(int pieceId);                  // opens the campaign, and tells where these pieces are won

 private:
  void onShowResolve(const HeroResolvePreview& preview);
};
