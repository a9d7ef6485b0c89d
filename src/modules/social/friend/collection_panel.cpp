#include "modules/social/friend/collection_panel.h"

#include "component/screen/basic_module.h"
#include "component/widget/ui_head_img.h"
#include "component/widget/ui_icon.h"
#include "framework/string_utils.h"
#include "game/module_jump_manager.h"
#include "game/state_text.h"
#include "game/text_words.h"
#include "game/words.h"

namespace {

constexpr int kTagTexts = 1122;  // the number before the text of the first tag, 好友

void toggle(std::vector<int>& tags, int tag) {
  if (std::erase(tags, tag) > 0) return;
  tags.push_back(tag);
  std::ranges::sort(tags);
}

bool has(const std::vector<int>& tags, int tag) { return std::ranges::count(tags, tag) > 0; }
std::string buttonOf(int tag) { return "tag" + std::to_string(tag); }
std::string tagText(int tag) { return stateText(kTagTexts, tag); }

// A city is shown by its player's head, another place by its picture.
void showWhat(Node& head, Node& icon, const WorldCollectionInfo& info) {
  bool isCity = info.isPerson == WorldCollectionInfo::CITY;
  head.setVisible(isCity);
  icon.setVisible(!isCity);
  if (isCity) {
    UIHeadImg::on(head).updateData({.icon = info.iconId, .playerId = info.playerId});
  } else {
    UIIcon::on(icon).updateData({GamePowerConfig::Collection, info.buildingType, 0});
  }
}

std::string nameOf(const WorldCollectionInfo& info) {
  return info.isPerson == WorldCollectionInfo::CITY ? TextWords::get(Words::level, info.level) + " " + info.name
                                                    : info.name;
}

}  // namespace

CollectionPanel::CollectionPanel(const PanelPlace& place) : BasicPanel(place) {
  for (int tag = 1; tag <= WorldCollectionInfo::TAGS; ++tag) {
    setText(buttonOf(tag), tagText(tag));
    onHarmlessTap(find(buttonOf(tag)), &CollectionPanel::onTag, tag);
  }
}

// Marks that were changed or removed here are stored now, all at once.
void CollectionPanel::onHideHandler() {
  chosen_.clear();
  proxy<FriendProxy>().synWorldCollectionInfo();
}

void CollectionPanel::onTag(int tag) {
  toggle(chosen_, tag);
  showTags();
  find<ListView>("collectionView").jumpToTop();
}

void CollectionPanel::showTags() {
  for (int tag = 1; tag <= WorldCollectionInfo::TAGS; ++tag) find(buttonOf(tag) + "/on")->setVisible(has(chosen_, tag));
  renderListByType();
}

void CollectionPanel::renderListByType() {
  auto marked = proxy<FriendProxy>().getWorldCollectBySelect(chosen_);
  setText("emptyTxt", chosen_.empty() ? "还没有收藏，可在世界地图上收藏城池与资源点" : "没有带这些标签的收藏");
  fillRows(find("collectionView"), std::move(marked), &CollectionPanel::draw);
}

void CollectionPanel::draw(Line& line, const WorldCollectionInfo& info) {
  showWhat(line.head, line.icon, info);
  line.name.setText(nameOf(info));
  line.pos.setText(TextWords::get(Words::place, info.tileX, info.tileY));
  std::string tags;
  for (int tag : info.tags) tags += (tags.empty() ? "" : "、") + tagText(tag);
  line.tags.setText(tags);

  onTap(line.toMap, &CollectionPanel::toMap, WorldTile{info.tileX, info.tileY});
  onHarmlessTap(line.details, &CollectionPanel::onDetails, info);
}

void CollectionPanel::toMap(WorldTile tile) { ModuleJumpManager::showTile(tile); }
void CollectionPanel::onDetails(const WorldCollectionInfo& info) { module().show<CollectionDetailPanel>(info); }

CollectionDetailPanel::CollectionDetailPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(1121));  // 收藏详情
  for (int tag = 1; tag <= WorldCollectionInfo::TAGS; ++tag) {
    setText(buttonOf(tag), tagText(tag));
    onTap(find(buttonOf(tag)), &CollectionDetailPanel::onTag, tag);
  }
  onTap(find("deleteBtn"), &CollectionDetailPanel::onDelete);
}

void CollectionDetailPanel::setSubject(const WorldCollectionInfo& info) {
  info_ = info;
  showWhat(find("head"), find("icon"), info);
  setText("nameTxt", nameOf(info));

  bool isCity = info.isPerson == WorldCollectionInfo::CITY;
  setText("powerTxt", isCity ? TextWords::get(Words::power) + StringUtils::formatNumberByK3(double(info.power))
                             : TextWords::get(Words::place, info.tileX, info.tileY));
  setText("legionTxt", info.legionName.empty() ? "" : TextWords::get(Words::legionOf) + info.legionName);
  showTags();
}

void CollectionDetailPanel::showTags() {
  for (int tag = 1; tag <= WorldCollectionInfo::TAGS; ++tag)
    find(buttonOf(tag) + "/on")->setVisible(has(info_.tags, tag));
}

void CollectionDetailPanel::onTag(int tag) {
  toggle(info_.tags, tag);
  proxy<FriendProxy>().updateWorldCollectionInfo(info_);
  showTags();
}

void CollectionDetailPanel::onDelete() { Question::ask(this, &CollectionDetailPanel::removalOffer); }

std::optional<Offer> CollectionDetailPanel::removalOffer() {
  if (!proxy<FriendProxy>().findMark(info_)) return {};
  return Offer{.key = {info_.tileX, info_.tileY},
               .content = TextWords::get(1114, info_.name),  // 是否删除收藏{}？
               .onYes = handler(this, &CollectionDetailPanel::remove)};
}

void CollectionDetailPanel::remove() {
  proxy<FriendProxy>().delWorldCollectionInfo(info_);
  hide();
}

void CollectionDetailPanel::onHideHandler() { module().callIfShown(&CollectionPanel::renderListByType); }
