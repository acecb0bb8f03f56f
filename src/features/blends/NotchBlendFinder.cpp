/*
 * Joins candidate notches into chains and answers from them which faces are notch blends. The
 * queries lead to FindChain, which grows a chain from a face, refuses one that runs on smoothly
 * into other faces, and tests a notch without neighbours as a solitary one. The members of a chain
 * share one stored list, so a later query for any of them is a lookup, while refused faces get an
 * empty list and lose their candidate data. Corners, smooth edges and axes are remembered too and
 * are not refreshed here, so the model must not change between queries.
 */
#include "features/blends/NotchBlendFinder.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "adaptors/kernel/BXUtils.h"
#include "adaptors/kernel/EntityOrderings.h"
#include "adaptors/kernel/KernelRecords.h"
#include "common/Lists.h"
#include "diagnostics/StageTimer.h"
#include "geometry/GeometryUtils.h"
#include "geometry/ObliquePlace.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {
namespace {

// An edge within 30 degrees of smooth counts as smooth.
constexpr double kNearlySmooth = std::numbers::pi / 6;
constexpr double kReach = 1e-4;  // far more than axes that count as one can differ
constexpr std::size_t kMostEdgesOfSolitaryNotch = 4;

// Measured at the point of the axis nearest the origin, so faces on one line get the same number
// wherever their own positions lie on it. Different lines can share a number too.
double PlaceOfAxis(const GeometryDefinition& round) {
  return GetObliquePlace(ProjectPointOnLine(Vec::Origin(), round.position, round.axis));
}

bool HasAxis(EntityClass surface) {
  return surface == EntityClass::Cylinder || surface == EntityClass::Torus || surface == EntityClass::Cone;
}

}  // namespace

NotchBlendFinder::NotchBlendFinder(Interaction& interaction)
    : interaction_(interaction), kernel_(BaseOf(interaction).GetBXUtils()) {}

bool NotchBlendFinder::FaceIsNotchBlend(int face, BlendDataUnit* blend) {
  // FindChain has to come first, since it fills candidates_, from which the data is then copied.
  const bool isNotch = !FindChain(face).empty();
  if (blend) *blend = isNotch ? *candidates_.at(face) : BlendDataUnit();
  return isNotch;
}

NotchBlendFinder::Chain NotchBlendFinder::FaceGetNotchBlendChain(int face) {
  Chain chain;
  for (const int member : FindChain(face)) chain.push_back(*candidates_.at(member));
  return chain;
}

NotchBlendFinder::Chain NotchBlendFinder::FaceGetDependentNotchBlends(int face) {
  // A copy, because the queries in the loop can change the stored chains. It is empty when the
  // face is no notch, and then nothing is left out.
  const Tags own = FindChain(face);
  Chain dependent;
  for (const int next : kernel_.FaceGetAdjacentFacesKernel(face, true)) {
    BlendDataUnit blend;
    if (!Contains(own, next) && FaceIsNotchBlend(next, &blend)) dependent.push_back(std::move(blend));
  }
  return dependent;
}

NotchBlendFinder::Chains NotchBlendFinder::IdentifyNotchBlendsAndTheirChains(const Tags& faces) {
  Chains chains;
  std::set<int> done;
  for (const int face : faces) {
    if (!done.insert(face).second) continue;
    Chain chain = FaceGetNotchBlendChain(face);
    // Marks the whole chain, so that faces A and B of one chain report it once and not twice.
    for (const BlendDataUnit& blend : chain) done.insert(blend.blendFace);
    if (!chain.empty()) chains.push_back(std::move(chain));
  }
  return chains;
}

NotchBlendFinder::Chains NotchBlendFinder::IdentifyDependentNotchBlendsAndTheirChains(const Tags& faces) {
  Tags dependent;
  std::set<int> done;
  for (const int face : faces) {
    if (!done.insert(face).second) continue;
    for (const BlendDataUnit& blend : FaceGetDependentNotchBlends(face)) {
      // A notch found here is not searched for dependents of its own when it comes up later among
      // the faces.
      done.insert(blend.blendFace);
      dependent.push_back(blend.blendFace);
    }
  }
  return IdentifyNotchBlendsAndTheirChains(dependent);
}

void NotchBlendFinder::RejectNotches(const std::set<int>& faces) {
  for (const int face : faces) {
    const auto known = chains_.find(face);
    // Copied, because Reject replaces the stored lists of the members and could free this one
    // while it is being read.
    const Tags chain = known == chains_.end() ? Tags() : *known->second;
    // A chain falls as a whole. A face that is in no chain, or was not asked about before, is
    // refused alone, and later queries will find that answer.
    Reject(chain.empty() ? Tags{face} : chain);
  }
}

void NotchBlendFinder::Reject(const Tags& faces) {
  const auto none = std::make_shared<const Tags>();
  for (const int face : faces) {
    candidates_[face].reset();
    chains_[face] = none;
  }
}

const NotchBlendFinder::Tags& NotchBlendFinder::FindChain(int face) {
  const auto known = chains_.find(face);
  if (known != chains_.end()) return *known->second;

  // Starts with the face itself, so that even a face that is no candidate can be refused by the
  // same path below.
  Tags chain = {face};
  bool isClosed = false, isNotch = false;
  {
    const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::NotchIsInAChain);
    if (GetNotchCandidate(face)) {
      const StageTimer chainTimer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::NotchCompleteChain);
      chain = GrowChain(face, isClosed);
      isNotch = chain.size() > 1 && !HasSmoothFreeEdge(chain, isClosed);
    }
  }
  // Reached by faces that have no chain to grow. A longer chain that was refused is not tried
  // again member by member.
  if (chain.size() == 1) isNotch = NotchIsSolitary(face);
  if (isNotch) {
    OrderChain(isClosed, chain);
    const auto shared = std::make_shared<const Tags>(std::move(chain));
    for (const int member : *shared) chains_[member] = shared;
  } else {
    // The members are refused together, so asking about another one later gives the same answer.
    Reject(chain);
  }
  return *chains_.at(face);
}

// From the face to both ends, or around. A face from which three notches go belongs to no chain.
NotchBlendFinder::Tags NotchBlendFinder::GrowChain(int face, bool& isClosed) {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::NotchFindChain);
  Tags chain = {face};
  const Tags beside = FindNotches(face);
  if (beside.empty() || beside.size() > 2) return chain;
  chain.push_back(beside.front());
  // The first pass grows beyond the first neighbour; the chain is then turned round so that the
  // second pass grows the other way from the face. From B between A and C it goes B A, turned A B,
  // then A B C, and is turned once more.
  for (int end = 0; end < 2 && !isClosed; ++end) {
    while (!isClosed) {
      Tags next = FindNotches(chain.back());
      // Takes out the member it came from. This needs two members, which the step before the loops
      // provides.
      std::erase(next, chain[chain.size() - 2]);
      // Nothing further, or a fork, ends the chain on this side.
      if (next.size() != 1) break;
      isClosed = next.front() == chain.front();
      // Meeting an inner member also stops the growth, which would otherwise go round for ever,
      // but does not count as a closed ring.
      if (Contains(chain, next.front())) break;
      chain.push_back(next.front());
    }
    if (!isClosed) std::ranges::reverse(chain);
  }
  return chain;
}

// A corner joins the notches that it lies between. Other notches run on along the same plane.
NotchBlendFinder::Tags NotchBlendFinder::FindNotches(int face) {
  // The face must be a candidate already, as the faces that GrowChain passes in are.
  const BlendDataUnit& own = *GetNotchCandidate(face);
  const Tags unders = own.GetNotchBlendLiveUnderFaces();
  Tags notches;
  if (!own.IsCylindricalOrToroidalNotch()) {
    std::ranges::copy_if(unders, std::back_inserter(notches), [this](int under) { return GetNotchCandidate(under); });
    return notches;
  }
  for (const int next : kernel_.FaceGetAdjacentFaces(face)) {
    const auto touchesNext = [&](int under) { return ShareCorner(next, under); };
    // Sharing a corner with the under is asked before the dearer question whether the neighbour is
    // a notch.
    if (Contains(notches, next) || std::ranges::none_of(unders, touchesNext)) continue;
    const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::NotchFindNotches);
    const BlendDataUnit* const other = GetNotchCandidate(next);
    if (!other) continue;
    const Tags others = other->GetNotchBlendLiveUnderFaces();
    // Two straight or ring-shaped notches go together when they rest on the same face or on
    // coincident ones; a corner goes with a notch when it names that notch as its under.
    const bool runsOn = other->IsCylindricalOrToroidalNotch()
                            ? std::ranges::any_of(unders, [&](int under) { return Contains(others, under); }) ||
                                  kernel_.EntitiesAreCoincident(unders.front(), others.front())
                            : Contains(others, face);
    if (runsOn) notches.push_back(next);
  }
  return notches;
}

// Beside the plane and each other, the members may touch faces only sharply.
bool NotchBlendFinder::HasSmoothFreeEdge(const Tags& chain, bool isClosed) {
  std::set<int> unders;
  for (const int member : chain) {
    const BlendDataUnit& notch = *candidates_.at(member);
    // The unders of a corner are notches, not planes, and count as its neighbours in the chain
    // instead.
    if (notch.IsCylindricalOrToroidalNotch()) {
      const Tags own = notch.GetNotchBlendLiveUnderFaces();
      unders.insert(own.begin(), own.end());
    }
  }
  const int last = static_cast<int>(chain.size()) - 1;
  for (int i = 0; i <= last; ++i) {
    // At an open end 0 stands for no neighbour; in a ring the last member comes before the first.
    const int before = i > 0 ? chain[i - 1] : isClosed ? chain[last] : 0;
    const int after = i < last ? chain[i + 1] : isClosed ? chain[0] : 0;
    for (const int edge : kernel_.FaceGetEdges(chain[i])) {
      const auto belongs = [&](int face) { return face == before || face == after || unders.contains(face); };
      // An edge to a face outside the chain and its planes must be sharp. A nearly smooth one
      // means that the rounding goes on beyond the notch.
      if (std::ranges::none_of(kernel_.EdgeGetFaces(edge), belongs) && IsNearlySmooth(edge)) return true;
    }
  }
  return false;
}

bool NotchBlendFinder::IsNearlySmooth(int edge) {
  const auto known = nearlySmoothEdges_.find(edge);
  if (known != nearlySmoothEdges_.end()) return known->second;
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::NotchEdgeSmoothnessCheck);
  return nearlySmoothEdges_[edge] = kernel_.EdgeIsSmooth(edge, kNearlySmooth);
}

// A wall can have thousands of corners, and as many notches that end at it.
bool NotchBlendFinder::ShareCorner(int first, int second) {
  // Looks up the corners of the shorter list in the longer one: 3 corners against 5000 take three
  // searches of about 13 steps. This depends on GetCorners sorting both lists.
  const Tags *fewer = &GetCorners(first), *more = &GetCorners(second);
  if (fewer->size() > more->size()) std::swap(fewer, more);
  return std::ranges::any_of(*fewer, [more](int corner) { return std::ranges::binary_search(*more, corner); });
}

const NotchBlendFinder::Tags& NotchBlendFinder::GetCorners(int face) {
  const auto [known, isNew] = cornersOfFaces_.try_emplace(face);
  if (isNew) {
    known->second = kernel_.FaceGetNonRedundantVertices(face);
    std::ranges::sort(known->second);
  }
  return known->second;
}

// From the end with the smaller identifier; a ring from its smallest one towards the smaller neighbour.
void NotchBlendFinder::OrderChain(bool isClosed, Tags& chain) {
  // Gives a chain the same order whichever member was asked about first.
  const EntityLessThanById isLess;
  if (!isClosed) {
    if (isLess(chain.back(), chain.front())) std::ranges::reverse(chain);
    return;
  }
  std::ranges::rotate(chain, std::ranges::min_element(chain, isLess));
  // A ring with identifiers 5 3 2 7 is first turned to 2 7 5 3; as 3 is smaller than 7, the rest
  // is reversed, which gives 2 3 5 7.
  if (chain.size() > 2 && isLess(chain.back(), chain[1])) std::reverse(chain.begin() + 1, chain.end());
}

bool NotchBlendFinder::NotchIsSolitary(int face) {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::NotchIsSolitary);
  const BlendDataUnit* const notch = GetNotchCandidate(face);
  // A corner cannot stand alone, since it lives from the notches beside it.
  if (!notch || !notch->IsCylindricalOrToroidalNotch()) return false;
  const KernelTags edges = kernel_.FaceGetEdges(face);
  if (edges.size() > kMostEdgesOfSolitaryNotch) return false;
  for (const int under : notch->GetNotchBlendLiveUnderFaces()) {
    for (const int edge : edges) {
      // One edge that is not cut off sharply is enough to refuse the notch.
      if (!IsCutOffSharply(face, edge, under, notch->GetBlendRadius())) return false;
    }
  }
  return !SharesAxisWithOthers(face);
}

// Each other side is a plane that the notch runs into sharply: one that touches the under, or a step parallel to it
// that is high enough for the notch to have turned away from the under.
bool NotchBlendFinder::IsCutOffSharply(int face, int edge, int under, double radius) {
  const int other = kernel_.EdgeGetOtherFace(face, edge);
  if (other == under) return true;
  if (!kernel_.FaceIsPlanar(other) || IsNearlySmooth(edge)) return false;
  if (ShareCorner(other, under)) return true;
  const double step =
      DistanceBetweenParallelPlanes(kernel_.FaceGetPlanePosition(under), kernel_.FaceGetPlaneNormal(under),
                                    kernel_.FaceGetPlanePosition(other), kernel_.FaceGetPlaneNormal(other));
  // After turning 30 degrees the notch has risen by about 0.134 of its radius, so with a radius of
  // 10 the step has to be higher than about 1.34.
  return IsPositiveLinear(step - radius * (1 - std::cos(kNearlySmooth)));
}

// Another round face about its axis: the two make a shape of their own.
bool NotchBlendFinder::SharesAxisWithOthers(int face) {
  const StageTimer timer(BaseOf(interaction_).GetInfoCollector(), InfoCollectorType::NotchFindingChecks);
  const QORBody body = QORBody::QORBodyOfEntity(face);
  const auto [axes, isNew] = axesOfBodies_.try_emplace(body);
  GeometryDefinition own, other;
  // The axes of a body are gathered once, at the first question about one of its faces.
  if (isNew) {
    for (const int next : body.GetFaces(BaseOf(interaction_).GetInterfaceVersion())) {
      if (HasAxis(kernel_.EntityGetGeometryDefinition(next, other))) axes->second.emplace(PlaceOfAxis(other), next);
    }
  }
  kernel_.EntityGetGeometryDefinition(face, own);
  const double place = PlaceOfAxis(own);
  // The window around the place allows for rounding and narrows the search to a few faces. Since
  // different axes can share a place, the lines themselves are then compared.
  return std::any_of(axes->second.lower_bound(place - kReach), axes->second.upper_bound(place + kReach),
                     [&](const auto& entry) {
                       kernel_.EntityGetGeometryDefinition(entry.second, other);
                       return AreLinesCoincident(own.position, own.axis, other.position, other.axis) &&
                              !kernel_.EntitiesAreCoincident(face, entry.second);
                     });
}

}  // namespace VOVERAD019
