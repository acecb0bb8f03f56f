#include "relations/MeasuredEnds.h"

#include <algorithm>
#include <iterator>

#include "adaptors/kernel/BXUtils.h"
#include "features/ModelDataCache.h"
#include "interaction/Interaction.h"
#include "interaction/base/ReferenceBase.h"
#include "relations/Relation.h"
#include "relations/records/RelationTraits.h"

namespace VOVERAD019 {

bool HasValue(const Relation& relation) {
  const QOR::RelationType type = relation.GetRelationType();
  return Relation::IsValueType(type) || type == QOR::RelationTypeLength;
}

bool MeasuresDistance(const Relation& relation) {
  const QOR::RelationType type = relation.GetRelationType();
  return TraitsOf(type).gap == RelationTraits::Gap::Value ||
         (type == QOR::RelationTypeLength && relation.GetNumReferences() == 1);
}

std::vector<int> GetMeasuredEnds(const Relation& relation) {
  std::vector<int> ends;
  for (const ReferenceBase* const end : relation.GetReferences()) ends.push_back(end->GetEntityTag());
  if (TraitsOf(relation.GetRelationType()).third != RelationTraits::Third::End && ends.size() > 2) ends.resize(2);
  if (Relation::IsLengthType(relation.GetRelationType()) && ends.size() == 1) {
    ends = BXUtils().EdgeGetVertices(ends.front());
    std::erase(ends, 0);
  }
  return ends;
}

std::vector<int> GetFacesAt(const Interaction& interaction, int end) {
  BXUtils kernel;
  if (kernel.EntityIsFace(end)) return {end};
  std::vector<int> faces = kernel.EdgeOrVertexGetFaces(end);
  std::ranges::copy(interaction.GetSourceEntities(end), std::back_inserter(faces));
  return faces;
}

std::set<int> GetLeadingFaces(Interaction& interaction, int end) {
  std::vector<int> faces = GetFacesAt(interaction, end);
  std::set<int> leading, known;
  for (std::size_t i = 0; i < faces.size(); ++i) {
    if (!known.insert(faces[i]).second) continue;
    std::vector<int> unders;
    if (!interaction.Model()->EntityGetBlendUnders(faces[i], unders)) leading.insert(faces[i]);
    faces.insert(faces.end(), unders.begin(), unders.end());
  }
  return leading;
}

}  // namespace VOVERAD019
