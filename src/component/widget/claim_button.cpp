#include "component/widget/claim_button.h"

#include "component/screen/node_utils.h"
#include "game/text_words.h"
#include "platform/scene/button.h"

std::string textOf(Claim claim, const ClaimTexts& texts) {
  if (claim == Claim::TAKEN) return TextWords::get(texts.taken);
  return TextWords::get(claim == Claim::READY ? texts.ready : texts.ahead);
}

void showClaim(Button& button, Claim claim, const ClaimTexts& texts) {
  button.setText(textOf(claim, texts));
  NodeUtils::setEnable(button, claim == Claim::READY);
}
