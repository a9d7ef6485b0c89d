// Timelines of layout and effect files, as actions of the widgets that they move.
#pragma once
#include <string>
#include <vector>

class Node;
struct LayoutElement;
struct LayoutFile;
struct LayoutPropertyKind;

class Timeline {
 public:
  // Sets at once what the lines at 0 seconds say. A line that makes no sense is a fault and left out.
  Timeline(const LayoutFile& file, const LayoutElement& element, Node& root);
  ~Timeline();
  void run(int tag = -1);  // to be called once

  struct Mark {
    float time;
    std::string name;
  };
  const std::vector<Mark>& marks() const { return marks_; }  // in the order of their times
  float duration() const { return duration_; }
  bool loops() const { return loops_; }
  Node& firstMovedOr(Node& fallback) const;  // the first widget that it moves; the fallback if there is none

 private:
  struct Track;
  void add(const LayoutElement& line, Node& root);
  void addMark(const LayoutElement& line, float time);
  void addSteps(const LayoutElement& line, float time, Node& widget);
  Track& findOrAddTrack(Node& node, const LayoutPropertyKind* property);

  std::vector<Track> tracks_;
  std::vector<Mark> marks_;
  float duration_ = 0;
  bool loops_;
};
