#include "component/widget/gear/ui_resolve_preview.h"

#include <fmt/format.h>

#include "component/widget/component_utils.h"
#include "component/widget/offer_button.h"
#include "framework/config_data_manager.h"
#include "game/text_words.h"

namespace {

// What comes back, each kind once. What things are worth in themselves stands before their materials.
class Returns {
 public:
  // The tables give the worth of a thing as a list of one.
  void addWorth(const std::vector<RewardItem>& list, int64_t times = 1) {
    if (!list.empty()) add({list[0].power, list[0].typeid_, list[0].num * times}, FIRST);
  }
  void addMaterial(const RewardItem& material) { add(material, LAST); }
  std::vector<RewardItem> all;

 private:
  enum Place { FIRST, LAST };
  void add(const RewardItem& reward, Place place) {
    if (reward.num <= 0) return;

    // The number alone is enough: only items and one resource come back, and no item has the resource's number.
    auto same = std::ranges::find(all, reward.typeid_, &RewardItem::typeid_);
    if (same != all.end()) {
      same->num += reward.num;
    } else {
      all.insert(place == FIRST ? all.begin() : all.end(), reward);
    }
  }
};

template <class Id>
auto idsOf(const auto& things, Id id) {
  std::vector<std::decay_t<decltype(things[0].*id)>> ids;
  for (const auto& thing : things) ids.push_back(thing.*id);
  return ids;
}

// Makes the function `updated`. `find` returns a thing by its id, or nothing if the player no longer has it.
auto previewOfRest(const auto& ids, auto find, auto preview) {
  return [=] {
    std::vector<std::decay_t<decltype(*find(ids[0]))>> left;
    for (auto id : ids)
      if (auto thing = find(id)) left.push_back(*thing);
    return left.empty() ? ResolvePreviewData{} : preview(left);
  };
}

std::optional<PieceInfo> ownedPiece(int typeId, int num) {
  return num > 0 ? std::optional(PieceInfo{typeId, num}) : std::nullopt;
}

int numOf(const PieceInfo& piece, ResolvePreviewData::Amount amount) {
  return amount == ResolvePreviewData::ALL_OF_EACH ? piece.num : 1;
}

int64_t countOf(const std::vector<PieceInfo>& pieces, ResolvePreviewData::Amount amount) {
  int64_t count = 0;
  for (const PieceInfo& piece : pieces) count += numOf(piece, amount);
  return count;
}

}  // namespace

ResolvePreviewData ResolvePreviewData::ofParts(const std::vector<OrdnanceInfo>& parts) {
  constexpr int lastCheapPlace = 4;
  Returns returns;
  for (const OrdnanceInfo& part : parts) {
    Row strengthened =
        ConfigDataManager::find(ConfigData::OrdnanceStrConfig, {{"level", part.strgthlv}, {"quality", part.quality}});
    returns.addWorth(
        strengthened.cells<RewardItem>(part.part <= lastCheapPlace ? "onetofourresolve" : "fivetoreightresolve"));

    Row remoulded = ConfigDataManager::find(
        ConfigData::OrdnanceRemConfig, {{"remouldLv", part.remoulv}, {"quality", part.quality}, {"part", part.part}});
    // "remould" is what comes back; the price of remoulding is "need".
    for (const RewardItem& material : remoulded.cells<RewardItem>("remould")) returns.addMaterial(material);
  }

  auto& model = proxy<PartsProxy>();
  const auto ids = idsOf(parts, &OrdnanceInfo::id);
  auto findFree = [](int64_t id) {
    const OrdnanceInfo* part = proxy<PartsProxy>().getInfoById(id);
    return part && part->position == 0 ? part : nullptr;
  };

  return {.gives = returns.all,
          .resolve = handler(&model, [&model, ids] { return model.ordnanceResolveReq(ids); }),
          .updated = previewOfRest(ids, findFree, &ofParts),
          .count = int64_t(parts.size())};
}

ResolvePreviewData ResolvePreviewData::ofPieces(const std::vector<PieceInfo>& pieces, Amount amount) {
  constexpr int filings = 4018;
  Returns returns;
  for (const PieceInfo& piece : pieces) {
    int each = ConfigDataManager::find(ConfigData::OrdnancePieceConfig, piece.typeid_).num("remouldItemFour");
    returns.addMaterial({GamePowerConfig::Item, filings, int64_t(each) * numOf(piece, amount)});
  }

  auto& model = proxy<PartsProxy>();
  const auto kinds = idsOf(pieces, &PieceInfo::typeid_);
  auto findOwned = [](int kind) { return ownedPiece(kind, proxy<PartsProxy>().getPieceNumByID(kind)); };

  return {.gives = returns.all,
          .resolve =
              handler(&model, [&model, kinds, amount] { return model.pieceResolveReq(kinds, amount == ALL_OF_EACH); }),
          .updated = previewOfRest(kinds, findOwned,
                                   [amount](const std::vector<PieceInfo>& left) { return ofPieces(left, amount); }),
          .count = countOf(pieces, amount)};
}

ResolvePreviewData ResolvePreviewData::ofTreasures(const std::vector<TreasureInfo>& treasures) {
  Returns returns;
  for (const TreasureInfo& treasure : treasures)
    returns.addWorth(HeroTreasureProxy::getDataFromTreasureBaseConfig(treasure.typeid_).cells<RewardItem>("resolve"));

  auto& model = proxy<HeroTreasureProxy>();
  const auto ids = idsOf(treasures, &TreasureInfo::id);
  auto findFree = [](int64_t id) {
    const TreasureInfo* treasure = proxy<HeroTreasureProxy>().getTreasureInfoByDbId(id);
    return treasure && treasure->postId == 0 ? treasure : nullptr;
  };
  auto isPurified = [](const TreasureInfo& treasure) { return !treasure.baseInfo.empty(); };

  return {.gives = returns.all,
          .resolve = handler(&model, [&model, ids] { return model.resolve(ids); }),
          .updated = previewOfRest(ids, findFree, &ofTreasures),
          .count = int64_t(treasures.size()),
          .purified = std::ranges::count_if(treasures, isPurified)};
}

ResolvePreviewData ResolvePreviewData::ofFragments(const std::vector<PieceInfo>& fragments, Amount amount) {
  Returns returns;
  for (const PieceInfo& fragment : fragments) {
    Row row = HeroTreasureProxy::getDataFromTreasurePieceConfig(fragment.typeid_);
    returns.addWorth(row.cells<RewardItem>("remouldItemFour"), numOf(fragment, amount));
  }

  auto& model = proxy<HeroTreasureProxy>();
  const auto kinds = idsOf(fragments, &PieceInfo::typeid_);
  auto findOwned = [](int kind) { return ownedPiece(kind, proxy<HeroTreasureProxy>().getPieceNumByID(kind)); };
  auto resolve = [&model, kinds, amount] { return model.resolvePieces(kinds, amount == ALL_OF_EACH); };

  return {.gives = returns.all,
          .resolve = handler(&model, resolve),
          .updated = previewOfRest(kinds, findOwned,
                                   [amount](const std::vector<PieceInfo>& left) { return ofFragments(left, amount); }),
          .count = countOf(fragments, amount)};
}

UIResolvePreview::UIResolvePreview(const PanelPlace& place) : BasicPanel(place, "ResolvePopup") {
  setTitle(TextWords::get(326));               // 分解预览
  setText("sureBtn", TextWords::get(800023));  // 分解
  onTap(find("cancelBtn"), &UIResolvePreview::onCancel);
  listen(AppEvent::PARTS_UPDATE_INFO, &UIResolvePreview::onUpdate);
  listen(AppEvent::PARTS_PIECE_CHANGE_INFO, &UIResolvePreview::onUpdate);
  listen(AppEvent::PROXY_TREASURE_UPDATE_INFO, &UIResolvePreview::onUpdate);
  listen(AppEvent::PROXY_TREASURE_PIECE_UPDATE_INFO, &UIResolvePreview::onUpdate);
}

void UIResolvePreview::setSubject(const ResolvePreviewData& data) {
  data_ = data;
  draw();
  moveFromUnderThumb(find("sureBtn"));
}

void UIResolvePreview::onUpdate() {
  if (!data_.updated) return;
  data_ = data_.updated();
  if (!data_.resolve) return hide();  // nothing is left
  draw();
}

void UIResolvePreview::draw() {
  const std::string purified = data_.purified > 0 ? TextWords::get(800024, data_.purified) : "";  // （{}件已洗练）
  setText("infoTxt", TextWords::get(800025, data_.count, purified));  // 分解{}件{}，可获得以下物品
  offerOn(find("sureBtn"), this, &UIResolvePreview::resolveOffer);
  ComponentUtils::renderReturns(find("list"), data_.gives);
}

std::optional<Offer> UIResolvePreview::resolveOffer() {
  std::string gives;
  for (const RewardItem& item : data_.gives) gives += fmt::format("{}*{} ", item.typeid_, item.num);
  return Offer{.key = {gives}, .areCostsOnPage = true, .onYes = handler(this, &UIResolvePreview::onResolve)};
}

void UIResolvePreview::onResolve() {
  if (data_.resolve()) hide();
}
