#pragma once

#include <functional>
#include <vector>

class TJxBODY;

// A second base of every node, and every attribute of a feature, that holds kernel bodies. Through it the
// graph puts them back after a failed compute, and takes them back and forth in the history.
//
// The graph keeps and restores the kernel's states and gives out the stamps. A holder only remembers its
// handles; one that follows the history never takes a new stamp (Touch) because its kernel body changed.
class GYxBodyHolder {
public:
  // The kernel bodies that it holds now; null ones may be among them.
  virtual std::vector<TJxBODY> HeldBodies() const = 0;
  // An action that makes it hold exactly these again. The action frees nothing and tells nobody; it is run
  // any number of times, only while the holder lives, after the kernel has revived the bodies.
  virtual std::function<void()> KeepHolding() = 0;
  // Lets go of its bodies, as before the first compute, without freeing them: they may be put back.
  virtual void RewindBodies() = 0;
  // True for the bodies that one feature after the other changes: the solids of a part. They take no health
  // from a maker, and searches end at them. False for the result of one constraint: a wire, a cache.
  virtual bool FollowsHistory() const = 0;

protected:
  ~GYxBodyHolder() = default;
};
