/*
 * Carries geometry, texts and pictures from a source sketch to its copy and remembers which copy
 * belongs to which source. Follow first deletes the notes whose source is gone, then synchronizes
 * the geometry, then updates known texts and clones new notes. The clones are attached to the
 * copied geometry through the map that the synchronizing has just filled, so this order matters.
 * Marks on the copies tell them from what the user has drawn, and Release takes these off.
 */
#include "Plekt/FlatPattern/Sketches/PKxTransposedContent.h"

#include "Plekt/Util/Blank/PKxTransposeSketchUtil.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/sketches/GYxBlocks.h"
#include "host/gy/sketches/GYxFPTransSourceSketchAttribute.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/oze/OzeCloneCommander.h"
#include "host/oze/OzeFields.h"
#include "host/oze/OzeNew.h"

namespace {

using CopyMark = PKxTransposeSketchCopyNodeAttribute;

// Gives the general synchronizing its idea of a copy: what it makes is marked with its source, and
// geometry without the flag counts as the user's own.
class BlankGeomMap : public SketchGeomMap {
public:
  using SketchGeomMap::SketchGeomMap;

  void AddCopyAttribute(Geometry source, Geometry copy) override { OzeNew<CopyMark>(copy, copy, source); }
  bool IsCopiedGeometry(Geometry geometry) const override
  {
    return geometry && geometry->IsFPCopiedSketchGeometry();
  }
};

template <class Positioning>
OzeRef<Positioning> PositioningOf(OzeRef<GYxNode> const& note)
{
  return note->GetFragment()->ImmediatePredecessor<Positioning>(note);
}

// What places a text or a picture: its constraint, and the box round the geometry that this stands on.
GYxNodeSet PositioningNodesOf(OzeRef<GYxNode> const& note)
{
  // The first geometry among the constraint's inputs is taken as the one the note stands on.
  auto const constraint = PositioningOf<GYxDirectedConstraint>(note);
  GYxNodeSet inputs;
  if (constraint)
    constraint->GetDependencies(&inputs);
  return {constraint, GYxRigidBox2::Around(inputs.First<GYxGeometry2>())};
}

// Its place follows only while both are placed the same way.
void UpdateText(OzeRef<GYxString> const& source, OzeRef<GYxString> const& copy)
{
  source->PassValue(copy, GYxState::kForward);
  // If the copy has been moved from a point to a curve, or the other way round, neither pair is
  // complete. The value is still passed on, but the copy's position stays.
  if (auto const from = PositioningOf<GYxTextPointConstraint>(source),
      to = PositioningOf<GYxTextPointConstraint>(copy);
      from && to)
    to->SetAngle(from->GetAngle());
  if (auto const from = PositioningOf<GYxTextCurveConstraint>(source),
      to = PositioningOf<GYxTextCurveConstraint>(copy);
      from && to)
    to->SetPosition(from->GetPosition());
}

template <class Note>
OzeRef<Note> AdoptedClone(OzeCloneCommander const& commander, OzeRef<Note> const& source,
                          OzeRef<GYxPlanarSketch> const& into)
{
  OzeRef<Note> clone;
  if (!commander.CloneOf(source, clone))
    return {};
  clone->SetSketch(into);
  OzeNew<CopyMark>(clone, clone, source);
  return clone;
}

// That of its source, as far as that is free. The clone has brought it along.
void SetCopyBrowserLabel(GYxNode const& source, GYxNode& copy)
{
  // Cleared first, or the clone's own label would count as taken and FreeLabel would have to find
  // another one.
  copy.SetBrowserLabel({});
  if (!source.GetBrowserLabel().empty())
    copy.SetBrowserLabel(PKxTransposeSketchUtil::FreeLabel(copy.GetFragment(), source.GetBrowserLabel()));
}

template <class Map>
void TakeOutOrphans(Map& copies, GYxNodeSet& going)
{
  std::erase_if(copies, [&](auto const& pair) {
    auto const& [source, copy] = pair;
    // The positioning nodes are looked up now, while the copy still exists, since they are found
    // through it.
    if (!source && going.insert(copy))
      going.insert(PositioningNodesOf(copy));
    return !source;
  });
}

template <class Map>
void Unmark(Map& copies)
{
  // The map is emptied before the first delete, and the loop runs over its old content. The copies
  // themselves stay.
  for (auto const& [source, copy] : std::exchange(copies, {}))
    if (copy)
      Oze::Delete(copy->template FindAttribute<CopyMark>());
}

}  // namespace

// Notes go before the geometry that they stand on, and come after it.
void PKxTransposedContent::Follow(Sketch source, Sketch copy, GYxNodeSet& made)
{
  DeleteNotesWithoutSource();
  BlankGeomMap geometries(&m_geometries);
  SynchronizeSketchGeometry(source, copy, geometries, made);
  for (OzeRef<GYxNode> const& node : made) {
    if (OzeCast<GYxRigidSetInstance2>(node)) {
      // Reads the source from the mark that AddCopyAttribute has put on the instance, so this only
      // works after the synchronizing.
      SetCopyBrowserLabel(*node->FindAttribute<CopyMark>()->GetSourceNode(), *node);
      GYxBrowserUtil::NestBrowserNode(copy, node);
    }
  }

  Additions additions;
  for (OzeRef<GYxString> const& text : source->GetText())
    AddTextConstraint(text, additions);
  for (OzeRef<GYxPicture> const& picture : source->GetPictures())
    AddPictureConstraint(picture, additions);
  if (!additions.texts.empty() || !additions.pictures.empty())
    CloneIntoCopiedSketch(additions, source, copy, made);
  copy->MarkEdited();
}

void PKxTransposedContent::AddTextConstraint(OzeRef<GYxString> const& text, Additions& additions) const
{
  // There are three cases. An unknown text is queued for cloning with its positioning nodes, and
  // one with a copy is updated. One that is known but whose copy is empty is left alone, so a copy
  // that has been deleted does not come back at the next change.
  auto const known = m_texts.find(text);
  if (known == m_texts.end()) {
    additions.texts.push_back(text);
    additions.positioning.insert(PositioningNodesOf(text));
  } else if (known->second) {
    UpdateText(text, known->second);
  }
}

void PKxTransposedContent::AddPictureConstraint(OzeRef<GYxPicture> const& picture, Additions& additions) const
{
  // Unlike a text, a known picture is not updated, and one whose copy is gone is not made again.
  if (m_pictures.contains(picture))
    return;
  additions.pictures.push_back(picture);
  additions.positioning.insert(PositioningNodesOf(picture));
}

void PKxTransposedContent::CloneIntoCopiedSketch(Additions const& additions, Sketch source, Sketch copy,
                                                 GYxNodeSet& made)
{
  OzeCloneCommander commander;
  commander.Map(source->GetFragment(), copy->GetFragment());
  commander.MapSegment(source->GetSegment(), copy->GetSegment());
  // With these pairs a cloned constraint refers to the copied geometry instead of the source's.
  for (auto const& [geometry, itsCopy] : m_geometries)
    commander.Map(geometry, itsCopy);
  auto const add = [&](auto const& node) { commander.Add(node); };
  std::ranges::for_each(additions.texts, add);
  std::ranges::for_each(additions.pictures, add);
  std::ranges::for_each(additions.positioning, add);
  // Notes and positioning nodes are cloned in one go, so that the links between them lead from
  // clone to clone.
  commander.CloneObjects();

  // The entry in m_texts is made only when the insertion succeeds. A text that got no clone
  // therefore stays unknown and is tried again at the next Follow.
  for (OzeRef<GYxString> const& text : additions.texts)
    if (OzeRef<GYxString> const clone = AdoptedClone(commander, text, copy); made.insert(clone))
      copy->AddText(m_texts[text] = clone);
  for (OzeRef<GYxPicture> const& picture : additions.pictures) {
    if (OzeRef<GYxPicture> const clone = AdoptedClone(commander, picture, copy); made.insert(clone)) {
      copy->AddPicture(m_pictures[picture] = clone);
      SetCopyBrowserLabel(*picture, *clone);
      GYxBrowserUtil::NestBrowserNode(copy, clone);
    }
  }
  for (OzeRef<GYxNode> const& node : additions.positioning)
    if (OzeRef<GYxNode> clone; commander.CloneOf(node, clone))
      copy->AddConstraint(OzeCast<GYxConstraint>(clone));
}

void PKxTransposedContent::DeleteNotesWithoutSource()
{
  // Collected from both maps first and deleted together, so a node that several notes share is in
  // the set once.
  GYxNodeSet going;
  TakeOutOrphans(m_texts, going);
  TakeOutOrphans(m_pictures, going);
  if (!going.empty())
    GYxFeatureUtil::DeleteNodes(going, true);
}

void PKxTransposedContent::Release()
{
  // Afterwards the maps are empty, so a second call does nothing and a later Follow would treat
  // all of the source's content as new.
  Unmark(m_geometries);
  Unmark(m_pictures);
  Unmark(m_texts);
}

void PKxTransposedContent::Fields(OzeFields& fields)
{
  fields(m_geometries, m_pictures, m_texts);
}
