#pragma once

#include <memory>
#include <vector>

#include "host/oze/IFxInterface.h"

// The second base of an interface that every document has. Only an OzeInterfaceMaker constructs one; the base
// finds the document that is being made by itself. The constructor makes no objects in it: it may be about to
// be loaded.
class OzeInterface : public OzeOfferedInterface {
public:
  explicit OzeInterface(BLxGUID const& guid);

  IFxInterfaceSet* DatabaseInterfaces() const;
  OzeDatabase* GetDatabase() const { return m_database; }

private:
  OzeDatabase* m_database;
};

// Implements what IFxInterface asks for: class PKxIFxFlatPattern : public OzePerDocument<IFxFlatPattern> { …
// };
template <class I>
class OzePerDocument : public I, public OzeInterface {
public:
  explicit OzePerDocument(BLxGUID const& guid) : OzeInterface(guid), m_guid(guid) {}

  BLxGUID const& VirtualGuid() const override { return m_guid; }
  IFxInterfaceSet* InterfaceSet() override { return DatabaseInterfaces(); }
  IFxInterfaceSet const* InterfaceSet() const override { return DatabaseInterfaces(); }

private:
  BLxGUID m_guid;
};

class OzeInterfaceMakerBase {
public:
  OzeInterfaceMakerBase();
  OzeInterfaceMakerBase(OzeInterfaceMakerBase const&) = delete;
  OzeInterfaceMakerBase& operator=(OzeInterfaceMakerBase const&) = delete;
  virtual ~OzeInterfaceMakerBase();

  static std::vector<std::unique_ptr<OzeInterface>> MakeAllFor(OzeDatabase& document);

private:
  virtual std::unique_ptr<OzeInterface> Make() const = 0;
};

// While this static object exists, each new document makes itself an I.
template <class I>
class OzeInterfaceMaker final : public OzeInterfaceMakerBase {
  std::unique_ptr<OzeInterface> Make() const override { return std::make_unique<I>(); }
};
