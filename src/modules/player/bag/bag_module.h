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
  struct TokenItem {
    int typeId, tokenTypeId;
    int textWithToken, textWithoutToken;  // the questions that the player is asked
  };

  void useNow(int typeId);
  // An offer to use the item after a question, whose buttons say 使用 and 取消.
  static Offer confirmedUseOffer(int typeId, const std::string& question, const Handler<void()>& use);
  std::optional<Offer> moveCityOffer(int typeId);
  std::optional<Offer> useWithTokenOffer(const TokenItem& item);
  std::optional<Offer> replaceEffectOffer(const ReplaceQuestion& question);
  void onUsed(const ItemDeal& deal);
  void contributeToLegion(int typeId);
  void giveRedPacket(int typeId);
  void openEspecialUse(int typeId, EspecialUseOpen::Use use);

  void onChangePoint(const ChangePointAnswer& answer);
  void onLegionContribute();
  void onReplaceQuestion(const ReplaceQuestion& question);
  static bool mustAskAgain(int typeId);
};
