#include "component/screen/come_whole.h"

#include "component/screen/game_layer.h"
#include "platform/scene/director.h"

// While the mask is up, a screen slides in, which waits by itself, or clouds pass, which mustn't stand still.
void comeWhole() {
  if (!GameLayer::isMask()) Director::awaitPictures();
}
