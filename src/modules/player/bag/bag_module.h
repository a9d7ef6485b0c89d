// The bag. Its panels show what the player holds; the module knows where the use of an item leads: to the server, to a
// question, or to another screen.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/question.h"
#include "game/proxy/player/item_proxy.h"

class BagModule : public BasicModule {
 public:
  BagModule();
  // What the button of an item does. None if the player no longer holds the item.
  std::optional<Offer> useOffer(int typeId);

 private:
  // An item whose use costs a token as well, or gold when the player has no token.
  struct Token {
    int typeId, token;          // the types of the item and of the token
    int textWith, textWithout;  // the questions of a player with the token, and without it
  };

  void useNow(int typeId);
  static Offer toUseOffer(int typeId, const std::string& question, const Handler<void()>& use);
  std::optional<Offer> moveOffer(int typeId);
  std::optional<Offer> useWithTokenOffer(const Token& item);
  std::optional<Offer> replaceOffer(const ReplaceQuestion& asked);
  void onUsed(const ItemDeal& deal);
  void contributeToLegion(int typeId);
  void giveRedPacket(int typeId);
  void openEspecialUse(int typeId, EspecialUseOpen::Use use);

  void onChangePoint(const ChangePointAnswer& answer);
  void onLegionContribute();
  void onSurfaceGoods(const ReplaceQuestion& asked);
  static bool mustAskAgain(int typeId);
};
