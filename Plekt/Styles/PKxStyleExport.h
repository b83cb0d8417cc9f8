#pragma once

#include "host/gy/documents/IFxExport.h"
#include "host/qh/JZxStyle.h"

// For the destructors of styles: an export that is under way keeps notes about them.
inline void TellExportThatStyleDies(JZxStyle& style)
{
  if (auto* const exporter = Oze::StaticInterfaceSet()->Find<IFxExport>(BLxGuidForIFxExport()))
    exporter->StyleDies(&style, 0);
}
