#include "host/oze/OzeInterface.h"

#include <stdexcept>

#include "host/oze/OzeDatabase.h"
#include "host/oze/OzeLifetime.h"
#include "host/oze/OzeStaticInterface.h"

namespace {

struct Interfaces {
  IFxInterfaceSet ofProcess;
  IFxInterfaceSet none;
  std::vector<OzeInterfaceMakerBase const*> makers;
  OzeDatabase* documentBeingMade = nullptr;
};

OzeDatabase& DocumentBeingMade()
{
  OzeDatabase* const document = OzeImmortal<Interfaces>().documentBeingMade;
  if (!document)
    throw std::logic_error("the interface of a document is made by an OzeInterfaceMaker");
  return *document;
}

}  // namespace

OzeOfferedInterface::OzeOfferedInterface(IFxInterfaceSet& set, BLxGUID const& guid) : m_set(set)
{
  m_set.m_offers.emplace(guid, this);
}

OzeOfferedInterface::~OzeOfferedInterface()
{
  std::erase_if(m_set.m_offers, [this](auto const& offer) { return offer.second == this; });
}

OzeOfferedInterface* IFxInterfaceSet::FindOffer(BLxGUID const& guid) const
{
  auto const [first, end] = m_offers.equal_range(guid);
  return first != end ? std::prev(end)->second : nullptr;
}

IFxInterfaceSet* Oze::StaticInterfaceSet()
{
  return &OzeImmortal<Interfaces>().ofProcess;
}

IFxInterfaceSet* Oze::InterfaceSet(OzeRefBase const& object)
{
  OzeDatabase* const document = DatabaseOf(object);
  return document ? document->GetInterfaceSet() : &OzeImmortal<Interfaces>().none;
}

OzeStaticInterface::OzeStaticInterface(BLxGUID const& guid)
    : OzeOfferedInterface(*Oze::StaticInterfaceSet(), guid)
{
}

IFxInterfaceSet* OzeStaticInterface::Interfaces() const
{
  return Oze::StaticInterfaceSet();
}

OzeInterface::OzeInterface(BLxGUID const& guid)
    : OzeOfferedInterface(*DocumentBeingMade().GetInterfaceSet(), guid), m_database(&DocumentBeingMade())
{
}

IFxInterfaceSet* OzeInterface::DatabaseInterfaces() const
{
  return m_database->GetInterfaceSet();
}

OzeInterfaceMakerBase::OzeInterfaceMakerBase()
{
  OzeImmortal<Interfaces>().makers.push_back(this);
}

OzeInterfaceMakerBase::~OzeInterfaceMakerBase()
{
  std::erase(OzeImmortal<Interfaces>().makers, this);
}

std::vector<std::unique_ptr<OzeInterface>> OzeInterfaceMakerBase::MakeAllFor(OzeDatabase& document)
{
  struct Making {
    OzeDatabase* outer;
    ~Making() { OzeImmortal<Interfaces>().documentBeingMade = outer; }
  } const making{std::exchange(OzeImmortal<Interfaces>().documentBeingMade, &document)};

  std::vector<std::unique_ptr<OzeInterface>> made;
  for (OzeInterfaceMakerBase const* maker : OzeImmortal<Interfaces>().makers)
    made.push_back(maker->Make());
  return made;
}
