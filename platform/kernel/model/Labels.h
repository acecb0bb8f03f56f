// Attributes and groups, and what becomes of them when the entities that carry them change. Every operation tells
// these functions of each split, merge, deletion and copy; nothing else in the kernel knows the rules.
#pragma once

#include <functional>
#include <span>

#include "kernel/model/Records.h"

namespace kernel {

int CreateAttribute(int owner, int definition);
void EraseAttribute(int attribute);
void SetField(int attribute, int field, FieldValue value);

int CreateGroup(int body, int type, std::span<const int> members);
void AddMember(int group, int entity, int label = 0, int behindMembership = 0);
void RemoveMember(int membership);
int FindMembership(int group, int entity);  // 0: not a member

// A face fell apart: the piece gets a copy of each attribute and joins each group right behind the old one.
void LabelsSplit(int old, int piece);
// The kept one takes the place of the gone one in its groups, but never stands there twice. Call before the gone one
// is erased.
void LabelsMerged(int kept, int gone);
// Attributes go, groups lose the member. Call before the entity is erased.
void LabelsDeleted(int entity);
// The copy gets copies of the attributes. Groups are copied by the operation that knows which.
void LabelsCopied(int source, int copy);

// For whole bodies, whose records go or are copied together: tell the definition's callbacks of one attribute.
void TellDeleted(int attribute);
void TellCopied(int attribute, int copiedOwner);

}  // namespace kernel
