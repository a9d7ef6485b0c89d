// Which qualities of what lies in a warehouse are to be resolved, all at once.
//
//   module().show<UIBatchSelect>(BatchSelect::PIECES);
#pragma once
#include "component/screen/basic_panel.h"

enum class BatchSelect { PARTS, PIECES, TREASURES, FRAGMENTS };  // fragments are pieces of treasures

struct ResolvePreviewData;

class UIBatchSelect : public BasicPanel {
 public:
  static constexpr auto NAME = "UIBatchSelect";
  explicit UIBatchSelect(const PanelPlace& place);
  void setSubject(const BatchSelect& kind);

 private:
  struct Choice {
    Node& root;
    CheckBox& box = root.find("box");
    Text& name = root.find("nameTxt");
  };
  bool isChosen(int quality) const;
  template <class T, class F>
  std::vector<T> chosen(const std::vector<T>& all, const F& qualityOf) const;
  ResolvePreviewData preview() const;  // for everything whose quality is chosen
  void onConfirm();
  void onCancel() { hide(); }
  void onChoice(CheckBox* box) { box->setSelected(!box->isSelected()); }

  BatchSelect kind_{};
  int firstQuality_ = 1;  // the one that the first box stands for
  std::vector<Choice> choices_ = findNumbered<Choice>("choice", 4);
};
