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

constexpr int kTagTexts = 1122;  // the texts of the tags, which count from 1, follow this number: 1123 is 好友

void toggle(std::vector<int>& tags, int tag) {
  const bool wasOn = std::erase(tags, tag) > 0;
  if (wasOn) return;

  tags.push_back(tag);
  std::ranges::sort(tags);
}

bool contains(const std::vector<int>& tags, int tag) { return std::ranges::count(tags, tag) > 0; }
std::string buttonOf(int tag) { return "tag" + std::to_string(tag); }
std::string tagText(int tag) { return stateText(kTagTexts, tag); }

// A city is shown by its player's head, another place by its picture.
void showPicture(Node& head, Node& icon, const WorldCollectionInfo& info) {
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
  if (info.isPerson != WorldCollectionInfo::CITY) return info.name;
  return TextWords::get(Words::level, info.level) + " " + info.name;
}

}  // namespace

CollectionPanel::CollectionPanel(const PanelPlace& place) : BasicPanel(place) {
  for (int tag = 1; tag <= WorldCollectionInfo::TAGS; ++tag) {
    setText(buttonOf(tag), tagText(tag));
    onTap(find(buttonOf(tag)), &CollectionPanel::onTag, tag);
  }
}

// The marks that the player has changed or removed here are stored all at once.
void CollectionPanel::onHideHandler() {
  chosenTags_.clear();
  proxy<FriendProxy>().synWorldCollectionInfo();
}

void CollectionPanel::onTag(int tag) {
  toggle(chosenTags_, tag);
  showTags();
  find<ListView>("collectionView").jumpToTop();
}

void CollectionPanel::showTags() {
  for (int tag = 1; tag <= WorldCollectionInfo::TAGS; ++tag)
    find(buttonOf(tag) + "/on")->setVisible(contains(chosenTags_, tag));
  renderListByType();
}

void CollectionPanel::renderListByType() {
  auto marked = proxy<FriendProxy>().getWorldCollectBySelect(chosenTags_);
  // 还没有收藏，可在世界地图上收藏城池与资源点 / 没有带这些标签的收藏
  setText("emptyTxt", TextWords::get(chosenTags_.empty() ? 1141 : 1142));
  fillRows(find("collectionView"), std::move(marked), &CollectionPanel::drawPlace);
}

void CollectionPanel::drawPlace(Line& line, const WorldCollectionInfo& info) {
  showPicture(line.head, line.icon, info);
  line.name.setText(nameOf(info));
  line.pos.setText(TextWords::get(Words::place, info.tileX, info.tileY));
  std::string tags;
  for (int tag : info.tags) tags += (tags.empty() ? "" : "、") + tagText(tag);
  line.tags.setText(tags);

  onGuardedTap(line.toMap, &CollectionPanel::showOnMap, WorldTile{info.tileX, info.tileY});
  onTap(line.details, &CollectionPanel::onDetails, info);
}

void CollectionPanel::showOnMap(WorldTile tile) { ModuleJumpManager::showTile(tile); }
void CollectionPanel::onDetails(const WorldCollectionInfo& info) { module().show<CollectionDetailPanel>(info); }

CollectionDetailPanel::CollectionDetailPanel(const PanelPlace& place) : BasicPanel(place) {
  setTitle(TextWords::get(1121));  // 收藏详情
  for (int tag = 1; tag <= WorldCollectionInfo::TAGS; ++tag) {
    setText(buttonOf(tag), tagText(tag));
    onGuardedTap(find(buttonOf(tag)), &CollectionDetailPanel::onTag, tag);
  }
  onGuardedTap(find("deleteBtn"), &CollectionDetailPanel::onDelete);
}

void CollectionDetailPanel::setSubject(const WorldCollectionInfo& info) {
  info_ = info;
  showPicture(find("head"), find("icon"), info);
  setText("nameTxt", nameOf(info));

  bool isCity = info.isPerson == WorldCollectionInfo::CITY;
  setText("powerTxt", isCity ? TextWords::get(Words::power) + StringUtils::formatNumberByK3(double(info.power))
                             : TextWords::get(Words::place, info.tileX, info.tileY));
  setText("legionTxt", info.legionName.empty() ? "" : TextWords::get(Words::legionOf) + info.legionName);
  showTags();
}

void CollectionDetailPanel::showTags() {
  for (int tag = 1; tag <= WorldCollectionInfo::TAGS; ++tag)
    find(buttonOf(tag) + "/on")->setVisible(contains(info_.tags, tag));
}

void CollectionDetailPanel::onTag(int tag) {
  toggle(info_.tags, tag);
  proxy<FriendProxy>().updateWorldCollectionInfo(info_);
  showTags();
}

void CollectionDetailPanel::onDelete() { Question::ask(this, &CollectionDetailPanel::removeMarkOffer); }

std::optional<Offer> CollectionDetailPanel::removeMarkOffer() {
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
