#include "game/proxy/events/general_and_soldier_proxy.h"

#include "framework/config_data_manager.h"
#include "game/winnings.h"

namespace {

struct Lists {
  std::vector<TheleagueInfo> theleague;  // for each activity of this kind
  FIELDS(theleague)
};
struct RecruitRequest {
  int activityId = 0, times = 0;
  FIELDS(activityId, times)
};
struct RecruitAnswer {
  int rs = 0;
  std::vector<TheleaguePiece> attr;  // the changed numbers of pieces
  std::vector<GainedPieces> times;
  FIELDS(rs, attr, times)
};
struct TrainRequest {
  int activityId = 0, id = 0;
  FIELDS(activityId, id)
};
struct TrainAnswer {
  int rs = 0, id = 0;
  TheleaguePiece attr;  // how many pieces are left
  FIELDS(rs, id, attr)
};

}  // namespace

GeneralAndSoldierProxy::GeneralAndSoldierProxy()
    : ActivityRecords(ActivityDefine::LIMIT_JIANG_BING_ID, &Lists::theleague) {
  onGranted<RECRUIT>([this](const RecruitAnswer& answer, const RecruitRequest& request) {
    TheleagueInfo& info = editRecord(request.activityId);
    if (request.times == 1 && info.free > 0) --info.free;
    // The pieces are shown first: they fly before they are counted.
    MsgCenter::sendNotification(AppEvent::PROXY_GENERAL_SOLDIER_RECRUIT, {request.activityId, answer.times});
    updatePieces(request.activityId, answer.attr);
  });

  onGranted<TRAIN>([this](const TrainAnswer& answer, const TrainRequest& request) {
    updatePieces(request.activityId, {answer.attr});
    Row training = ConfigDataManager::find(ConfigData::SynthesizeItemConfig, request.id);
    showWinnings(AppEvent::PROXY_GENERAL_SOLDIER_TRAIN, {request.activityId, request.id},
                 training.cells<RewardItem>("synthesis"));
  });
}

void GeneralAndSoldierProxy::updatePieces(int activityId, const std::vector<TheleaguePiece>& changed) {
  auto& pieces = editRecord(activityId).attr;
  for (const TheleaguePiece& piece : changed) addOrReplace(pieces, piece, &TheleaguePiece::type);
  notifyScreens();
}

std::vector<GeneralAndSoldierProxy::Pieces> GeneralAndSoldierProxy::getSuipianInfos(int activityId) const {
  const auto& ownPieces = recordOf(activityId).attr;
  const int group = getRules(activityId).num("compositionID");
  std::vector<Pieces> all;
  for (Row row : ConfigDataManager::filter(ConfigData::SynthesizeItemConfig, {{"effectgroup", group}})) {
    const TheleaguePiece* owned = lookUp(ownPieces, row.num("pietype"), &TheleaguePiece::type);
    all.push_back({.id = row.num("ID"),
                   .currentNum = owned ? owned->value : 0,
                   .needNum = row.num("expend"),
                   .soldierType = firstOf(row.cells<RewardItem>("synthesis")).typeid_});
  }
  return all;
}

GeneralAndSoldierProxy::Price GeneralAndSoldierProxy::getPrice(int activityId) const {
  Row rules = getRules(activityId);
  return {rules.num("price"), rules.num("tenprice")};
}

bool GeneralAndSoldierProxy::recruit(int activityId, int times) {
  return request<RECRUIT>(RecruitRequest{activityId, times});
}

bool GeneralAndSoldierProxy::train(int activityId, int id) { return request<TRAIN>(TrainRequest{activityId, id}); }
