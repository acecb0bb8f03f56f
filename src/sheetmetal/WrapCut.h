#pragma once

#include <map>
#include <vector>

#include "interaction/base/SerializableObject.h"

namespace VOVERAD019 {

struct Xform;

// A cut that runs over bends as if the sheet were flat.
class WrapCut : public SerializableObject {
 public:
  ~WrapCut() override = default;

  // Each appends and answers the new size.
  int GetPlates(std::vector<int>& plates) const;
  int GetConnectors(std::vector<int>& connectors) const;
  int GetCutFaces(std::vector<int>& faces) const;
  QOR::ResultType CheckNeutralFactorSetOnAllConnectors() const;
  // The only one that all of them lie on; null when there is none.
  static WrapCut* FindWrapCutOfReferences(const std::vector<ReferenceBase*>& references);
  // What carries the flat of the first face's plate onto that of the other's.
  static bool FacesGetTransformBetweenPlateSpace(Interaction* interaction, int face, int other, Xform& transform,
                                                 QOR::ResultType& result);
  // Of all wrap cuts over the bends given, each with its partners.
  static QOR::ResultType CheckIsContinuousAcrossBend(Interaction& interaction,
                                                     const std::map<int, std::vector<int>>& bendPartners);
  // Counts and lists may be null.
  bool IsSatisfied(Interaction* interaction, int* count, std::vector<int>* entities,
                   std::vector<QOR::InvalidityType>* types) const;

 protected:
  using SerializableObject::SerializableObject;
};

}  // namespace VOVERAD019
