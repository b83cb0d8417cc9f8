// Which bodies a feature changes, reads and merges away. An old feature has one body, a newer one a set.

#include <algorithm>
#include <array>

#include "Plekt/FlatPattern/Cosmetic/PKxCosmeticHitLines.h"
#include "Plekt/FlatPattern/PKxFlatPatternTemplate.h"
#include "Plekt/Interfaces/PKxFeatureInterface.h"
#include "Plekt/Main/Bend/PKxBend.h"
#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Main/Contour/PKxContourRoll.h"
#include "Plekt/Main/Corner/PKxFlangeCorner.h"
#include "Plekt/Main/Feature/PKxPrimitive.h"
#include "Plekt/Main/Flange/PKxFlangeExtent.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Main/Fold/PKxFold.h"
#include "Plekt/Main/Hem/PKxHem.h"
#include "Plekt/Main/LoftedFlange/PKxLoftedFlange.h"
#include "Plekt/Main/Rip/PKxRip.h"
#include "Plekt/Main/Seam/PKxCornerSeam.h"
#include "Plekt/Main/Unfold/PKxUnBend.h"
#include "Plekt/Util/Flange/PKxExtentsUtil.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/bodies/GYxMatchedBody.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxBlends.h"
#include "host/gy/features/GYxBrowserCollectorChildAttribute.h"
#include "host/gy/features/GYxExtrusionUtil.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxTemplate.h"

namespace {

using GYxFeatExtLib::Bodies;
using Kind = PKxFeatureKind;

// The order matters: TargetsAt tests for a value below kBoth, so kOne and kFirstInUse, which stop
// at a filled first argument, have to stay ahead of the two that go on to the second.
enum class Take { kOne, kFirstInUse, kBoth, kBothOnce };

// The two arguments that hold the bodies which a feature changes, and what counts when both do.
struct Targets {
  // The largest size_t, a position that no argument list reaches. BodiesAt is still called with it
  // when the first argument is empty, and relies on GetState giving null there.
  static constexpr std::size_t kNone = ~std::size_t(0);

  Kind::Id kind;
  std::size_t first, second = kNone;
  Take take = Take::kFirstInUse;
};

// The bend and the punch tool have no row here. TargetsOf deals with the bend before it searches
// and treats whatever it can't find as a punch, so a new kind that is left out would be handled as
// one.
constexpr std::array kTargets{
    Targets{Kind::kCornerChamfer, GYxChamfer::kBody, GYxChamfer::kBodies, Take::kBoth},
    Targets{Kind::kCornerSeam, PKxCornerSeam::kBody, PKxCornerSeam::kBodies},
    Targets{Kind::kCut, GYxExtrusionUtil::kBody, GYxExtrusionUtil::kBodies},
    Targets{Kind::kCornerRound, GYxFillet::kBody, GYxFillet::kBodies, Take::kBothOnce},
    Targets{Kind::kFold, PKxFold::kBody},
    Targets{Kind::kHem, PKxHem::kBody},
    Targets{Kind::kPlate, PKxPlate::kBody, PKxPlate::kBodies},
    Targets{Kind::kFlatPattern, PKxFlatPatternTemplate::kBlank},
    Targets{Kind::kFlangeCorner, PKxFlangeCorner::kBody, PKxFlangeCorner::kBodies},
    Targets{Kind::kUnfold, PKxUnBend::kBody},
    Targets{Kind::kRefold, PKxRefold::kBody},
    Targets{Kind::kLoftedFlange, PKxLoftedFlange::kBody, PKxLoftedFlange::kBodies, Take::kOne},
    Targets{Kind::kRip, PKxRip::kBody},
    Targets{Kind::kContourRoll, PKxContourRoll::kBody, PKxContourRoll::kBodies},
    Targets{Kind::kCosmeticCenterlines, PKxCosmeticHitLines::kCentreLines, PKxCosmeticHitLines::kExtents,
            Take::kBoth},
};

// Reads one argument in whichever of three forms it holds: a set of bodies, a matched body or a
// plain body.
Bodies BodiesAt(GYxFeature const& feature, std::size_t position)
{
  auto const argument = feature.GetState<GYxState>(position);
  auto const set = OzeCast<GYxBodyStateSet>(argument);
  auto const matched = OzeCast<GYxMatchedBody>(argument);
  // An argument of none of these types becomes a list with a single null, which the erase below
  // turns into an empty list. Callers depend on that, because they take empty to mean not in use.
  Bodies bodies = set ? set->GetBodies() : Bodies{matched ? matched->GetBody() : OzeCast<GYxBody>(argument)};
  std::erase(bodies, nullptr);
  return bodies;
}

Bodies TargetsAt(GYxFeature const& feature, Targets const& row)
{
  Bodies bodies = BodiesAt(feature, row.first);
  if (row.take < Take::kBoth && !bodies.empty())
    return bodies;
  for (OzeRef<GYxBody> const& body : BodiesAt(feature, row.second)) {
    // The count runs over the growing list, so a body repeated within the second argument is
    // dropped too. With A in the first argument and A, B in the second, kBoth gives A, A, B and
    // kBothOnce gives A, B.
    if (row.take != Take::kBothOnce || std::ranges::count(bodies, body) == 0)
      bodies.push_back(body);
  }
  // With kOne this is reached only when the first argument was empty, so the cut to one falls on
  // the bodies of the second.
  if (row.take == Take::kOne && bodies.size() > 1)
    bodies.resize(1);
  return bodies;
}

// ---- The bend

// A bend of a flange works on what its plate has left, and leaves the bodies as they are.
bool JoinsBodies(GYxFeature const& bend)
{
  // A bend without the flag joins; it takes a flag set to false, or the collector mark, to keep
  // the bodies apart.
  auto const combine = PKxPrimitive::InUse<GYxBool>(bend.GetStates(), PKxBend::kCombine);
  return !bend.FindAttribute<GYxBrowserCollectorChildAttribute>() && (!combine || combine->GetValue());
}

// Of two that it joins, the one that stays.
Bodies TargetsOfBend(GYxFeature const& bend)
{
  // A body in the single argument settles it, and neither the set nor the flip is looked at.
  if (Bodies single = BodiesAt(bend, PKxBend::kBody); !single.empty())
    return single;
  Bodies bodies = BodiesAt(bend, PKxBend::kBodies);
  if (bodies.size() < 2 || !JoinsBodies(bend))
    return bodies;
  auto const connection = bend.GetState<PKxBendConnectionState>(PKxBend::kConnection);
  OzeRef<GYxBool> const flip = connection ? connection->GetFlipFixedEdge() : nullptr;
  // Of A and B, A stays, and B does if the flip is set. Without a connection or a flip it is A.
  return {bodies[flip && flip->GetValue() ? 1 : 0]};
}

// ---- The punch tool

Bodies TargetsOfPunch(GYxFeature const& punch)
{
  OzeRef<GYxTemplate> const tool = punch.GetTemplate();
  Bodies bodies;
  // The loop uses one position for both the template's arguments and the feature's states, so
  // lists of unequal length can't be paired and give no targets.
  if (!tool || tool->GetArgs().size() != punch.GetStates().size())
    return bodies;
  for (std::size_t position = 0; position < tool->GetArgs().size(); ++position) {
    auto const argument = punch.GetState<GYxMatchedBody>(position);
    if (argument && argument->GetBody() && tool->GetArgs()[position]->GetKind() == HoKernel::kInOut)
      bodies.push_back(argument->GetBody());
  }
  return bodies;
}

Bodies TargetsOf(GYxFeature const& feature, Kind::Id kind)
{
  if (kind == Kind::kBend)
    return TargetsOfBend(feature);
  auto const* const row = std::ranges::find(kTargets, kind, &Targets::kind);
  return row == kTargets.end() ? TargetsOfPunch(feature) : TargetsAt(feature, *row);
}

void Append(Bodies const& more, Bodies& bodies)
{
  // Adds at the end without looking for duplicates, and keeps what the caller already had in the
  // list.
  bodies.insert(bodies.end(), more.begin(), more.end());
}

}  // namespace

void PKxFeatureInterface::GetTargetBodies(Feature feature, Bodies& bodies)
{
  if (feature)
    Append(TargetsOf(*feature, m_kind.id), bodies);
}

void PKxFeatureInterface::GetInputBodies(Feature feature, Bodies& bodies)
{
  if (!feature)
    return;
  if (m_kind.id == Kind::kCosmeticCenterlines)
    return Append(BodiesAt(*feature, PKxCosmeticHitLines::kBlank), bodies);
  // Tests for the set, not for its contents. A bend with one reads all its bodies, including those
  // that joining does away with; a bend without one goes on to its target below.
  if (m_kind.id == Kind::kBend && feature->GetState<GYxBodyStateSet>(PKxBend::kBodies))
    return Append(BodiesAt(*feature, PKxBend::kBodies), bodies);

  GetTargetBodies(feature, bodies);
  if (m_kind.id == Kind::kHem)
    PKxExtentsUtil::GetInputBodies(
        PKxHem::FindFlangeExtent(feature->GetState<GYxVector3>(PKxHem::kDirection)), bodies);
}

void PKxFeatureInterface::GetConsumedBodies(Feature feature, Bodies& bodies)
{
  if (!feature || m_kind.id != Kind::kBend || !JoinsBodies(*feature))
    return;
  Bodies joined = BodiesAt(*feature, PKxBend::kBodies);
  // Found by the same choice as the target, so no body is reported as both kept and consumed. With
  // A and B joined and the flip set, B is kept and A is consumed.
  Bodies const kept = TargetsOfBend(*feature);
  if (joined.size() < 2)
    return;
  std::erase_if(joined, [&](OzeRef<GYxBody> const& body) { return std::ranges::count(kept, body) > 0; });
  Append(joined, bodies);
}
