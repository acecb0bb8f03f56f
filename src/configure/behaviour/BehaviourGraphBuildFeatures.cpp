// Sheet metal, loops and features, as nodes and links.

#include <algorithm>
#include <array>

#include "adaptors/toolkit/KYMUtils.h"
#include "configure/algorithm2/ConfigureManager2.h"
#include "configure/behaviour/BehaviourGraph.h"
#include "configure/behaviour/BehaviourGraphConnector.h"
#include "configure/behaviour/BehaviourGraphContourFlange.h"
#include "configure/behaviour/BehaviourGraphGeneralCorner.h"
#include "configure/behaviour/BehaviourGraphLoop.h"
#include "configure/behaviour/BehaviourGraphPlate.h"
#include "configure/behaviour/BehaviourGraphRPF.h"
#include "configure/behaviour/BehaviourGraphRPFCsys.h"
#include "configure/behaviour/BehaviourGraphSlotdog.h"
#include "host/Enums.h"
#include "interaction/Interaction.h"
#include "interaction/Reference.h"
#include "interaction/geometry/CoordinateSystem.h"
#include "sheetmetal/BendConstruction.h"
#include "sheetmetal/ContourFlange.h"
#include "sheetmetal/Corner.h"
#include "sheetmetal/Loop.h"
#include "sheetmetal/PlateConstruction.h"
#include "sheetmetal/ProfileModelUtils.h"
#include "sheetmetal/Slotdog.h"

namespace VOVERAD019 {

// Creates a node for each tag that has none yet. The result keeps the order and the duplicates of
// the input. A tag of 0 is not filtered here, so a caller that may have one tests it first, as
// AddLoop does.
BehaviourGraph::Nodes BehaviourGraph::GetNodesOf(const std::vector<int>& entities) {
  Nodes nodes;
  for (const int entity : entities) nodes.push_back(&FindOrCreateBehaviourNode({entity, nullptr}));
  return nodes;
}

// Null references are dropped, so the result can be shorter than the input and a position in it
// does not tell which reference a node came from. Callers can therefore pass optional geometry,
// such as the axes of a frame, untested.
BehaviourGraph::Nodes BehaviourGraph::GetNodesOfExisting(const std::vector<const Reference*>& references) {
  Nodes nodes;
  for (const Reference* const reference : references) {
    if (reference) nodes.push_back(&FindOrCreateBehaviourNode(reference->GetRefDefPair()));
  }
  return nodes;
}

// Plates.

void BehaviourGraph::AddPlate(int plate) {
  const QOR::Version version = manager_.GetVersion();
  std::vector<const Reference*> healPlanes;
  if (const PlateConstruction* const construction = GetInteraction().FindPlateConstruction(plate)) {
    for (const Reference* const healPlane : construction->GetHealPlanes()) healPlanes.push_back(healPlane);
  }
  Add(std::make_unique<BehaviourGraphPlate>(*this, plate, GetNodesOf(KYMUtils::AskPlateLayerFaces(version, plate)),
                                            GetNodesOf(KYMUtils::AskPlateBorderFaces(version, plate)),
                                            GetNodesOfExisting(healPlanes)),
      plate);
}

// Works only on a plate that AddPlate has put in the graph. For another one nothing happens, and
// no node is created for the heal plane either.
void BehaviourGraph::AddHealPlaneToPlate(int plate, const Reference& healPlane) {
  auto* const known = static_cast<BehaviourGraphPlate*>(FindObject(plate, BehaviourGraphObjectType::Plate));
  if (known) known->AddHealPlane(FindOrCreateBehaviourNode(healPlane.GetRefDefPair()));
}

// Unlike a heal plane, the face must have a node already. An unknown plate or face leaves
// everything as it was.
void BehaviourGraph::AddThicknessFace(int plate, int face, ThicknessFacesRigidity rigidity) {
  auto* const known = static_cast<BehaviourGraphPlate*>(FindObject(plate, BehaviourGraphObjectType::Plate));
  BehaviourNode* const node = FindBehaviourNode({face, nullptr});
  if (known && node) known->UpdateThicknessFaceRigidity(*node, rigidity);
}

// Joints.

void BehaviourGraph::AddConnector(int connector, bool isRadiusLinkedToAxisOffset, const CoordinateSystem* system,
                                  bool updateExisting) {
  const QOR::Version version = manager_.GetVersion();
  BehaviourGraphConnector::Parts parts = {.system = system, .isRadiusLinkedToAxisOffset = isRadiusLinkedToAxisOffset};
  std::array<int, 2> plates{};
  KYMUtils::AskJointPlates(version, connector, &plates[0], &plates[1]);
  std::vector<int> layerFaces;
  std::vector<const Reference*> healPlanes;
  // The layer faces of both plates go into one list, since the connector does not tell the two
  // sides apart. Each plate can bring one heal plane for this connector; a null one stays in the
  // list until GetNodesOfExisting drops it.
  for (const int plate : plates) {
    const std::vector<int> own = KYMUtils::AskPlateLayerFaces(version, plate);
    layerFaces.insert(layerFaces.end(), own.begin(), own.end());
    const PlateConstruction* const construction = GetInteraction().FindPlateConstruction(plate);
    if (construction) healPlanes.push_back(construction->GetHealPlane(connector));
  }
  parts.layerFaces = GetNodesOf(layerFaces);
  parts.healPlanes = GetNodesOfExisting(healPlanes);
  if (system) {
    parts.frame = GetNodesOfExisting({system->GetOrigin(), system->GetXAxis(), system->GetYAxis(), system->GetZAxis()});
  }
  if (const BendConstruction* const bend = GetInteraction().FindBendConstruction(connector)) {
    parts.bend = GetNodesOfExisting({bend->GetInnerGeometry(), bend->GetOuterGeometry()});
  }
  auto* const known =
      updateExisting ? static_cast<BehaviourGraphConnector*>(FindObject(connector, BehaviourGraphObjectType::Connector))
                     : nullptr;
  // An update for a connector that is not in the graph yet adds it as new. Without updateExisting
  // no lookup is made at all, so it is the caller who knows that the connector is new.
  if (known) {
    known->UpdateConnectorData(parts);
  } else {
    Add(std::make_unique<BehaviourGraphConnector>(*this, connector, parts), connector);
  }
}

// Flanges. What is on top stands in the row after the last, and what a column stands on in row -1.

void BehaviourGraph::AddContourFlange(ContourFlange& flange) {
  std::vector<std::pair<int, int>> places;
  for (int column = 0; column < flange.GetColumnCount(); ++column) {
    for (int row = 0; row < flange.GetNumRows(); ++row) places.emplace_back(column, row);
  }
  // With 3 columns and 2 rows the loop above gives (0,0) to (2,1). The bases add (0,-1), (1,-1)
  // and (2,-1), or only (0,-1) when one plate is the base of the whole flange. No place has row 2,
  // so the faces on top are not part of this.
  const int bases = flange.IsSingleBasePlateContourFlange() ? 1 : flange.GetColumnCount();
  for (int column = 0; column < bases; ++column) places.emplace_back(column, -1);
  AddFlangePlates(flange, QOR::ContourFlangeEditTypeAllColumns, places);
}

// A base plate that the whole flange shares is left out, as it does not belong to this column
// alone. With 2 rows the places are rows 0 and 1, otherwise rows -1, 0 and 1.
void BehaviourGraph::AddContourFlangeColumn(ContourFlange& flange, int column) {
  std::vector<std::pair<int, int>> places;
  for (int row = flange.IsSingleBasePlateContourFlange() ? 0 : -1; row < flange.GetNumRows(); ++row) {
    places.emplace_back(column, row);
  }
  AddFlangePlates(flange, QOR::ContourFlangeEditTypeColumn, places);
}

// The row may also be -1 for the bases or GetNumRows() for the top, since AddFlangePlates resolves
// both. The edit type None is what makes the flange object link its faces by row.
void BehaviourGraph::AddContourFlangeRow(ContourFlange& flange, int row) {
  std::vector<std::pair<int, int>> places;
  for (int column = 0; column < flange.GetColumnCount(); ++column) places.emplace_back(column, row);
  AddFlangePlates(flange, QOR::ContourFlangeEditTypeNone, places);
}

void BehaviourGraph::AddFlangePlates(ContourFlange& flange, QOR::ContourFlangeEditType type,
                                     const std::vector<std::pair<int, int>>& places) {
  BehaviourGraphContourFlange::Positions positions;
  for (const auto& [column, row] : places) {
    const bool isTop = row == flange.GetNumRows();
    // With 4 rows, row 4 is the top and takes the thickness faces of the column, row -1 takes the
    // base plate of the column, and rows 0 to 3 take the plate in that cell. The top has no plate;
    // its 0 is not used to ask for faces.
    const int plate = isTop ? 0 : row < 0 ? flange.GetColumnBasePlate(column) : flange.GetPlate(column, row);
    const std::vector<int> faces = isTop ? flange.GetTopRowThicknessFaceTagsForColumn(column)
                                         : KYMUtils::AskPlateLayerFaces(manager_.GetVersion(), plate);
    // A face met at two places gets the later one within this call.
    for (BehaviourNode* const node : GetNodesOf(faces)) positions[node] = {column, row};
  }
  auto* const known =
      static_cast<BehaviourGraphContourFlange*>(FindObject(flange.GetTag(), BehaviourGraphObjectType::ContourFlange));
  // A flange object that exists keeps the edit type it was created with, so type matters only in
  // the first call for a flange.
  if (known) {
    known->AddContourFlangeFaceNodes(positions);
  } else {
    Add(std::make_unique<BehaviourGraphContourFlange>(*this, type, positions), flange.GetTag());
  }
}

// Corners.

void BehaviourGraph::AddGeneralCornerRow(const Corner& corner, int row, const std::pair<int, int>& plates) {
  std::vector<int> faces = KYMUtils::AskPlateLayerFaces(manager_.GetVersion(), plates.first);
  const std::vector<int> others = KYMUtils::AskPlateLayerFaces(manager_.GetVersion(), plates.second);
  faces.insert(faces.end(), others.begin(), others.end());
  FindOrCreateGeneralCornerObject(corner).AddGeneralCornerFaceNodes(row, GetNodesOf(faces),
                                                                    BehaviourGraphGeneralCorner::FaceType::LayerFace);
}

void BehaviourGraph::AddGeneralCornerRowLabelFaces(const Corner& corner, int row, const std::vector<int>& faces) {
  FindOrCreateGeneralCornerObject(corner).AddGeneralCornerFaceNodes(row, GetNodesOf(faces),
                                                                    BehaviourGraphGeneralCorner::FaceType::LabelFace);
}

// There is one object per corner, found by tag. Layer faces and label faces of different rows can
// come in any order and gather in it; the first call creates it empty.
BehaviourGraphGeneralCorner& BehaviourGraph::FindOrCreateGeneralCornerObject(const Corner& corner) {
  auto* const known = FindObject(corner.GetTag(), BehaviourGraphObjectType::GeneralCorner);
  return known ? static_cast<BehaviourGraphGeneralCorner&>(*known)
               : Add(std::make_unique<BehaviourGraphGeneralCorner>(*this), corner.GetTag());
}

// Slots. They have an index in place of a tag, which counts from 0.

void BehaviourGraph::AddSlotdog(const Slotdog& slotdog) {
  std::vector<int> sides[2];
  slotdog.GetPlaneConnectors(sides[0], sides[1]);
  // The key is the index plus 1, so slot 0 is stored under 1. FindSlotdogObject adds the same 1,
  // and the two must change together.
  Add(std::make_unique<BehaviourGraphSlotdog>(*this, slotdog.GetIndex(), GetNodesOf(slotdog.GetAxialEndFaces()),
                                              GetNodesOf(sides[0]), GetNodesOf(sides[1])),
      slotdog.GetIndex() + 1);
}

BehaviourGraphConnectingObject* BehaviourGraph::FindSlotdogObject(int index) const {
  return FindObject(index + 1, BehaviourGraphObjectType::Slotdog);
}

// Loops.

void BehaviourGraph::AddLoop(Loop& loop) {
  const LoopTopology topology = GetInteraction().GetProfileModelUtils().ComputeLoopTopology(loop);
  if (topology.result) return;
  // A tag of 0 becomes a null node, so an edge without a start or end vertex still goes into the
  // list, with null in that slot.
  const auto nodeOf = [this](int entity) { return entity ? &FindOrCreateBehaviourNode({entity, nullptr}) : nullptr; };
  std::vector<BehaviourGraphLoop::Edge> edges;
  for (const LoopTopology::Edge& edge : topology.edges) {
    edges.push_back({nodeOf(edge.edge), nodeOf(edge.startVertex), nodeOf(edge.endVertex)});
  }
  Add(std::make_unique<BehaviourGraphLoop>(*this, loop, edges, topology.isClosed), loop.GetTag());
}

// Rigid features. A frame that is not rigid to its feature is a thing of its own.

void BehaviourGraph::AddRPF(int feature) {
  FeatureMultipleBodyParameters& parameters = *GetInteraction().GetFeatureMultipleBodyParameters(feature);
  std::vector<int> faces, unders;
  // Nothing has been added at this point, so a feature whose faces can't be collected leaves the
  // graph untouched.
  if (!KYMUtils::CollectFeatureTopols(manager_.GetVersion(), feature, parameters, faces)) return;
  std::vector<const Reference*> frame;
  if (const CoordinateSystem* const system = GetInteraction().FindCoordinateSystem(feature)) {
    // The origin goes with the feature in either case. The axes join it only when the frame is
    // rigid; otherwise the frame becomes an object of its own, which shares the node of the origin
    // with the feature.
    frame = {system->GetOrigin()};
    const std::array axes = {system->GetXAxis(), system->GetYAxis(), system->GetZAxis()};
    if (system->GetConstrainingType() == QOR::CoordinateSystemConstrainingTypeRigidToNCS) {
      frame.insert(frame.end(), axes.begin(), axes.end());
    } else if (system->GetOrigin()) {
      BehaviourGraphRPFCsys::Axes nodes{};
      // A missing axis leaves null in its slot, so 0, 1 and 2 stay X, Y and Z.
      for (std::size_t i = 0; i < axes.size(); ++i) {
        if (axes[i]) nodes[i] = &FindOrCreateBehaviourNode(axes[i]->GetRefDefPair());
      }
      Add(std::make_unique<BehaviourGraphRPFCsys>(
              *this, feature, system, &FindOrCreateBehaviourNode(system->GetOrigin()->GetRefDefPair()), nodes),
          system->GetTag());
    }
    // Has to come before the nodes are made from faces, or the auxiliary body faces would not
    // belong to the feature.
    system->AppendAuxiliaryBodyFaces(faces);
  }
  Nodes own = GetNodesOf(faces);
  const Nodes ofFrame = GetNodesOfExisting(frame);
  own.insert(own.end(), ofFrame.begin(), ofFrame.end());
  KYMUtils::CollectFeatureUnders(manager_.GetVersion(), feature, parameters, unders);
  Add(std::make_unique<BehaviourGraphRPF>(*this, feature, own, GetNodesOf(unders)), feature);
}

}  // namespace VOVERAD019
