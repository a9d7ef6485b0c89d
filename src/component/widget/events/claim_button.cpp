#include "component/widget/events/claim_button.h"

#include "component/screen/node_utils.h"
#include "game/text_words.h"
#include "platform/scene/button.h"

void showClaim(Button& button, bool isTaken, bool isReached) {
  button.setText(TextWords::get(isTaken ? 1112 : 1111));
  NodeUtils::setEnable(button, isReached && !isTaken);
}
