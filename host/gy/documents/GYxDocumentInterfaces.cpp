// The interfaces through which every document offers its properties and its styles.

#include "host/gy/documents/IFxDocument.h"
#include "host/gy/documents/IFxStyles.h"
#include "host/oze/OzeInterface.h"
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

OzeInterfaceMaker<GYxIFxDocument> const kDocumentMaker;
OzeInterfaceMaker<GYxIFxStyles> const kStylesMaker;

}  // namespace
