#include "game/proxy/events/general_and_soldier_proxy.h"

#include "framework/config_data_manager.h"
#include "game/winnings.h"

namespace {

// What the server is asked.
enum Command { RECRUIT = 230024, TRAIN = 230025 };

struct Lists {
  std::vector<TheleagueInfo> theleague;
  FIELDS(theleague)
};
struct RecruitRequest {
  int activityId = 0, times = 0;
  FIELDS(activityId, times)
};
struct RecruitAnswer {
  int rs = 0;
  std::vector<TheleaguePiece> attr;
  std::vector<GainedPieces> times;
  FIELDS(rs, attr, times)
};
struct TrainRequest {
  int activityId = 0, id = 0;
  FIELDS(activityId, id)
};
struct TrainAnswer {
  int rs = 0, id = 0;
  TheleaguePiece attr;
  FIELDS(rs, id, attr)
};

}  // namespace

GeneralAndSoldierProxy::GeneralAndSoldierProxy()
    : ActivityRecords(ActivityDefine::LIMIT_JIANG_BING_ID, &Lists::theleague) {
  onGranted<RECRUIT>([this](const RecruitAnswer& answer, const RecruitRequest& request) {
    TheleagueInfo& info = change(request.activityId);
    if (request.times == 1 && info.free > 0) --info.free;
    // The pieces are shown first: they fly before they are counted.
    MsgCenter::sendNotification(AppEvent::PROXY_GENERAL_SOLDIER_RECRUIT, {request.activityId, answer.times});
    take(request.activityId, answer.attr);
  });

  onGranted<TRAIN>([this](const TrainAnswer& answer, const TrainRequest& request) {
    take(request.activityId, {answer.attr});
    showWinnings(AppEvent::PROXY_GENERAL_SOLDIER_TRAIN, {request.activityId, request.id},
                 ConfigDataManager::find(ConfigData::SynthesizeItemConfig, request.id).cells<RewardItem>("synthesis"));
  });
}

void GeneralAndSoldierProxy::take(int activityId, const std::vector<TheleaguePiece>& news) {
  auto& pieces = change(activityId).attr;
  for (const TheleaguePiece& piece : news) {
    TheleaguePiece* held = lookUp(pieces, piece.type, &TheleaguePiece::type);
    if (held) {
      held->value = piece.value;
    } else {
      pieces.push_back(piece);
    }
  }
  tell();
}

std::vector<GeneralAndSoldierProxy::Pieces> GeneralAndSoldierProxy::getSuipianInfos(int activityId) const {
  const auto& held = of(activityId).attr;
  std::vector<Pieces> all;
  for (Row row : ConfigDataManager::filter(ConfigData::SynthesizeItemConfig,
                                           {{"effectgroup", getRules(activityId).num("compositionID")}})) {
    const TheleaguePiece* piece = lookUp(held, row.num("pietype"), &TheleaguePiece::type);
    const auto& made = row.cells<RewardItem>("synthesis");
    all.push_back({row.num("ID"), piece ? piece->value : 0, row.num("expend"), made.empty() ? 0 : made[0].typeid_});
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
