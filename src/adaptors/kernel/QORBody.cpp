/*
 * Answers questions about one body by handing its tag to the kernel at the moment of asking,
 * through the Ask helpers or a short-lived BXUtils. Nothing is cached, so an answer holds only
 * until the model changes. The list and number questions give an empty list or a neutral value on
 * failure, which a caller cannot tell from a true nothing. The solid, sheet, wire and general
 * tests build on GetType, and Check uses it to choose which faults it may forgive.
 */
#include "adaptors/kernel/QORBody.h"

#include <algorithm>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/KernelAsk.h"
#include "adaptors/toolkit/ToolkitRecords.h"

namespace VOVERAD019 {

namespace {

// The toolkit's classes live in the kernel as groups.
constexpr int kToolkitClasses[] = {KYM_CLASS_plate, KYM_CLASS_joint, KYM_CLASS_feat, KYM_CLASS_hole};

}  // namespace

QORBody QORBody::QORBodyOfEntity(KernelTag entity) { return QORBody(BodyTagOfEntity(entity)); }

KernelTag QORBody::BodyTagOfEntity(KernelTag entity) { return BXUtils().EntityGetOwningBody(entity); }

bool QORBody::IsValid() const { return AskLogical(BX_ENTITY_is, tag_); }

bool QORBody::IsBody() const { return BXUtils().EntityIsBody(tag_); }

// When the kernel gives no type, Minimum stands, which none of the type tests here looks for.
int QORBody::GetType() const { return AskInt(BX_BODY_ask_type, tag_, BX::BodyType::Minimum); }

bool QORBody::SetType(int type) const { return BX_BODY_set_type(tag_, type, nullptr) == BX::Error::Ok; }

bool QORBody::IsSolidBody() const { return GetType() == BX::BodyType::Solid; }

bool QORBody::IsSheetBody() const { return GetType() == BX::BodyType::Sheet; }

bool QORBody::IsLiveSheetBody(KernelTag tag) {
  const QORBody body(tag);
  // The tag may name anything, so it has to prove a body before its type is asked.
  return body.IsBody() && body.IsSheetBody();
}

// The regions of construction bodies count as well: a sheet with one region of its own and one in
// a construction body has two and is refused.
bool QORBody::IsSingleRegionSheet(QOR::Version version) const {
  return IsSheetBody() && GetRegions(version).size() == 1;
}

bool QORBody::HasWireType() const { return IsValid() && GetType() == BX::BodyType::Wire; }

bool QORBody::IsWireBody() const {
  if (!IsValid()) return false;
  const int type = GetType();
  // A single face is enough to make a general body no wire.
  return type == BX::BodyType::Wire || (type == BX::BodyType::General && AskInt(BX_BODY_ask_first_face, tag_) == 0);
}

bool QORBody::IsGeneralBody() const { return GetType() == BX::BodyType::General; }

KernelTag QORBody::GetPartition() const { return BXUtils().EntityGetPartition(tag_); }

int QORBody::GetGeometryCategory() const {
  int category = BX::GeomCategory::Classic;
  BXUtils().TopolCategoriseGeom(tag_, category);
  return category;
}

bool QORBody::Check(std::vector<std::pair<int, KernelTag>>* faults) const {
  if (faults) faults->clear();
  const int type = GetType();
  const bool mayBeWire = type == BX::BodyType::Wire || type == BX::BodyType::General;
  BX_BODY_check_o_s options;
  if (mayBeWire) options.maxFaults = 0;  // no limit: those to be forgiven would crowd out the others
  KernelArray<BX_FAULT_s> found;
  const bool succeeded = BX_BODY_check(tag_, &options, &found.count, &found.array) == BX::Error::Ok;
  // Without faults the call itself decides, so a check that could not run is not taken for a sound
  // body.
  if (found.count == 0) return succeeded;

  BXUtils bx;
  const auto isForgiven = [&](const BX_FAULT_s& fault) {
    constexpr int kWireStates[] = {13831, 13805};
    if (!mayBeWire) return false;
    // These two states are forgiven on any entity of a wire or general body. A missing curve or
    // length is forgiven only at an edge that has a zero-length point, and the edge test comes
    // first because the tag may be of another class.
    if (fault.state == kWireStates[0] || fault.state == kWireStates[1]) return true;
    return (fault.state == BX::Fault::NoCurve || fault.state == BX::Fault::NoLength) && bx.EntityIsEdge(fault.entity) &&
           bx.EdgeGetZeroLengthPoint(fault.entity);
  };
  // Starting from the call's success keeps a failed check unsound even if every fault is forgiven.
  // On a wire body with fault 13831 and a NoCurve on an edge without such a point, the first is
  // skipped, the second is listed, and the answer is false.
  bool isSound = succeeded;
  for (const BX_FAULT_s& fault : found) {
    if (isForgiven(fault)) continue;
    isSound = false;
    if (faults) faults->emplace_back(fault.state, fault.entity);
  }
  return isSound;
}

KernelTags QORBody::GetOwnFaces() const { return AskList(BX_BODY_ask_faces, tag_); }

KernelTags QORBody::GetOwnEdges() const { return AskList(BX_BODY_ask_edges, tag_); }

KernelTags QORBody::GetOwnVertices() const { return AskList(BX_BODY_ask_vertices, tag_); }

KernelTag QORBody::GetFirstEdge() const { return AskInt(BX_BODY_ask_first_edge, tag_); }

KernelTag QORBody::GetFirstRegion() const {
  const KernelTags regions = AskList(BX_BODY_ask_regions, tag_);
  return regions.empty() ? 0 : regions.front();
}

KernelTags QORBody::GetOwnAttribs(KernelTag attdef) const { return AskList(BX_PART_ask_all_attribs, tag_, attdef); }

KernelTags QORBody::GetGroups() const { return AskList(BX_PART_ask_groups, tag_); }

bool QORBody::AddGeometry(KernelTag geometry) const { return BX_PART_add_geoms(tag_, 1, &geometry) == BX::Error::Ok; }

KernelTag QORBody::FindFaceByIdent(int identifier) const {
  return FindEntityByIdentOfClass(EntityClass::Face, identifier);
}

KernelTag QORBody::FindEntityByIdentOfClass(EntityClass entityClass, int identifier) const {
  return BXUtils().PartFindEntityByIdent(tag_, entityClass, identifier);
}

KernelTag QORBody::FindEntityByIdent(int kernelClass, int identifier) const {
  // The four toolkit classes are all looked up as Group, and which of them was asked for does not
  // go into the search. Other numbers are translated to the adaptor's own classes.
  const bool isToolkitClass = std::ranges::find(kToolkitClasses, kernelClass) != std::end(kToolkitClasses);
  return FindEntityByIdentOfClass(isToolkitClass ? EntityClass::Group : BXUtils::KernelClassToEntityClass(kernelClass),
                                  identifier);
}

}  // namespace VOVERAD019
