// The boards on which players comment on heroes, advisers, soldiers and sciences.
#pragma once
#include "game/game_ui.h"
#include "game/modules.h"

enum class CommentSubject { SOLDIER = 1, HERO, SCIENCE, SKILL, ADVISER, TALENT, BUILDING };

struct CommentOpen {  // Modules::CommentModule
  CommentSubject typeId{};
  int childId = 0;  // which one
  std::string name = {};
};

class CommentProxy {
 public:
  static void toCommentModule(CommentSubject subject, int childId, const std::string& name = {}) {
    GameUi::current().openModule(Modules::CommentModule, {subject, childId, name});
  }
};
