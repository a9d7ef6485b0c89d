#include "modules/city/science/science_module.h"

#include "game/proxy/social/comment_proxy.h"
#include "game/text_words.h"
#include "modules/city/science/science_research_panel.h"

ScienceMuseumModule::ScienceMuseumModule() : ProductionModule(BuildingTypeConfig::SCIENCE) {
  addPanels<ScienceMuseumPanel>();
}

ScienceMuseumPanel::ScienceMuseumPanel(const PanelPlace& place) : ProductionPanel(place) {
  tabs_.add<ScienceBuildPanel>(TextWords::get(891));      // 建筑
  tabs_.add<ScienceResearchPanel>(TextWords::get(8104));  // 研究
  tabs_.strip().onSelected = handler(this, &ScienceMuseumPanel::onTabSelected);
  frame().setCommentHandle(handler([] { CommentProxy::toCommentModule(CommentSubject::SCIENCE); }));
}

// Players comment on the sciences, not on the academy itself.
void ScienceMuseumPanel::onTabSelected() {
  frame().setCommentVisible(tabs_.getCurPanelName() == ScienceResearchPanel::NAME);
}

void ScienceMuseumPanel::refresh() {
  if (Building academy = building()) setTitleImg("taixueyuan", fmt::format("(Lv.{})", academy->level));
}
