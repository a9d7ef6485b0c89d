// What scenarios ask of the running client. This one knows the running scene alone, where every named node counts as a
// panel; the client's own (client_shell.cpp) knows the rest.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/scene/geometry.h"

class Node;

// Thrown by a step that does not hold.
struct Failed {
  std::string expected, found;
};

class Shell {
 public:
  enum class Stage { Update, Login, City };

  virtual ~Shell() = default;
  virtual void start(Size frame);
  virtual bool hasReached(Stage stage);
  virtual void open(const std::string& module,
                    const std::string& panel);  // an empty panel: the module's first
  virtual void close(const std::string& module);

  virtual Node* panel(const std::string& name);  // none while it is hidden
  virtual std::vector<std::string> shownPanels();
  virtual Node* published(const std::string& panel, const std::string& field);  // for the guide
  virtual void press(const std::string& panel, const std::string& field, std::optional<int> argument);
  virtual std::string tapLock(Node& widget);        // what keeps a tap from being answered; empty: nothing
  virtual std::vector<std::string> takeMessages();  // the floating ones since the last call
};

std::unique_ptr<Shell> makeShell();
