// Every science with its level and what the next one takes. What is being researched stands first, then what waits.
#pragma once
#include "component/widget/city/work_questions.h"
#include "game/proxy/player/role_proxy.h"
#include "game/proxy/player/task_proxy.h"
#include "modules/city/production_module.h"

class ScienceResearchPanel : public ProductionPanel {
 public:
  static constexpr auto NAME = "ScienceResearchPanel";
  explicit ScienceResearchPanel(const PanelPlace& place) : ProductionPanel(place) {
    listen(AppEvent::PROXY_UPDATE_BUFF_NUM, &ScienceResearchPanel::refresh);
    listen(AppEvent::PROXY_UPDATE_ROLE_INFO, &ScienceResearchPanel::refresh);  // resources grow
    listen(AppEvent::PROXY_TASK_INFO_UPDATE, &ScienceResearchPanel::onTaskChanged);
    listen(AppEvent::PROXY_BUILDING_PROD_UPDATE, &ScienceResearchPanel::onOrdered);
  }
  void update() override;

 private:
  struct Science {
    Row row;
    int type = 0, level = 0;
    std::optional<ProductionInfo> order = {};
  };
  struct ScienceRow {
    Node& root;
    Node& icon = root.find("icon");
    Text& name = root.find("nameTxt");
    Text& level = root.find("lvTxt");
    Node& clock = root.find("clockImg");
    Text& time = root.find("timeTxt");
    Text& limit = root.find("limitTxt");
    Node& timeBar = root.find("timeBar");
    ProgressBar& bar = root.find("timeBar/bar");
    Text& timeLeft = root.find("timeBar/num");
    Button& upgrade = root.find("upBtn");
    Button& cancel = root.find("cancelBtn");
    Button& quick = root.find("quickBtn");
    Science science = {};
  };

  void refresh() override;
  void onTaskChanged() { renderTaskIcon(); }
  void onShowHandler() override;
  std::vector<Science> sciences() const;
  void drawScience(ScienceRow& row, const Science& science, int index);
  void drawProgress(ScienceRow& row);
  int researchSeconds(const Science& science) const;  // seconds that the next level takes

  void onTip(int science);
  std::optional<Offer> nextLevelOffer(int science) const;
  void onOrdered(const AcceptedOrder& order);
  std::optional<Offer> cancelOffer(const RunningOrder& order) const { return cancelOrderOffer(order); }
  void onSpeedUp(const ProductionInfo& order);

  Building academy_;
  ListView& list_ = find("scienceList");
};
