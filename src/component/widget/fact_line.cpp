#include "component/widget/fact_line.h"

#include "component/screen/texture_manager.h"

void FactLine::show(const std::string& picture, std::string_view title, const std::string& amount) {
  root.setVisible(true);
  TextureManager::updateImageView(icon, picture, "");  // some attributes have none
  name.setText(title);
  value.setText(amount);
}
