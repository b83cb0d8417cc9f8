// Every corner is closed by one idea. Each plate and bend that runs into it gets a wall through the sheet,
// where it is to end, and a cap where that is not where its neighbour ends. Then the material before the
// walls is taken away
// ("fill"), and what is missing behind them is added between the extended skins ("drain"). So it doesn't
// matter how the corner looked before. The three kinds differ only in how they draw the walls of the bends
// between the two main plates. The words are explained in PKxPlateGraph.h.
#pragma once

#include <functional>
#include <initializer_list>
#include <map>
#include <optional>

#include "Plekt/Util/Seam/PKxCornerComputeUtil.h"
#include "Plekt/Util/Seam/PKxIntCornerUtil.h"

class PKxCornerComputer {
public:
  PKxCornerComputer(PKxCornerComputeUtil& driver, PKxPlateGraphNode& dominant, PKxPlateGraphNode& submissive);
  virtual ~PKxCornerComputer() = default;

  // `path`: the front faces from the dominant plate to the submissive one, if they hang together. False when
  // the sheet around the corner is not made of plates and bends.
  bool BuildPlateGraph(std::vector<TJxFACE> const& path);
  // Without a tag manager nothing is named.
  BLxResult Run(WDxTagMgrCorner const* tags);

protected:
  using Node = PKxPlateGraphNode;
  using Rail = PKxIntCornerUtil::Rail;
  using Bodies = std::vector<TJxBODY>;
  using Transition = PKxSeamSettings::Transition;

  // Since these creation versions a bend's wall stays a face of its own, smooth transitions follow the other
  // side, and a transition must clear the other side's extensions too.
  static constexpr std::int32_t kFirstWithSeparateWalls = 41, kFirstWithCurvedTransitions = 51,
                                kFirstWithTestBodies = 60;

  virtual bool LinkPlates(std::vector<TJxFACE> const& path) = 0;
  virtual BLxResult Compute() = 0;
  // How many of a main plate's junctions, from the first, may lead to a neighbour: a bend that is none of the
  // corner's own, such as that of a lip.
  virtual std::size_t NeighbourEnds() const { return 1; }

  // Up to the first that is not OK.
  static BLxResult InTurn(std::initializer_list<std::function<BLxResult()>> steps);
  static BLxResult Failure(std::uint32_t reason);
  static BLxResult NotClosed();
  Node& Opposite(Node const& mainPlate) const
  {
    return &mainPlate == &m_dominant ? m_submissive : m_dominant;
  }

  // ---- The plate graph (PKxCornerComputerGraph.cpp)

  // Links the main plate's second junction, over the bend at its picked edge, to the plate with that front
  // face. `beyond` is made unless it is given. Null when they don't meet.
  Node* LinkOverBend(Node& mainPlate, TJxFACE const& plateFace, Node* beyond = nullptr);
  // The same from any plate, at the end towards which `reference` points; answers the bend.
  Node* LinkBend(Node& plate, Node& beyond, KyGeVector3d const& reference);
  // Gives the main plate its first junction, at the end of its edge that the second doesn't lie at.
  void FindNeighbour(Node& mainPlate);
  // The junction at that end of the main plate's edge, with the neighbour and the far plate that follow.
  PKxJunction* FindNeighbourAtVertex(Node& mainPlate, TJxVERTEX const& vertex);
  // Of a main plate: itself and the bends at its two junctions.
  static std::vector<Node*> PlateAndBends(Node& mainPlate);
  // The neighbour at a junction of a main plate, and the far plate beyond it; null where there is none.
  static Node* Neighbour(Node const& mainPlate, std::size_t end)
  {
    return mainPlate.junctions[end]->farPlate;
  }
  static Node* Beyond(Node const* bend) { return bend ? bend->junctions[1]->farPlate : nullptr; }

  // ---- Walls, caps, fill and drain (PKxCornerComputerFillDrain.cpp)

  void Name(TJxBODY const& sheet, TJxENTITY const& first, TJxENTITY const& second) const;
  // The cap across a junction, from where `plate` ends to where the one beyond it does. Nothing when that is
  // the same.
  void AddCap(Node& plate, PKxJunction const& junction, KyGePoint3d const& ownEnd,
              KyGePoint3d const& otherEnd) const;
  // Gives the bend its wall, named after it and the face that it looks at, and its caps. The rail lies on
  // `skin`, and meets the two junctions at `ends`.
  BLxResult EndBend(Node& bend, Rail const& rail, TJxFACE const& skin, std::array<KyGePoint3d, 2> const& ends,
                    TJxFACE const& facing) const;
  BLxResult EndBendStraight(Node& bend, std::array<KyGePoint3d, 2> const& ends, TJxFACE const& facing) const;
  static std::array<KyGePoint3d, 2> CornerPointsOf(Node const& bend);
  // Both level with the one that lies further back.
  static std::array<KyGePoint3d, 2> AlignedCornerPointsOf(Node const& bend);
  // The edges of a wall that lie on the skins.
  std::vector<TJxEDGE> EdgesOnSkins(TJxBODY const& wall, TJxFACE const& host) const;

  BLxResult Fill(TJxBODY const& body, Bodies const& walls, Bodies const& caps,
                 Bodies const& staying = {}) const;
  // Of those nodes that have a wall.
  BLxResult Drain(TJxBODY const& body, std::vector<Node*> const& nodes) const;
  // Brings the corner of a plate between two bends to the point where its junction lines cross. A junction
  // along which the plate can't be closed keeps its corner point short of that.
  BLxResult SquareCorner(Node& plate) const;
  BLxResult CloseFarJunctionGaps() const;
  // Fails if the step lets other material grow into the skins of these nodes.
  static BLxResult KeepSkinsClear(std::vector<Node*> const& nodes, std::function<BLxResult()> const& step);
  // Fills and drains both sides, and makes sure that each plate and bend then ends on its wall.
  BLxResult FillAndDrainCorner();
  // That the node ends on its wall, whose marks its edges then carry.
  BLxResult SettleEnd(Node const& node) const;

  // ---- The main plates (PKxCornerComputerPlates.cpp)

  BLxResult ExtendFaces();

  // ---- The neighbours (PKxCornerComputerNeighbours.cpp)

  BLxResult BuildNeighbourDetails();
  // Lowers the transition of each neighbour until it clears the other side.
  BLxResult ApplyBendTransition();
  // Whether the plate or bend, as it is to end, would run into one of them.
  bool DetailsInterfere(Node const& node, std::vector<Node const*> const& obstacles) const;
  // Whether the blank is to draw the transition that was asked for where a lower one was built.
  virtual bool RestampsTransitionEdges() const { return false; }

  PKxCornerComputeUtil& m_driver;
  PKxSeamSettings const& m_settings;
  Node &m_dominant, &m_submissive;
  double const m_extensionLength;
  PKxIntCornerUtil m_toolkit;

private:
  Node& NewNode(Node::Kind kind, TJxFACE const& front, TJxEDGE const& edge);
  PKxJunction* CreateJunction(Node& nearPlate, Node& farPlate, KyGeVector3d const& reference);
  PKxJunction* CreateEndJunction(Node& plate, TJxCOEDGE const& coedge, TJxVERTEX const& vertex,
                                 KyGeVector3d const& direction);
  PKxJunction* EndAt(Node& mainPlate, TJxVERTEX const& vertex);
  PKxJunction* LinkNeighbour(Node& mainPlate, TJxCOEDGE const& smooth);
  void FindFarPlate(Node& bend);
  bool BuildExtendedSheets(Node& node) const;

  TJxBODY BuildQuadSheet(KyGePoint3d const& p1, KyGePoint3d const& p2, KyGeVector3d const& frontNormal,
                         KyGeVector3d const& outward) const;
  TJxBODY BuildJunctionSheet(Node const& plate, PKxJunction const& junction) const;
  BLxResult SquareUp(Node& plate, KyGePoint3d const& target, Bodies caps) const;
  BLxResult CloseJunctionGap(Node& farPlate) const;
  BLxResult ClearWayOfWall(Node const& bend) const;
  BLxResult FillCorner(Node& mainPlate) const;
  BLxResult FillDrainBody(class TJxFillDrain& operation, TJxBODY const& body, std::uint32_t cached) const;

  BLxResult ExtendFace(Node& mainPlate, std::optional<KyGeLine3d> const& boundary);
  // Whether the front of a main plate is its working face, the one that looks at the other main plate.
  bool WorksOnFront(Node const& mainPlate) const;
  bool ArePlatesParallel() const;

  BLxResult BuildCornerDetail(Node& mainPlate, std::size_t end, Transition const& transition,
                              Transition const& marked);
  Rail FollowOtherSide(Node const& mainPlate, std::size_t end, TJxFACE& skin) const;
  Rail BuildFallbackCutWire(TJxFACE const& skin) const;
  std::vector<TJxFACE> BuildPlateTestBody(Node const& node) const;

  std::vector<Node*> m_nodes;  // all but the main plates
  WDxTagMgrCorner const* m_tags = nullptr;
};
