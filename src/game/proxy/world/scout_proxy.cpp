#include "game/proxy/world/scout_proxy.h"

namespace {

enum SpyStep { PRICE = 1, GO };  // a spy is asked for twice: first for his price, then to go
struct SpyAnswer {
  int rs = 0, type = 0, x = 0, y = 0, price = 0, force = 0;
  Id mailId;
  std::optional<MailDetailInfo> report;
  FIELDS(rs, type, x, y, price, force, mailId, report)
};
struct SpyRequest {
  int type = 0, x = 0, y = 0, force = 0;
  FIELDS(type, x, y, force)
};
struct SearchRequest {
  int x = 0, y = 0, opt = 0;
  FIELDS(x, y, opt)
};
struct SearchAnswer {
  int rs = 0;
  std::vector<WorldSearchInfo> checkInfos;
  FIELDS(rs, checkInfos)
};

}  // namespace

ScoutProxy::ScoutProxy() {
  onGranted<SPY>([](const SpyAnswer& answer) {
    if (answer.type == GO) {
      MailOpen spied{.readId = answer.mailId};
      if (answer.report) spied.report = std::make_shared<MailDetailInfo>(*answer.report);
      return MsgCenter::sendNotification(AppEvent::PROXY_WORLD_SPIED, spied);
    }

    MsgCenter::sendNotification(AppEvent::PROXY_WORLD_SPY_OFFER,
                                {{answer.x, answer.y}, answer.price, answer.force != 0});
  });

  onGranted<SEARCH>([](const SearchAnswer& answer, const SearchRequest& asked) {
    MsgCenter::sendNotification(AppEvent::PROXY_WORLD_FOUND, {{asked.x, asked.y}, answer.checkInfos});
  });
}

void ScoutProxy::search(WorldTile around, Find kind) const {
  query<SEARCH>(SearchRequest{around.x, around.y, int(kind)});
}

void ScoutProxy::askSpyPrice(WorldTile tile, bool force) const {
  query<SPY>(SpyRequest{PRICE, tile.x, tile.y, force ? 1 : 0});
}

bool ScoutProxy::spy(const SpyOffer& offer) {
  return request<SPY>(SpyRequest{GO, offer.tile.x, offer.tile.y, offer.force ? 1 : 0});
}
