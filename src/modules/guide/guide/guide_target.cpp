#include "modules/guide/guide/guide_target.h"

#include <fmt/core.h>

#include "component/screen/basic_module.h"
#include "framework/string_utils.h"
#include "game/proxy/player/task_proxy.h"
#include "game/proxy/war/dungeon_proxy.h"
#include "modules/city/main_scene/main_scene_panel.h"
#include "modules/war/region/region_module.h"
#include "platform/scene/scroll_view.h"

namespace {

// "land12" stands for an empty field that takes the same buildings as field 12, "land" for any empty one.
int emptyField(BasicModule& city, const std::string& name) {
  auto* cityPanel = dynamic_cast<MainScenePanel*>(city.getMainPanel());
  if (!cityPanel) return 0;
  const char* number = name.c_str() + std::string_view("land").size();
  const int similarField = std::atoi(number);  // 0: the name is only "land"
  return similarField != 0 ? cityPanel->getOneOfAllLand(similarField) : cityPanel->getOneOfAllLand2();
}

}  // namespace

BasicModule* moduleOfGuide(const Row& step) { return BasicModule::getModule(std::string(step.text("module"))); }

Node* guideWidget(const Row& step, std::string_view column) {
  BasicModule* module = moduleOfGuide(step);
  std::string names(step.text(column));
  if (!module || !module->isOpen() || names.empty()) return nullptr;

  auto [chapter, place] = proxy<TaskProxy>().getGuideDungeonInfo();
  // The task's stage, or the last open one if the task's isn't open yet.
  const int lastOpenStage = std::max(1, proxy<DungeonProxy>().getDungeonOpenNum(chapter));
  const int stage = std::min(place, lastOpenStage);

  for (std::string name : StringUtils::splitString(names, "|")) {
    if (name == "chapter") name = fmt::format("panel{}", chapter);
    if (name == "stage") name = fmt::format("city{}", stage);
    if (name.starts_with("land")) name = fmt::format("buildingPos{}", emptyField(*module, name));
    Node* widget = module->getWidget(step.text("panel"), name);
    if (widget && widget->isShown()) return widget;

    // Only the rows that are in view have widgets. So the list is scrolled to the chapter, and the next call finds it.
    if (names == "chapter") module->callIfShown(&CenterRegionPanel::scrollToChapter, chapter);
  }
  return nullptr;
}

// Lists and maps show the newest chapter or stage first, but a task may lead back to one that is out of view.
void bringIntoView(Node& widget) {
  Vec2 centre = widget.middle();
  for (Node* outer = widget.parent(); outer; outer = outer->parent()) {
    auto* list = dynamic_cast<ScrollView*>(outer);
    if (!list) continue;

    bool isVertical = list->direction() == ScrollView::Vertical;
    Vec2 inView = list->toLocal(widget.toWorld(centre));
    Vec2 inList = list->inner().toLocal(widget.toWorld(centre));
    float viewLength = isVertical ? list->height() : list->width();
    float positionInView = isVertical ? inView.y : inView.x;
    const bool isInView = positionInView >= 0 && positionInView <= viewLength;
    if (isInView) continue;

    float fromStart = isVertical ? list->inner().height() - inList.y : inList.x;
    list->jumpPast(fromStart - viewLength / 2);
  }
}
