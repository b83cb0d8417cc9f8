#pragma once

#include <map>
#include <utility>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/oze/OzeRef.h"

class GYxPlanarSketch;
class OzeMetaType;

// When features are extracted into a template, or patterned, the graph is walked from each feature towards
// its inputs. Recognizers look at the path walked so far and say which nodes become inputs of the template.

// What may stand at one place of a path.
class GYxExtractionNodeFilter {
public:
  // Exactly one node of one of these classes or a derived one. A null class matches nothing.
  static GYxExtractionNodeFilter OneOf(std::vector<OzeMetaType const*> kinds);
  // Any number of any nodes, none included.
  static GYxExtractionNodeFilter Open() { return {}; }

  bool IsOpen() const { return m_open; }
  bool Accepts(OzeRef<GYxNode> const& node) const;

private:
  bool m_open = true;
  std::vector<OzeMetaType const*> m_kinds;
};
using GYxExtractionMetaPattern = std::vector<GYxExtractionNodeFilter>;

// The state of one extraction.
class GYxTemplateExtractionContext {
public:
  virtual ~GYxTemplateExtractionContext() = default;

  // The sketch is one by which the user will place the template.
  virtual bool IsInterfaceSketch(OzeRef<GYxPlanarSketch> const& sketch) const;
  // There are several such sketches, and the node is the transform of the one at `index`. A sketch that is
  // given stands for the node.
  bool IsNodeOneOfManyInterfaceSketches(OzeRef<GYxNode> const& node, OzeRef<GYxPlanarSketch> const& sketch,
                                        int& index) const;
  void InsertTransformToIndexMap(std::pair<OzeRef<GYxNode>, int> const& entry)
  {
    transformIndex.insert(entry);
  }

  GYxNodes nodeStack;  // the source feature first, the node that is asked about last
  std::vector<OzeRef<GYxPlanarSketch>> interfaceSketches;
  std::map<OzeRef<GYxNode>, int> transformIndex;
  GYxNodeSet internalEdges;  // recognized, but no inputs
};

// An extraction of features that the user chose.
class GYxFeatureExtractionContext : public GYxTemplateExtractionContext {
public:
  bool IsLinkedSketch(OzeRef<GYxPlanarSketch> const& sketch) const;
  // The mean of its points, in model space; its origin when it has none.
  static KyGePoint3d GetSketchCentroid(GYxPlanarSketch const& sketch);

  GYxNodeSet linkedSketches;
  GYxNodeSet chosenInputs;
};

class GYxExtractRecognizerBase {
public:
  enum Group { kExtraction = 1, kPatterning = 2 };

  virtual ~GYxExtractRecognizerBase() = default;

  virtual bool Recognize(OzeRef<GYxNode> const& node) = 0;
  // Empty: no input of the template.
  virtual OzeRef<GYxNode> InputNode(OzeRef<GYxNode> const& node) = 0;
  // The two are of the kinds that this recognizer is for.
  virtual bool MatchesSourceAndSearch(OzeRef<GYxNode> const& source, OzeRef<GYxNode> const& search);

  Group GetGroup() const { return m_group; }
  // Of a group the one with the higher priority is asked first.
  int GetPriority() const { return m_priority; }
  // Null outside an extraction: no pattern matches then.
  void SetContext(GYxTemplateExtractionContext* context) { m_context = context; }

protected:
  GYxExtractRecognizerBase(OzeMetaType const* source, OzeMetaType const* target, Group group, int priority);

  GYxTemplateExtractionContext* Context() const { return m_context; }
  GYxNodes const& Stack() const;
  // The pattern covers the whole stack.
  bool MatchesPattern(GYxExtractionMetaPattern const& pattern) const;
  // The source feature; empty without a stack.
  OzeRef<GYxNode> StackFront() const;
  // The stack holds a node of this class.
  bool HasPredecessor(OzeMetaType const* kind) const;

private:
  GYxTemplateExtractionContext* m_context = nullptr;
  GYxExtractionNodeFilter m_source;
  GYxExtractionNodeFilter m_target;
  Group m_group;
  int m_priority;
};

// The recognizers stay their makers' and must outlive their registration.
struct GYxTemplateExtractRecognizerPriorityMgr {
  // One takes the place of an earlier one of its class.
  static void AddRecognizers(std::vector<GYxExtractRecognizerBase*> const& recognizers);
  // By class: other objects than those that were added serve.
  static void RemoveRecognizers(std::vector<GYxExtractRecognizerBase*> const& recognizers);
  // In order of adding.
  static std::vector<GYxExtractRecognizerBase*> const& All();
};
