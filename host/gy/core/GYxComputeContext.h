#pragma once

#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxNode.h"

#include <memory>

// Travels with a context: tells computes something about the run, and may be called around it.
class GYxComputeContextAttribute {
public:
  virtual ~GYxComputeContextAttribute();

  // The sets hold the constraints that were stale when the run began: never none, all of one fragment.
  virtual void PreComputePreRollback(GYxNodeSet const&);
  // The run is closed: an update asked for in here runs at once.
  virtual void PostComputeAll(GYxNodeSet const&);
  virtual void PreCompute(GYxNodeSet const&);
  virtual void PostCompute(GYxNodeSet const&);
  // An answer that is not OK puts the node off: it stays stale, the rest goes on, nothing has failed.
  virtual BLxResult PreNodeCompute(OzeRef<GYxNode>);
  virtual BLxResult PostNodeCompute(OzeRef<GYxNode>);
  virtual void PostNodeComputeFailed(OzeRef<GYxNode>);
};

class GYxComputeStateAttribute : public GYxComputeContextAttribute {};

// Travels through one run. Previews and edge queries have none.
class GYxComputeContext {
public:
  // Nested: the run takes place inside a compute of another fragment.
  explicit GYxComputeContext(bool nested = false);
  GYxComputeContext(GYxComputeContext const&) = delete;
  GYxComputeContext& operator=(GYxComputeContext const&) = delete;
  ~GYxComputeContext();

  bool IsNestedCompute() const { return m_nested; }
  // It has a GYxComputeContextSurrogateAttrib.
  bool IsSurrogateCompute() const;

  // The first of this class or a derived one, or null.
  template <class T>
  T* GetAttribute() const
  {
    for (auto const& attribute : m_attributes)
      if (T* found = dynamic_cast<T*>(attribute.get()))
        return found;
    return nullptr;
  }

  // The context owns it from now on.
  void AddAttribute(GYxComputeContextAttribute*);
  // Makes one and adds it:  context.Emplace<GYxComputeContextThisPtrAttribute>(node)
  template <class T, class... Arguments>
  T* Emplace(Arguments&&... arguments)
  {
    auto attribute = std::make_unique<T>(std::forward<Arguments>(arguments)...);
    T* added = attribute.get();
    m_attributes.push_back(std::move(attribute));
    return added;
  }
  std::unique_ptr<GYxComputeContextAttribute> RemoveAttribute(GYxComputeContextAttribute*);

  bool bodiesMoved = false;  // set by aligners

private:
  friend class GYxComputeCycle;

  bool m_nested;
  std::vector<std::unique_ptr<GYxComputeContextAttribute>> m_attributes;
};
