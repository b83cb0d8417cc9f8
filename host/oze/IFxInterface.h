#pragma once

#include <map>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxInterfaceGuids.h"
#include "host/oze/OzeRef.h"

class IFxInterfaceSet;

// A service that is found by its GUID, so that the host can call a module that it does not link. An
// implementation has OzeStaticInterface or OzeInterface as its second base, which offers it.
class IFxInterface {
public:
  virtual ~IFxInterface() = default;
  virtual BLxGUID const& VirtualGuid() const = 0;
  virtual IFxInterfaceSet* InterfaceSet() = 0;
  virtual IFxInterfaceSet const* InterfaceSet() const = 0;
};

// An interface of the process, not of a document.
class IFxStaticInterface : public IFxInterface {};

// Stands in a set as long as it exists. Of two with one GUID the later one is found.
class OzeOfferedInterface {
public:
  OzeOfferedInterface(OzeOfferedInterface const&) = delete;
  OzeOfferedInterface& operator=(OzeOfferedInterface const&) = delete;
  virtual ~OzeOfferedInterface();

protected:
  OzeOfferedInterface(IFxInterfaceSet& set, BLxGUID const& guid);

private:
  IFxInterfaceSet& m_set;
};

class IFxInterfaceSet {
public:
  // Null when it is not offered, which is a normal answer.
  template <class I>
  I* Find(BLxGUID const& guid) const
  {
    return dynamic_cast<I*>(FindOffer(guid));
  }

private:
  friend class OzeOfferedInterface;
  OzeOfferedInterface* FindOffer(BLxGUID const& guid) const;

  std::multimap<BLxGUID, OzeOfferedInterface*> m_offers;
};

namespace Oze {

IFxInterfaceSet* StaticInterfaceSet();
// That of the object's document. Never null: outside documents it is an empty set.
IFxInterfaceSet* InterfaceSet(OzeRefBase const& object);

}  // namespace Oze
