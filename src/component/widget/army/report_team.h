// An army in a report: its men at their posts with those who fell, its adviser and its war book ("reportLeft",
// "reportRight" or "reportTroops" of a layout), and who led it ("reportFacts").
//
//   ReportTeam::on(find("field/left")).show({side.lostInfo, adviser, side.warBookFight});
//   ReportTeam::showFacts(find("leftFacts"), {.name = side.name, .power = 12500, .struckFirst = true});
#pragma once
#include <string>

#include "game/proxy/war/report_army.h"
#include "platform/scene/node.h"

struct ReportLeader {
  std::string name = {}, legion = {};
  int64_t power = 0;
  bool struckFirst = false;  // whether his side did
};

class ReportTeam {
 public:
  // Whether the soldiers' icons show how many of them fell, or only how many there were.
  enum class Count { LOSSES, MEN };
  static ReportTeam& on(Node& place) { return place.getOrAttach<ReportTeam>(); }
  void show(const ReportArmy& army, Count count = Count::LOSSES);
  // Makes the men as large as the place allows. The lowest `foot` of its height stays free.
  void scaleMen(float foot = 0);
  static void showFacts(Node& facts, const ReportLeader& leader);

  explicit ReportTeam(Node& place) : root_(place) {}  // made by on()

 private:
  void showPost(const ReportPost& post, Count count);
  Node& root_;
  Node& posts_ = root_.find("posts");
};
