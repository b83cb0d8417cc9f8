// The interfaces through which documents offer their properties and their styles, and tell their own part.

#include "host/gy/documents/GYxDocumentUtil.h"
#include "host/gy/documents/IFxDocument.h"
#include "host/gy/documents/IFxPartDocUtil.h"
#include "host/gy/documents/IFxStyles.h"
#include "host/gy/features/GYxPart.h"
#include "host/oze/OzeDatabase.h"
#include "host/oze/OzeInterface.h"
#include "host/oze/OzeStaticInterface.h"
#include "host/qh/QHxPropertyManager.h"
#include "host/qh/QHxStylesManager.h"

namespace {

class GYxIFxDocument : public OzePerDocument<IFxDocument> {
public:
  GYxIFxDocument() : OzePerDocument(BLxGuidForIFxDocument()) {}
  QHxPropertyManager* GetPropertyManager() override { return QHxPropertyManager::Of(*GetDatabase()); }
};

class GYxIFxStyles : public OzePerDocument<IFxStyles> {
public:
  GYxIFxStyles() : OzePerDocument(BLxGuidForIFxStyles()) {}
  QHxLocalStylesManager* StylesManager() override { return QHxLocalStylesManager::Of(*GetDatabase()); }
};

class GYxIFxPartDocUtil : public OzeStatic<IFxPartDocUtil> {
public:
  GYxIFxPartDocUtil() : OzeStatic(BLxGuidForIFxPartDocUtil()) {}
  bool IsPartDocument(OzeRef<GYxPart> part) const override
  {
    OzeDatabase const* const document = Oze::DatabaseOf(part);
    return document && GYxDocumentUtil::PartOf(*document) == part;
  }
};

GYxIFxPartDocUtil partDocUtil;
OzeInterfaceMaker<GYxIFxDocument> const kDocumentMaker;
OzeInterfaceMaker<GYxIFxStyles> const kStylesMaker;

}  // namespace
