// Relations between faces and edges: groups like items. One that runs between a main body and its construction bodies
// has a part in each of them, all with one number.
#pragma once

#include <functional>
#include <optional>

#include "toolkit/items.h"
#include "toolkit/kym_records.h"

namespace toolkit {

// The numbers that come first with every relation.
enum RelationInt { Token, Number, IsExtracted, FirstRelationInt };

struct Side {
  int entity = 0, label = 0;
};
// With the numbers of its kind, which follow the common ones. The entities lie on one body and its construction bodies.
int MakeRelation(int token, const std::vector<int>& ints, const std::vector<double>& reals,
                 std::span<const Side> sides);
int TokenOf(int relation);
std::vector<Member> SidesOf(int relation);                                   // in all parts
bool HasSide(int relation, const std::function<bool(const Member&)>& test);  // stops at the first that passes
void SetRelationReals(int relation, const std::vector<double>& reals);

// Those of a kind in which an entity stands; extracted ones do not count.
std::vector<Member> RelationsOf(int entity, int token);
// A relation of which one side is left goes.
void LeaveRelation(const Member& place);

// Brings what is stored of an entity in line with the geometry; false when it was.
bool RepairRelationsOf(int entity);

bool IsSpentRelation(int relation);
void EraseRelation(int relation);
// The part in a body that leaves its family: a relation of its own, or dropped with all parts.
void SeparateRelation(int relation, bool isKept);

// A face labelled as a blend or a chamfer.
struct BlendLabel {
  std::vector<std::vector<int>> unders;  // in sets; an under that went leaves its set
  std::vector<int> orientations;         // KYM::BlendSide, one for each set; or none
  int parameterType = 0;
  std::vector<double> parameters;
  int crossSection = 0;
  int convexity = 0;
};
std::optional<BlendLabel> LabelOf(int face, int token);  // KYM::Relation::Blend or Chamfer
// A label tells the sizes that its chamfer got in a change, if any.
void SetChamferSizes(int face, const KYM_FACE_change_blend_o_s& change);
// Brings those in line with the geometry; false when they were, and for other faces.
bool RepairChamfer(int face);
// The labelled faces that rest on a face.
std::vector<int> LabelledOn(int under, int token);

}  // namespace toolkit
