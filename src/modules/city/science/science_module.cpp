#include "modules/city/science/science_module.h"

#include "game/proxy/player/role_proxy.h"
#include "game/text_words.h"
#include "modules/city/science/science_research_panel.h"

ScienceMuseumModule::ScienceMuseumModule() {
  panels<ScienceMuseumPanel, ScienceBuildPanel, ScienceResearchPanel>();
  listen(AppEvent::CUR_BUILDING_UPDATE, &ScienceMuseumPanel::showTitle);
  listen(AppEvent::CUR_BUILDING_UPDATE, &ScienceResearchPanel::onChange);
  listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &ScienceResearchPanel::onChange);
}
void ScienceMuseumModule::onOpenModule(const ExtraMsg&) { call(&ScienceMuseumPanel::showTitle); }

ScienceMuseumPanel::ScienceMuseumPanel(const PanelPlace& place) : BasicPanel(place) {
  tabs.add<ScienceBuildPanel>(TextWords::get(891));
  tabs.add<ScienceResearchPanel>(TextWords::get(8104));
}
void ScienceMuseumPanel::showTitle() {
  if (Building academy = proxy<BuildingProxy>().getCurBuildingInfo())
    frame().setTitleImg("taixueyuan", fmt::format("(Lv.{})", academy->level));
}
