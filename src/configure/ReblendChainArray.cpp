/*
 * Keeps chains of blend faces in two collections and finds them by face through maps that hold
 * positions, not pointers. AddChain merges a chain into a known one that shares a blend, so a
 * blend belongs to one chain there, while dependent chains hang on master faces and may overlap.
 * For dependent chains, masterFaces_ runs parallel to dependentChains_, so both must grow together
 * and keep their order. Radii may be left at zero when chains are added, and UpdateBlendRadius
 * fills them in from the model.
 */
#include "configure/ReblendChainArray.h"

#include <algorithm>
#include <iterator>

#include "configure/ConfigureConnectionArray.h"
#include "features/ModelDataCache.h"
#include "geometry/Tolerances.h"
#include "interaction/InteractionBase.h"

namespace VOVERAD019 {

std::vector<int> ReblendFace::ConfigureConnectionGetAllFaces() const { return {entity_}; }

ReblendChain::ReblendChain(const std::vector<int>& blends, const std::vector<bool>& areSharp, double radius)
    : ReblendChain(radius) {
  // areSharp is read at the same index as blends, so it needs at least as many entries.
  for (std::size_t i = 0; i < blends.size(); ++i) AddFace(blends[i], areSharp[i]);
}

ReblendChain::ReblendChain(int blend, const std::vector<int>& additionalFaces, double radius, bool isSharp)
    : ReblendChain({blend}, {isSharp}, radius) {
  additionalFaces_ = additionalFaces;
}

bool ReblendChain::HasSharpFace() const { return std::ranges::any_of(faces_, &ReblendFace::IsSharp); }

std::vector<int> ReblendChain::ConfigureConnectionGetAllFaces() const {
  std::vector<int> faces;
  for (const ReblendFace& face : faces_) faces.push_back(face.GetEntity());
  return faces;
}

std::vector<int> ReblendChain::ConfigureConnectionGetNextSteps(int, Interaction&) const {
  // The whole chain follows from any face, and the result includes the face asked about.
  return ConfigureConnectionGetAllFaces();
}

// Returns the blends that were not known before. With {1, 2} stored, adding {2, 3} extends that
// chain by 3 and returns {3}; the radius and additional faces of the incoming chain are not taken
// over.
std::vector<int> ReblendChainArray::AddChain(const ReblendChain& chain, ConfigureConnectionArray* connections) {
  const auto isKnown = [this](const ReblendFace& face) { return chainOfBlend_.contains(face.GetEntity()); };
  const auto shared = std::ranges::find_if(chain.GetFaces(), isKnown);
  if (shared == chain.GetFaces().end()) {
    ReblendChain& added = chains_.emplace_back(chain);
    // The address handed over is that of the stored copy, as the argument may be a temporary.
    if (connections) connections->IndexConfigureConnection(&added);
    for (const int face : added.GetBlendFaces()) chainOfBlend_[face] = chains_.size() - 1;
    return added.GetBlendFaces();
  }

  std::vector<int> added;
  const std::size_t place = chainOfBlend_[shared->GetEntity()];
  for (const ReblendFace& face : chain.GetFaces()) {
    // A blend that already belongs to a chain stays there, even if it is a different one from the
    // chain being extended.
    if (!chainOfBlend_.try_emplace(face.GetEntity(), place).second) continue;
    chains_[place].AddFace(face.GetEntity(), face.IsSharp());
    if (connections) connections->IndexConfigureConnectionUnderFace(face.GetEntity(), &chains_[place]);
    added.push_back(face.GetEntity());
  }
  return added;
}

// The chain's index is noted under its master face and under each of its blends. Unlike AddChain,
// nothing is merged, so a blend can be listed for several chains.
void ReblendChainArray::AddDependentChain(int face, const ReblendChain& chain) {
  const std::size_t place = dependentChains_.size();
  dependentChains_.push_back(chain);
  masterFaces_.push_back({face});
  dependentChainsOfFace_[face].push_back(place);
  for (const int blend : chain.GetBlendFaces()) dependentChainsOfBlend_[blend].push_back(place);
}

// Makes all given faces masters of every chain that any of them leads. If face 1 leads chain 0 and
// face 2 leads chain 1, both then list 0 and 1, and each chain has both as masters. Fewer than two
// faces, or none with a chain, returns false and changes nothing.
bool ReblendChainArray::MergeDependentChains(const std::vector<int>& faces, ConfigureConnectionArray* connections) {
  std::set<std::size_t> places;
  for (const int face : faces) {
    const auto chains = dependentChainsOfFace_.find(face);
    if (chains != dependentChainsOfFace_.end()) places.insert(chains->second.begin(), chains->second.end());
  }
  if (faces.size() < 2 || places.empty()) return false;

  for (const int face : faces) {
    // Replacing the list loses nothing, because places already contains the face's own chains.
    dependentChainsOfFace_[face].assign(places.begin(), places.end());
    std::set<const ConfigureConnection*> known;
    // What is already indexed under the face is collected first, so that no blend is indexed there
    // twice.
    if (connections) std::ranges::copy(connections->GetDependentObjects(face), std::inserter(known, known.end()));
    for (const std::size_t place : places) {
      std::vector<int>& masterFaces = masterFaces_[place];
      if (!std::ranges::count(masterFaces, face)) masterFaces.push_back(face);
      if (!connections) continue;
      for (ReblendFace& blend : dependentChains_[place].GetFaces()) {
        if (!known.contains(&blend)) connections->IndexConfigureConnectionUnderFace(face, &blend);
      }
    }
  }
  return true;
}

// Returns how many chains were created, not how many blends were given. With none known before,
// blends 4, 5 and 4 give 2. Each new chain has one face that is not sharp and a radius of 0.
int ReblendChainArray::FindAndAddReblendChainData(QOR::Version, const std::vector<int>& blends) {
  const std::size_t known = chains_.size();
  for (const int blend : blends) AddChain(ReblendChain(blend, {}, 0, false), nullptr);
  return static_cast<int>(chains_.size() - known);
}

void ReblendChainArray::AddDependentChainsOfFaces(Interaction* interaction, const std::set<int>& faces,
                                                  bool skipComplex) {
  for (const int face : faces) {
    std::vector<int> blends;
    BaseOf(interaction)->Model()->EntityGetDependentBlends(face, blends);
    // Blends that are among the given faces themselves are dropped. This must come before the
    // sharpness query, whose answers are matched to the remaining blends by index.
    std::erase_if(blends, [&](int blend) {
      return faces.contains(blend) || (skipComplex && BaseOf(interaction)->Model()->TopolHasComplexFeature(blend));
    });
    if (blends.empty()) continue;
    std::vector<bool> areSharp;
    BaseOf(interaction)->BlendsAreSharp(blends, areSharp);
    AddDependentChain(face, ReblendChain(blends, areSharp, 0));
  }
}

void ReblendChainArray::UpdateBlendRadius(Interaction* interaction) {
  for (Chains* const chains : {&chains_, &dependentChains_}) {
    for (ReblendChain& chain : *chains) {
      double radius = 0;
      const bool isKnown =
          !chain.GetFaces().empty() &&
          BaseOf(interaction)->Model()->EntityGetBlendRadius(chain.GetFaces().front().GetEntity(), radius);
      // The first face stands for the whole chain. An empty chain, or one whose radius the model
      // cannot give, is set to 0 and does not keep its former value.
      chain.SetRadius(isKnown ? radius : 0);
    }
  }
}

const ReblendChain* ReblendChainArray::ContainsTagAsBlend(int blend) const {
  const auto chain = chainOfBlend_.find(blend);
  return chain == chainOfBlend_.end() ? nullptr : &chains_[chain->second];
}

bool ReblendChainArray::ContainsTagAsSharpBlend(int blend) const {
  const ReblendChain* const chain = ContainsTagAsBlend(blend);
  // Sharpness is asked of the chain, not of the blend: in a chain where 4 is sharp and 5 is not, 5
  // gives true as well.
  return chain && chain->HasSharpFace();
}

std::vector<const ReblendChain*> ReblendChainArray::ContainsTagAsBlendUnder(int face) const {
  std::vector<const ReblendChain*> chains;
  const auto places = dependentChainsOfFace_.find(face);
  if (places == dependentChainsOfFace_.end()) return chains;
  for (const std::size_t place : places->second) chains.push_back(&dependentChains_[place]);
  return chains;
}

ReblendChainArray::DependentBlend ReblendChainArray::ContainsTagAsDependentBlend(int blend) const {
  DependentBlend found;
  const auto places = dependentChainsOfBlend_.find(blend);
  if (places == dependentChainsOfBlend_.end()) return found;
  for (const std::size_t place : places->second) {
    found.chains.push_back(&dependentChains_[place]);
    // Masters are joined without removing repeats, so a face that leads two of the chains appears
    // twice.
    found.masterFaces.insert(found.masterFaces.end(), masterFaces_[place].begin(), masterFaces_[place].end());
  }
  return found;
}

std::vector<int> ReblendChainArray::GetDependentChainMasterFaces(const ReblendChain* chain) const {
  for (std::size_t place = 0; place < dependentChains_.size(); ++place) {
    // Compared by address, so the pointer must come from this array's dependent chains; an equal
    // copy finds nothing.
    if (&dependentChains_[place] == chain) return masterFaces_[place];
  }
  return {};
}

std::vector<int> ReblendChainArray::GetBlendFaces(const Chains& chains) {
  std::vector<int> faces;
  for (const ReblendChain& chain : chains) {
    for (const ReblendFace& face : chain.GetFaces()) faces.push_back(face.GetEntity());
  }
  return faces;
}

// Looks at chains_ only. The radii must agree within the linear tolerance and the faces must come
// in the same order, so {1, 2} does not match {2, 1}.
bool ReblendChainArray::ContainsChain(const ReblendChain& chain) const {
  return std::ranges::any_of(chains_, [&](const ReblendChain& known) {
    return IsEqualLinear(known.GetRadius(), chain.GetRadius()) && known.GetBlendFaces() == chain.GetBlendFaces();
  });
}

}  // namespace VOVERAD019
