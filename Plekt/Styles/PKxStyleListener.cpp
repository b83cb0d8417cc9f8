/*
 * Keeps an observer registered with the styles last given to ListenTo, and hands edited styles to
 * the callback.
 */
#include "Plekt/Styles/PKxStyleListener.h"

#include <algorithm>

#include "host/oze/OzeNotifier.h"
#include "host/qh/JZxStyle.h"

void PKxStyleListener::ListenTo(std::vector<OzeRef<JZxStyle>> const& styles)
{
  // The exchange yields the old list: going from A, B to B, C drops A.
  for (OzeRef<JZxStyle> const& style : std::exchange(m_styles, styles))
    if (std::ranges::count(styles, style) == 0)
      OzeNotifier::EraseObserverOf(style, this);
  for (OzeRef<JZxStyle> const& style : m_styles)
    if (style)
      OzeNotifier::NotifyOnEventTo(style, OzeNotifier::kAfter, this);
}

bool PKxStyleListener::Notify(OzeEvent const& event)
{
  if (auto const* edit = dynamic_cast<JZxStyleEditEvent const*>(&event))
    m_callback(edit->Style());
  return true;
}
