#include "component/screen/come_whole.h"

#include "component/screen/game_base_state.h"
#include "platform/scene/director.h"

// While the mask is up, a screen slides in, which waits by itself, or clouds pass, which mustn't stand still.
void comeWhole() {
  auto* state = dynamic_cast<GameBaseState*>(&GameUi::current());
  if (state && !state->getGameLayer().isMask()) Director::awaitPictures();
}
