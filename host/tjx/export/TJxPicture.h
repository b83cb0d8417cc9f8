// Line drawings of bodies.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/export/LabelRoom.h"

class KyGeCurve3d;

/// A parallel view, written as SVG to scale: a millimetre in the view's plane is one on the paper.
///
///     TJxPicture picture({1, -1, 1}, KyGeVector3d::kZAxis);
///     picture.AddBody(part);
///     picture.Write("part.svg");
class TJxPicture {
public:
  enum class Pen {
    kOutline,
    kTangent,  ///< where two faces meet smoothly
    kCentreLine,
    kMarking,  ///< what is drawn on the part, not cut
  };

  struct Stroke {
    Pen pen;
    std::vector<KyGePoint2d> points;  ///< in centimetres, x to the right and y up
  };

  /// `up` needn't be square to `towardsViewer`.
  TJxPicture(KyGeVector3d const& towardsViewer, KyGeVector3d const& up);

  /// The edges and silhouettes that the body itself doesn't hide. Those of the faces `fine` are drawn as
  /// tangent ones are.
  BLxResult AddBody(TJxBODY const& body, std::vector<TJxFACE> const& fine = {});
  /// These lie on top of everything.
  void AddLine(KyGePoint3d const& from, KyGePoint3d const& to, Pen pen);
  /// Beside the line, where there is room; both ends may be one point.
  void AddLabel(KyGePoint3d const& from, KyGePoint3d const& to, std::string const& text);
  void AddCurve(KyGeCurve3d const& curve, Pen pen);
  /// To scale, from `start` on. `along` and `up` have the height of its capitals.
  void AddText(KyGePoint3d const& start, KyGeVector3d const& along, KyGeVector3d const& up,
               std::string const& text);
  void SetCaption(std::string const& text) { m_caption = text; }
  /// Below the caption, wrapped.
  void AddWarning(std::string const& text) { m_warnings.push_back(text); }

  std::vector<Stroke> const& Strokes() const { return m_strokes; }
  BLxResult Write(std::filesystem::path const& file) const;

private:
  struct Text {
    KyGePoint2d start, along, up;
    std::string letters;
  };

  KyGePoint2d OnPaper(KyGePoint3d const& point) const;

  KyGeVector3d m_towardsViewer;
  KyGeVector3d m_right;
  std::vector<Stroke> m_strokes;
  std::vector<tjx::Label> m_labels;
  std::vector<Text> m_texts;
  std::string m_caption;
  std::vector<std::string> m_warnings;
};
