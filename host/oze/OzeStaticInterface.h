#pragma once

#include "host/oze/IFxInterface.h"

// The second base of an interface of the process: a static object offers itself in Oze::StaticInterfaceSet().
class OzeStaticInterface : public OzeOfferedInterface {
public:
  explicit OzeStaticInterface(BLxGUID const& guid);

  IFxInterfaceSet* Interfaces() const;
};

// Implements what IFxInterface asks for: class PKGYxIFxPlateUtil : public OzeStatic<IFxPlateUtil> { … };
template <class I>
class OzeStatic : public I, public OzeStaticInterface {
public:
  explicit OzeStatic(BLxGUID const& guid) : OzeStaticInterface(guid), m_guid(guid) {}

  BLxGUID const& VirtualGuid() const override { return m_guid; }
  IFxInterfaceSet* InterfaceSet() override { return Interfaces(); }
  IFxInterfaceSet const* InterfaceSet() const override { return Interfaces(); }

private:
  BLxGUID m_guid;
};
