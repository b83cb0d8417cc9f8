#pragma once

// Geometry in documents: raw doubles, so that what is loaded equals what was saved.

class KyGeCurve3d;
class KyGePlane;
class OzeCloneCommander;
class OzeSegment;
class OzeStream;
struct KyGeMatrix3d;
struct KyGePoint2d;
struct KyGePoint3d;
struct KyGeVector3d;

void OzeSaveData(KyGePoint2d const& point, OzeStream& stream);
void OzeSaveData(KyGePoint3d const& point, OzeStream& stream);
void OzeSaveData(KyGeVector3d const& vector, OzeStream& stream);
void OzeSaveData(KyGeMatrix3d const& matrix, OzeStream& stream);
void OzeSaveData(KyGePlane const& plane, OzeStream& stream);
void OzeLoadData(KyGePoint2d& point, OzeStream& stream);
void OzeLoadData(KyGePoint3d& point, OzeStream& stream);
void OzeLoadData(KyGeVector3d& vector, OzeStream& stream);
void OzeLoadData(KyGeMatrix3d& matrix, OzeStream& stream);
void OzeLoadData(KyGePlane& plane, OzeStream& stream);

// The kind, then the definition. No curve is legal, and is loaded as none.
void SaveKyGeCurve3dObject(OzeStream& stream, KyGeCurve3d const* curve);
// The caller owns the curve; null for a damaged record.
KyGeCurve3d* LoadKyGeCurve3dObject(OzeStream& stream);
