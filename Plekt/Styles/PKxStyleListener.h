#pragma once

#include "host/oze/OzeEvent.h"
#include "host/oze/OzeRef.h"

#include <functional>
#include <vector>

class JZxStyle;

// A member of whatever uses styles: calls it back when one of them has been edited.
class PKxStyleListener final : public OzeObjectObserver {
public:
  using Callback = std::function<void(OzeRef<JZxStyle> const& edited)>;

  explicit PKxStyleListener(Callback callback) : m_callback(std::move(callback)) {}
  PKxStyleListener(PKxStyleListener const&) = delete;
  PKxStyleListener& operator=(PKxStyleListener const&) = delete;
  ~PKxStyleListener() override = default;

  // These from now on, and no others. Empty references are passed over.
  void ListenTo(std::vector<OzeRef<JZxStyle>> const&);
  bool Notify(OzeEvent const&) override;

private:
  Callback m_callback;
  std::vector<OzeRef<JZxStyle>> m_styles;
};
