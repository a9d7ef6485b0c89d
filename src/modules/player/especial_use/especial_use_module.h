// Items that need a name or a text: a new name, a player to look for or to challenge, a notice, a red packet.
#pragma once
#include "component/screen/basic_module.h"
#include "component/widget/question.h"
#include "game/proxy/player/item_proxy.h"
#include "platform/scene/edit_box.h"

class EspecialGoodsUseModule : public BasicModule {
 public:
  EspecialGoodsUseModule();

 private:
  void onOpenModule(const ExtraMsg& extraMsg) override;
};

class EspecialGoodsUsePanel : public BasicPanel {
 public:
  static constexpr auto NAME = "EspecialGoodsUsePanel";
  explicit EspecialGoodsUsePanel(const PanelPlace& place);
  void prepare(const EspecialUseOpen& open);

 private:
  struct Way;
  const Way& way() const;
  using Step = void (EspecialGoodsUsePanel::*)();
  std::optional<Offer> useOffer(Step step);     // what a page's button does: the step uses the item
  std::optional<Offer> sendOffer(int channel);  // what the button of a channel does
  void onShowHandler() override;
  void showPage(std::string_view page);

  // Shows the box for a name.
  void showNameBox();
  void showSure();  // the button is dark while the box is empty
  void onPick();
  void onPicked(const std::vector<std::string>& names);
  void onSure();
  void onFound(const PlayerFound& answer);
  void onUsed(const EspecialUseAnswer& answer);

  void onSendNotice();

  // Shows for whom a red packet can be.
  void showChannels();
  void onChannel(int channel);

  void close();
  void forget();  // empties both boxes
  void noteSent(const std::string& words);
  void onItems();
  void onClosePanelHandler() override { close(); }

  EspecialUseOpen open_;  // the item, and how it is used
  // The words that were sent with an item. Once fewer than `held` of it are left, they have been used.
  struct Sent {
    int typeId = 0, held = 0;
    std::string words;
  } sent_;
  EditBox& nameBox_ = find("namePage/nameBox");
  EditBox& noticeBox_ = find("noticePage/noticeBox");
};
