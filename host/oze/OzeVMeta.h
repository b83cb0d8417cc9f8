#pragma once

class OzeCloneCommander;
class OzeDatabase;
class OzeFields;
class OzeMetaContext;
class OzeMetaType;
class OzeSegment;
class OzeStream;
class OzeAuxData;  // only ever a name: no object here has auxiliary data
struct OzeHandle;
template <class T>
struct OzeMeta;

// The first line of every persistent class; what follows it is private. The class's source holds the matching
// OZE_CLASS, and OzeClass.h tells which members the class may declare to be stored and cloned.
#define OZE_PERSISTENT(Class)                 \
public:                                       \
  using OzeSelf = Class;                      \
  static OzeMetaType const* OzeClassRecord(); \
  OzeMetaType const* GetMeta() const override \
  {                                           \
    return OzeClassRecord();                  \
  }                                           \
                                              \
private:                                      \
  template <class>                            \
  friend struct ::OzeMeta;

// Whatever lies in a segment; a segment answers itself.
class OzeSegmented {
public:
  virtual OzeSegment* GetSegment() const = 0;

protected:
  ~OzeSegmented() = default;
};

// The root of all persistent classes, also of those that are embedded in others as members. A copy is another
// object: references stay with the original.
class OzeVMeta : public OzeSegmented {
public:
  using OzeSelf = OzeVMeta;
  static OzeMetaType const* OzeClassRecord();

  OzeVMeta() noexcept;
  explicit OzeVMeta(OzeStream const*) noexcept : OzeVMeta() {}
  OzeVMeta(OzeVMeta const&) noexcept : OzeVMeta() {}
  OzeVMeta& operator=(OzeVMeta const&) noexcept { return *this; }
  virtual ~OzeVMeta();

  virtual OzeMetaType const* GetMeta() const = 0;
  // Known already within the constructor; null for objects on the stack and embedded members.
  OzeSegment* GetSegment() const override;

  // True for a part of an owner, such as a sheet of a bend table: a clone of the owner gets a clone of it.
  // All other targets of references are shared by the clone, unless they are cloned along with it.
  virtual bool ClonesWithOwner() const { return false; }

private:
  friend class OzeRefBase;
  friend struct OzeLifetime;

  mutable OzeHandle* m_handle = nullptr;
};

// The class record of T, and the host's access to T's private members.
template <class T>
struct OzeMeta {
  static OzeMetaType const* Get() { return T::OzeClassRecord(); }

  struct Members;  // OzeClass.h
};
