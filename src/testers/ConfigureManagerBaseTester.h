/*
 * Gives tests static access to single steps of the configure manager and of the chain array, face
 * excluder and similar-entity searcher. The calls keep no state of their own: they forward to the
 * object passed in, so what one call changes there is what the next one meets. Two of them go
 * further than forwarding, one resetting the seeds of the manager and the other copying out what
 * the excluder has reached.
 */
#pragma once

#include <vector>

#include "configure/ConfigureConnectionArray.h"
#include "configure/ConfigureManagerBase.h"
#include "configure/ExhaustiveSimilarEntitySearcher.h"
#include "configure/OrtholockFaceExcluder.h"

namespace VOVERAD019 {

// Also of what both algorithms keep.
class ConfigureManagerBaseTester {
 public:
  using Manager = ConfigureManagerBase;
  using Pairs = ConfigureManagerBase::Pairs;

  static bool TestAddAndGetBonds(Manager& manager) { return manager.AddAndGetBonds(); }
  static Rule* TestFindExistingRule(Manager& manager, const ConfigureRule& rule) {
    return manager.FindExistingRule(rule);
  }
  static const ReblendChainArray& TestGetReblendChainData(Manager& manager) { return manager.GetReblendChainData(); }
  static const auto& TestGetDependentChains(const ReblendChainArray& chains) {
    return chains.GetDependentReblendChainVector();
  }
  // The connection array is reached through a pointer that is not checked, so the manager must
  // have one before this is called.
  static const DependentChamferConnection* TestGetDependentChamferConnectionOfChamferEntity(const Manager& manager,
                                                                                            int chamfer) {
    return manager.TestGetConfigureConnectionArray()->GetDependentChamferConnectionOfChamferEntity(chamfer);
  }
  static void TestSetInitialSeedEntities(Manager& manager, const Pairs& pairs) {
    // Drops the seeds of an earlier call, which would otherwise stay in the list beside the new
    // ones.
    manager.initialSeedEntities_.clear();
    manager.AddInitialSeedEntities(pairs);
  }
  // Whether the faces amid others of them, and the rest, are the expected ones.
  static bool TestIdentifyEntitiesNotOnBoundary(Manager& manager, const Pairs& pairs, const Pairs& interior,
                                                const Pairs& boundary);
  // Objects and equations are passed on by reference for the callback to fill, so the caller keeps
  // both arrays and reads them next to the returned result.
  static QOR::ResultType TestCPFConstructionCallback(Manager& manager, int feature, QOR::Array<int>& objects,
                                                     QOR::Array<QOR::Array<QOR::IntegerDoublePair>>& equations) {
    return manager.CPFConstructionCallback(feature, objects, equations);
  }
  static bool TestIsChamfer(const Manager& manager, int entity) { return manager.IsChamfer(entity); }
  static bool TestFaceIsLabelledBlend(Manager& manager, int face) { return manager.FaceIsLabelledBlend(face); }

  // Faces that are not held to directions.
  static OrtholockFaceExcluder& TestGetOrtholockFaceExcluder(Manager& manager) {
    return manager.GetOrtholockFaceExcluder();
  }
  // Passes on just the entity of the face, then copies the whole of reached_ as it stands after
  // the call. Use a fresh excluder when faces reached earlier must not count.
  static Pairs TestHandleGeneralCorners(OrtholockFaceExcluder& excluder, const RefDefPair& face) {
    excluder.ReachPlatesOfCorners(face.entity);
    return {excluder.reached_.begin(), excluder.reached_.end()};
  }

  static std::vector<int> TestGetEquivalenceClassEntityTags(const ExhaustiveSimilarEntitySearcher& searcher,
                                                            int entity) {
    return searcher.GetEquivalenceClassEntityTags(entity);
  }
};

}  // namespace VOVERAD019
