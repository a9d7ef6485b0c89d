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
  void prepare(const EspecialUseOpen& item);

 private:
  struct NamePrompt;
  const NamePrompt& namePrompt() const;
  using SendStep = void (EspecialGoodsUsePanel::*)();
  std::optional<Offer> useOffer(SendStep send);       // to use the item by calling `send`
  std::optional<Offer> sendPacketOffer(int channel);  // to send a red packet to a channel
  void onShowHandler() override;
  void showPage(std::string_view page);

  void showNameBox();
  void updateSureBtn();  // the button is dark while the box for a name is empty
  void openPlayerPicker();
  void onPlayerPicked(const std::vector<std::string>& names);
  void useWithName();
  void onPlayerFound(const PlayerFound& answer);
  void onUsed(const EspecialUseAnswer& answer);

  void sendNotice();

  void showChannels();  // shows to whom a red packet can be sent
  void onChannel(int channel);

  void close();
  void emptyBoxes();
  void rememberSent(const std::string& words);
  void onItemsChanged();
  void onClosePanelHandler() override { close(); }

  EspecialUseOpen item_;  // the item, and how it is used
  // The words that were sent with an item, and how many such items the player had then. When he has fewer, the server
  // has taken the words.
  struct Sent {
    int typeId = 0, countBefore = 0;
    std::string words;
  } sent_;
  EditBox& nameBox_ = find("namePage/nameBox");
  EditBox& noticeBox_ = find("noticePage/noticeBox");
};
