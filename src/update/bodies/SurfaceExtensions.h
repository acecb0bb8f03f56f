#pragma once

#include <array>
#include <map>
#include <set>
#include <vector>

#include "host/Names.h"

namespace VOVERAD019 {

class ChamferChainArray;
class FaceChangeOptions;
class Interaction;
class OperationsManager;
class ReblendChainArray;
struct KernelReport;

// Surfaces that the toolkit had to make larger in a change of faces and could not. The host may have better ones: the
// faces then take those. A surface that it declines is not offered again in the same edit.
class SurfaceExtensions {
 public:
  // Report and declined surfaces are the update's. Further changes of faces write their reports there.
  SurfaceExtensions(Interaction& interaction, KernelReport& report, std::set<int>& declined)
      : interaction_(interaction), report_(report), declined_(declined) {}

  void ReadReport();
  bool HasPending() const;  // surfaces that were not declined
  QOR::ResultType Replace(OperationsManager& operations);

 private:
  friend class UpdateManagerTester;

  struct Extension {
    std::array<double, 8> values;  // the ranges that there were, then those that are wanted
    std::vector<int> faces;
  };
  struct Replacements {
    std::vector<int> faces, surfaces;
    std::vector<bool> senses;
  };

  void AddExtension(const std::vector<int>& surfaceAndFaces, const std::vector<double>& values,
                    const std::set<int>& deleted);
  int FindFaceReplacedBySurface(int surface) const;
  int FindSurfacePutInto(const std::vector<int>& faces) const;
  std::vector<int> ChoosePending(const std::set<int>& inputSurfaces);
  bool CanReplace(int surface, const std::set<int>& inputSurfaces, std::set<int>& extendedSides) const;
  QOR::ResultType AskHost(const std::vector<int>& surfaces, std::vector<int>& answers) const;
  bool IsAnswerValid(const std::vector<int>& surfaces, const std::vector<int>& answers) const;
  QOR::ResultType AddFaces(int surface, int replacement, Replacements& replacements) const;
  QOR::ResultType ReplaceFaces(const Replacements& replacements, bool& isTopologyChanged);
  ReblendChainArray WithoutFreeFormBlends(ReblendChainArray& chains) const;
  void SetEdgeOptions(const std::vector<int>& faces, const ReblendChainArray& reblends,
                      const ChamferChainArray& chamfers, FaceChangeOptions& options) const;

  Interaction& interaction_;
  KernelReport& report_;
  std::set<int>& declined_;
  std::map<int, Extension> extensions_;
  std::vector<int> reported_;  // in the order of the report
};

}  // namespace VOVERAD019
